import assert from "node:assert/strict";
import { test } from "node:test";
import { pollDelay, serialDeliveryFingerprint, stableFingerprint } from "./poll_coordinator.ts";

test("a hidden window slows even a running job; a delay that makes no sense is not used", () => {
  assert.equal(pollDelay(), 4000);
  assert.equal(pollDelay({ active: true }), 1250);
  assert.equal(pollDelay({ active: true, hidden: true }), 8000);
  assert.equal(pollDelay({ active: true }, { active: 300 }), 300);
  for (const active of [0, -1, Number.NaN]) assert.equal(pollDelay({ active: true }, { active }), 1250);
  assert.equal(pollDelay({}, { active: 300 }), 4000);
});

test("a fingerprint changes with the data, and with nothing else", () => {
  const shared = { index: 1 };
  const cycle: Record<string, unknown> = { name: "Bob" };
  cycle.self = { cycle };
  const cases: [name: string, same: boolean, one: unknown, other: unknown][] = [
    ["order of members", true, { a: 1, b: { c: 2, d: 3 } }, { b: { d: 3, c: 2 }, a: 1 }],
    ["a member without a value", true, { a: 1, b: undefined, c: () => 1 }, { a: 1 }],
    ["order of a list", false, [1, 2], [2, 1]],
    ["a record reached twice", false, [shared, shared], [shared, { index: 2 }]],
    ["a record reached twice, and its equal", true, [shared, shared], [{ index: 1 }, { index: 1 }]],
    ["something beside a cycle", false, cycle, { ...cycle, name: "Cara" }],
    ["number and text", false, { a: 1 }, { a: "1" }],
  ];
  for (const [name, same, one, other] of cases) {
    assert.equal(stableFingerprint(one) === stableFingerprint(other), same, name);
  }
  assert.equal(stableFingerprint(undefined), "");
});

test("a delivery is news when its players, its stage or its outcome change, not with each second", () => {
  const before = {
    active: true,
    current: 1,
    total: 4,
    stage: "send",
    players: [{ name: "Bob", submitted: 1 }],
  };
  const changed = (change: object) =>
    serialDeliveryFingerprint({ ...before, ...change }) !== serialDeliveryFingerprint(before);
  assert.equal(changed({ next_delay_seconds: 1.5, current_chunk: 2 }), false);
  assert.equal(changed({ players: [{ name: "Bob", submitted: 2 }] }), true);
  assert.equal(changed({ last_error: "Backpack full" }), true);
  assert.equal(changed({ active: false }), true);
  assert.equal(serialDeliveryFingerprint(null), serialDeliveryFingerprint({}));
  assert.equal(serialDeliveryFingerprint({ delivered: 3 }), serialDeliveryFingerprint({ current: 3 }));
});
