import assert from "node:assert/strict";
import { test } from "node:test";
import { clampOpacityPercent } from "./window_opacity.ts";

test("the window stays visible, whatever the slider is given", () => {
  const cases: [unknown, number][] = [
    ["", 35],
    ["50%", 100],
    [20, 35],
    [" 99.5 ", 100],
    [62.5, 63],
    [Number.NaN, 100],
    [undefined, 100],
  ];
  for (const [value, percent] of cases) assert.equal(clampOpacityPercent(value), percent, String(value));
});
