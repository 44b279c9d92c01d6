/*
 * Runs a table of labels through the label parser and the category lookup together, so a type that
 * one spells differently from the other shows up as "Other".
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { categoryForType, typeInfoFromLabel } from "./item_types.ts";

test("a table's label says who made the item and of what kind it is", () => {
  // After the label come maker, type, class and category. "BORG_SG" needs the match on the
  // beginning "BOR", "Weapon_Meathead_Chaingun" the hints, and "classmod_new_hero" the title made
  // from an unlisted class.
  const cases: [label: string, ...known: string[]][] = [
    [" VLA_SM ", "Vladof", "SMG", "", "Guns"],
    ["TOR_HW", "Torgue", "Heavy Gun Ordnance", "", "Guns"],
    ["BORG_SG", "Ripper", "Shotgun", "", "Guns"],
    ["DAD_HEAVY_WEAPON_GADGET", "Daedalus", "Ordnance", "", "Ordnance"],
    ["Armor_Shield", "", "Shield", "", "Shields"],
    ["Enhancement", "", "Enhancement", "", "Enhancements"],
    ["grenade_gadget", "", "Ordnance", "", "Ordnance"],
    ["TED_REPAIR_KIT", "Tediore", "Repkit", "", "Repkits"],
    ["Weapon_Meathead_Chaingun", "", "Heavy Gun Ordnance", "", "Guns"],
    ["classmod_dark_siren", "", "Classmod", "Siren", "Class Mods"],
    ["ClassMod_Exo_Soldier", "", "Classmod", "Exo Soldier", "Class Mods"],
    ["classmod_new_hero", "", "Classmod", "New Hero", "Class Mods"],
    ["classmod", "", "Classmod", "", "Class Mods"],
    ["Weapon", "", "", "", "Other"],
    ["constructor", "", "", "", "Other"],
    ["", "", "", "", "Other"],
  ];
  for (const [label, ...known] of cases) {
    const { set, manufacturer, type, character_class } = typeInfoFromLabel(label);
    // The label loses its outer spaces but keeps its case.
    assert.equal(set, label.trim());
    // The label serves as the failure message, to tell which row broke.
    assert.deepEqual([manufacturer, type, character_class, categoryForType(type)], known, label);
  }
});
