/*
 * Runs item texts through the reader and the part lookup, and compares the parts that come out
 * with their root and key. The cases set guns, which keep whatever their text names from whichever
 * table, against gear, which limits repeats and takes parts from few other tables.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { readItemText } from "../../shared/item_text.ts";
import { partNamesFromHuman } from "./item_parts.ts";
import { buildTypeIdIndex } from "./parts_map.ts";

/**
 * Two tables claim 600 and the later one counts; its entries 17 and null are no names. A label
 * without a number gives no table. TED_SHIELD has a part 24 because 24 is also the number of a
 * gun's table.
 */
const index = buildTypeIdIndex({
  "13 | VLA_SM": { 3: "VLA_SM.Barrel", 5: "VLA_SM.grip", 7: "VLA_SM.mag" },
  "24|TOR_HW": { 1: "TOR_HW.scope" },
  "501 | TED_SHIELD": { 1: "s.body", 3: "s.part_ra_x_primary", 13: "s.thirteen", 24: "s.moss" },
  "506 | Armor_Shield": { 1: "a.plate" },
  "507 | Energy_Shield": { 1: "e.cell" },
  "510 | JAK_ENHANCEMENT": { 1: "j.core" },
  "511 | TED_ENHANCEMENT": { 1: "t.core" },
  "520 | TOR_GRENADE_GADGET": { 1: "g.body" },
  "521 | MAL_GRENADE_GADGET": { 1: "m.part_payload_a", 2: "m.part_body" },
  "530 | TED_REPAIR_KIT": { 1: "r.body" },
  "531 | TOR_REPAIR_KIT": { 1: "q.extra" },
  nonsense: { 1: "n.one" },
  "600 | OLD": { 1: "o.one" },
  "600 | NEW_SHIELD": { 1: "n.two", 2: 17, 3: null },
});

/**
 * Gives null where the text states no kind, but an empty list where the kind has no table.
 */
const partsOf = (text: string) => {
  const item = readItemText(text);
  return item && partNamesFromHuman(item, index).map(({ root, key }) => `${root}:${key}`);
};

test("the numbers in an item's text name its parts", () => {
  const gun = "vla_sm";
  // Five of a part that adds up become four, other gear parts become one. {24:9} on gear names a
  // gun's table, so it means the shield's own part 24, while {510:1} names an enhancement and is
  // dropped. A list of energy cells doesn't join, but {507:1} by itself does. Of the grenade's
  // list [1 2] just the payload part joins.
  const cases: [what: string, text: string, parts: string[] | null][] = [
    ["no kind", "{1} {2}", null],
    ["an unknown kind", "99, 0, 1, 50|| {1}|", []],
    ["a gun keeps repeats", " 13 , 0, 1, 50|| {3} { 3 } {x} {9}|", [`${gun}:barrel`, `${gun}:barrel`]],
    [
      "a gun takes from all tables",
      "24, 0, 1, 50|| {13:[5 5 7]} {99:1} {1} {13:9} {501 : 1} {24:1}|",
      [`${gun}:grip`, `${gun}:grip`, `${gun}:mag`, "tor_hw:scope", "ted_shield:body", "tor_hw:scope"],
    ],
    ["numbers count, not digits", "0501, 0, 1, 50|| {01} {1}|", ["ted_shield:body"]],
    ["gear has a part once", "501, 0, 1, 50|| {1} {1} {501:1}|", ["ted_shield:body"]],
    [
      "parts of a kind that adds up",
      "501,0,1,50|| {3}{3}{3}{3}{3}|",
      Array(4).fill("ted_shield:part_ra_x_primary"),
    ],
    ["plates add up", "501, 0, 1, 50|| {506:[1 1 1 1 1]}|", Array(4).fill("armor_shield:plate")],
    ["cells come alone", "501, 0, 1, 50|| {507:[1 1]} {507:1} {506:[]}|", ["energy_shield:cell"]],
    ["an enhancement's list", "510, 0, 1, 50|| {511:[1 1]}|", ["ted_enhancement:core"]],
    ["a grenade's list", "520, 0, 1, 50|| {521:[1 2]}|", ["mal_grenade_gadget:part_payload_a"]],
    ["a repair kit's", "530, 0, 1, 50|| {531:[1]} {531:1}|", ["tor_repair_kit:extra"]],
    ["a gun's number on gear", "501, 0, 1, 50|| {24:9} {510:1}|", ["ted_shield:moss"]],
    [
      "the later table of a kind",
      "600, 0, 1, 50|| {1} {2} {3} {501:[constructor __proto__]}|",
      ["new_shield:two"],
    ],
  ];
  for (const [what, text, parts] of cases) assert.deepEqual(partsOf(text), parts, what);
});

test("gear stops at a number of parts, a gun does not", () => {
  // The 300 names differ, so no part is dropped as a repeat, and 192 can come from nothing but the
  // limit on gear.
  const names = Object.fromEntries(Array.from({ length: 300 }, (_, at) => [at, `x.part_${at}`]));
  const many = buildTypeIdIndex({ "1 | TED_SHIELD": names, "2 | VLA_SM": names });
  const tokens = Object.keys(names).map((id) => `{${id}}`);
  const count = (typeId: number) => {
    const item = readItemText(`${typeId}, 0, 1, 50|| ${tokens.join(" ")}|`);
    return item && partNamesFromHuman(item, many).length;
  };
  assert.deepEqual([count(1), count(2)], [192, 300]);
});
