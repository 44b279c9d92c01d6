import assert from "node:assert/strict";
import { test } from "node:test";
import { DEFAULT_PRESET } from "../shared/movement_settings.ts";
import { normalizeMovementSettingsPayload } from "./movement_settings_store.ts";

const now = new Date("2026-12-23T01:02:03.004Z");
const normalize = (payload: unknown) => normalizeMovementSettingsPayload(payload, now).data;

test("a preset is whole, with the values as they were typed", () => {
  const typed = {
    speedScale: 2,
    glideBoost: 0,
    walkSpeed: "",
    floorZ: " 1,5 ",
    stepHeight: null,
    dashSpeed: {},
  };
  const { preset } = normalize({ preset: { ...typed, zeroVaultOnApply: "Yes", other: 1 } });
  const kept = { speedScale: "2", glideBoost: "0", walkSpeed: "", floorZ: "1,5", zeroVaultOnApply: true };
  assert.deepEqual(preset, { ...DEFAULT_PRESET, ...kept });
});

test("no preset stays none, however often it is read", () => {
  const nothing = { version: 1, preset: {}, autoApplyOnStart: false, updated_at: now.toISOString() };
  for (const payload of [{}, null, [], { preset: "fast" }, nothing]) {
    assert.deepEqual(normalize(payload), nothing);
  }
});

test("a switch keeps its older name and the ways to write it", () => {
  const cases: [payload: object, on: boolean][] = [
    [{ auto_apply_on_load: "yes" }, true],
    [{ auto_apply_on_load: "no" }, false],
    [{ autoApplyOnStart: null, auto_apply_on_load: 1 }, true],
    [{ autoApplyOnStart: false, auto_apply_on_load: true }, false],
    [{ autoApplyOnStart: " ON " }, true],
    [{ autoApplyOnStart: { toString: 1 } }, false],
  ];
  for (const [payload, on] of cases) assert.equal(normalize(payload).autoApplyOnStart, on);
});
