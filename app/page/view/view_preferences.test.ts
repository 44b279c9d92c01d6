import assert from "node:assert/strict";
import { test } from "node:test";
import { bumpTextScale, clampTextScale, loadCompactDensity, loadTextScale } from "./view_preferences.ts";

test("text has one of twelve sizes, whatever was stored", () => {
  const cases: [unknown, number][] = [
    ["0.5", 0.85],
    [2, 1.4],
    ["1.12", 1.1],
    ["1.13", 1.15],
    ["large", 1],
    ["", 1],
    [Number.POSITIVE_INFINITY, 1],
  ];
  for (const [stored, scale] of cases) assert.equal(clampTextScale(stored), scale, String(stored));
});

const stored = new Map<string, string>();
Object.assign(globalThis, {
  localStorage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  },
  document: { documentElement: { style: { setProperty() {} } }, querySelector: () => null },
});

test("larger and smaller go on from the stored size, up to the last one", () => {
  stored.set("zorv.uiDensity.v1", "Compact");
  const sizes = Array.from({ length: 10 }, () => bumpTextScale(0.05));
  assert.deepEqual(sizes, [1.05, 1.1, 1.15, 1.2, 1.25, 1.3, 1.35, 1.4, 1.4, 1.4]);
  assert.equal(loadTextScale(), 1.4);
  assert.equal(loadCompactDensity(), false);
});

test("while nothing can be stored, they go on from what was chosen last", (context) => {
  stored.clear();
  for (const method of ["getItem", "setItem"] as const) {
    context.mock.method(localStorage, method, () => {
      throw new Error("closed");
    });
  }
  assert.deepEqual([0.05, 0.05, -0.05].map(bumpTextScale), [1.05, 1.1, 1.05]);
});
