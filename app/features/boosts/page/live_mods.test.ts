import assert from "node:assert/strict";
import { test } from "node:test";
import { describeLiveMods } from "./live_mods.ts";

test("the line tells of the mods that the game reports on", () => {
  const idle = "Combat XP / Instant Drops / Instant Holds / Third Person idle.";
  const cases: [Record<string, unknown>, string][] = [
    [{ cxp: "on", players: [] }, idle],
    [
      { fog_of_war: { enabled: false }, cxp: { enabled: true, multiplier: 2500.4 } },
      "Combat XP ON x2500.4 | Fog OFF mats=?",
    ],
    [{ third_person: { enabled: true, hooks: false } }, "Third Person ON (Unreal fallback)"],
    [{ third_person: { enabled: true, hooks: true }, instant_drops: {} }, "Drops OFF | Third Person ON"],
    [{ third_person: { enabled: false, hooks: false } }, "Third Person OFF"],
  ];
  for (const [status, line] of cases) assert.equal(describeLiveMods(status), line);
});
