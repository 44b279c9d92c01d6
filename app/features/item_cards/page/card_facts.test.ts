import assert from "node:assert/strict";
import { test } from "node:test";
import {
  headlinesOf,
  invFormatStatNumber,
  missingStatsOf,
  perkLinesOf,
  primaryStatsOf,
  redLinesOf,
} from "./card_facts.ts";

test("numbers are as long as they need to be", () => {
  const cases: [value: unknown, text: string][] = [
    [12.34, "12.3"],
    [1234.6, new Intl.NumberFormat().format(1235)],
    [0, "0"],
    [Number.NaN, ""],
    ["12", ""],
  ];
  for (const [value, text] of cases) assert.equal(invFormatStatNumber(value), text);
});

test("a gun that is known in part says what is missing", () => {
  const gun = {
    category: "Guns",
    damage: 450,
    projectile_count: 8,
    reload: 2,
    dps: null,
    stats_blocked: ["dps"],
  };
  assert.deepEqual(
    primaryStatsOf(gun).map(({ value }) => value),
    ["450 x 8", "2s"],
  );
  assert.equal(missingStatsOf(gun), "Not known: DPS, Accuracy, Fire Rate, Magazine");
  assert.equal(missingStatsOf({ ...gun, stats_blocked: [] }), "");
});

test("gear says what the game would", () => {
  const groups = {
    headline: [{ value: "1,000", loc_text: "Capacity" }],
    primary: [{ value: "+15% [secondary]Reload Speed[/secondary]", loc_text: "" }],
    text: [{ value: "Slow." }],
  };
  const shield = { native_equipment: { groups }, stats_blocked: ["delay"] };
  assert.deepEqual(headlinesOf(shield), [{ value: "1,000", label: "Capacity" }]);
  assert.deepEqual(primaryStatsOf(shield), [{ value: "+15% Reload Speed", label: "" }]);
  assert.deepEqual(perkLinesOf(shield), ["Slow."]);
  assert.equal(missingStatsOf(shield), "");
  assert.equal(missingStatsOf({ stats_blocked: ["Missing item definition: x"] }), "Not known: what it does");
});

test("a line stands on a card once, and the red ones come last", () => {
  const item = { red_text: ["Red"], perk_lines: ["Red", "One"], description_lines: ["One", " "] };
  assert.deepEqual([perkLinesOf(item), redLinesOf(item)], [["One"], ["Red"]]);
});
