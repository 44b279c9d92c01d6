import assert from "node:assert/strict";
import { access } from "node:fs/promises";
import { test } from "node:test";
import { drawingOf, kindWithElement } from "./item_face.ts";

test("whatever lists call an item, it has the drawing of its kind, in the colours of its rarity", async () => {
  const cases: [entry: unknown, drawing: string, rarity: string][] = [
    [{ item_type: "SMG", rarity: "Legendary" }, "smg", "legendary"],
    [{ item_type: "Heavy Gun Ordnance", rarity: "Pearlescent" }, "heavy_weapon", "pearl"],
    [{ type: "Grenade", rarity: "" }, "ordnance", "common"],
    [{ item_type: "Classmod", category: "Class Mods", rarity: "epic" }, "class_mod", "epic"],
    [{ type: "Repair Kit", rarity: "Shiny" }, "repkit", "common"],
    [{ category: "Trinkets", rarity: "Rare" }, "other", "rare"],
    [undefined, "other", "common"],
  ];
  for (const [entry, drawing, rarity] of cases) {
    assert.equal(drawingOf(entry), `/art/items/${drawing}-${rarity}.svg`);
    await access(`app/page/art/items/${drawing}.svg`);
  }
});

test("an element is named where it tells items apart", () => {
  assert.equal(kindWithElement({ item_type: "SMG", damage_type: "Fire" }), "SMG · Fire");
  assert.equal(kindWithElement({ item_type: "SMG", damage_type: "Kinetic" }), "SMG");
  assert.equal(kindWithElement({ item_type: "Classmod", character_class: "Siren" }), "Siren Class Mod");
});
