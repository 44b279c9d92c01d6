import assert from "node:assert/strict";
import { test } from "node:test";
import { leafPartName } from "./part_lookup.ts";
import { sanitizePerkPreviewText } from "./perks.ts";
import { pickRarityFromParts } from "./rarity.ts";
import { humanizeUniqueToken, uniqueDisplayFromPartNames } from "./unique_names.ts";

const partsOf = (names: string) =>
  names.split(" ").map((name) => ({ name, key: leafPartName(name).toLowerCase(), root: "vla_sm" }));

test("how parts are called gives an item's rarity away", () => {
  const rules = new Map(
    [" legendary ", "mythic", ""].map((rarity, at) => [`rule_${at}`, { np_names: [], add: [], rarity }]),
  );
  const cases: [parts: string, rarity: string][] = [
    ["x.rule_2 x.comp_03_rare x.rule_0", "Legendary"],
    ["x.rule_1", "Mythic"],
    ["x.comp_05_legendary x.comp_06_pearl_sun", "Legendary"],
    ["x.comp_06_pearlescent", "Pearlescent"],
    ["x.comp_02_uncommon", "Uncommon"],
    ["x.comp_05_thorn", "Legendary"],
    ["x.part_unique_thorn", "Legendary"],
    ["x.grip_epic_a", "Epic"],
    ["x.grip", ""],
  ];
  for (const [parts, rarity] of cases)
    assert.equal(pickRarityFromParts(partsOf(parts), rules), rarity, parts);
});

test("a part that one item alone has tells its name", () => {
  const cases: [parts: string, name: string][] = [
    ["x.part_barrel_02_thornwick x.comp_05_legendary_darkStar", "Dark Star"],
    ["x.comp_05_legendary_a x.part_barrel_01_a x.part_barrel_02_thorn_wick", "Thorn Wick"],
    ["x.part_body_01_rare x.part_body_ele_fire x.part_body_armor x.leg_body_01", ""],
    ["x.part_body_armor_moss", "Moss"],
    ["x.part_core_jak_kindling", "Kindling"],
  ];
  for (const [parts, name] of cases) assert.equal(uniqueDisplayFromPartNames(partsOf(parts)), name, parts);
  const words = ["ABCDEFGH", "ABCDEFGHI", "XRGun_mk-2"].map(humanizeUniqueToken);
  assert.deepEqual(words, ["ABCDEFGH", "Abcdefghi", "XR Gun Mk 2"]);
});

test("a text shows no value that is not known", () => {
  const cases: [text: string, shown: string][] = [
    [" Burns, {slowly ", "Burns, {slowly"],
    ["{n} more shots", ""],
    ["Every {n} shots, one more", ""],
    ["Bramble — burns for {n} seconds", "Bramble"],
    ["Semi-automatic for {n} shots", "Semi"],
    ["Burns (for {n} seconds) .", "Burns."],
    ["Burns {n} times – and on", "Burns times – and on"],
    ["- {n}", ""],
  ];
  for (const [text, shown] of cases) assert.equal(sanitizePerkPreviewText(text), shown, text);
});
