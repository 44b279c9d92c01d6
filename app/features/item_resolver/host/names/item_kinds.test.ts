/*
 * Checks which tables count as kinds of item, and how the parts of a kind are labelled and
 * addressed.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { itemKinds, partsOfKind } from "./item_kinds.ts";
import { buildTypeIdIndex } from "./parts_map.ts";

const index = buildTypeIdIndex({
  "13 | VLA_SM": { "1": "VLA_SM.comp_05_legendary_thornwick", "4": "VLA_SM.part_mag_02_tor" },
  "501 | TED_SHIELD": { "2": "TED_SHIELD.part_body_a" },
  "505 | classmod_siren": { "1": "classmod_siren.leg_body_01" },
  "506 | Armor_Shield": { "1": "Armor_Shield.part_augment_plate" },
});

test("a player chooses among what he can have an item of", () => {
  const names = itemKinds(index).map(({ id, manufacturer, character_class, type, category }) =>
    [id, manufacturer || character_class, type, category].join(" "),
  );
  // Armor_Shield is left out: its label names neither a maker nor a class, so it just lends parts.
  assert.deepEqual(names, [
    "13 Vladof SMG Guns",
    "501 Tediore Shield Shields",
    "505 Siren Classmod Class Mods",
  ]);
});

test("parts are called by what they are; gear also has those that its makers share", () => {
  const partsOf = (id: number) =>
    partsOfKind(id, index, new Map([["part_body_a", { item_type: "", red: [], desc: ["Heals."] }]])).map(
      ({ token, group, name, text }) => [token, group, name, text].join("/"),
    );
  // A rarity drops its number, so "05" is gone, while a magazine keeps its "02" behind the words.
  assert.deepEqual(partsOf(13), ["{1}/Rarity/Legendary Thornwick/", "{4}/Magazine/Torgue 02/"]);
  // A borrowed part's token carries the number of its table, 506.
  assert.deepEqual(partsOf(501), ["{2}/Body/A/Heals.", "{506:1}/Augment/Plate/"]);
  assert.deepEqual(partsOf(7), []);
});
