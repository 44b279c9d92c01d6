import assert from "node:assert/strict";
import { test } from "node:test";
import { rarityWeightsToPercentPreset } from "./sliders.ts";

test("the game's weights are shown as whole percentages; what is no weight says nothing", () => {
  const cases: [weights: unknown, preset: object][] = [
    [
      { common: 0.5, legendary: 1, epic: 0 },
      { common: 50, legendary: 100, epic: 0 },
    ],
    [
      { rare: 40, common: 1.5, uncommon: 1.00005 },
      { rare: 40, common: 2, uncommon: 100 },
    ],
    [
      { pearlescent: 900, epic: -1, rare: "0.25" },
      { pearlescent: 100, epic: 0, rare: 25 },
    ],
    [{ common: null, epic: "", rare: Number.NaN, legendary: true, mythic: 1 }, {}],
    [undefined, {}],
    [[1, 1], {}],
  ];
  for (const [weights, preset] of cases) assert.deepEqual(rarityWeightsToPercentPreset(weights), preset);
});
