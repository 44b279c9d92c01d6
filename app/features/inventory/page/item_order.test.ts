import assert from "node:assert/strict";
import { test } from "node:test";
import type { InventoryEntry } from "../shared/inventory.ts";
import { filterItems, type ItemFilters, type SortKey, sortItems } from "./item_order.ts";

const items: InventoryEntry[] = [
  { display_name: "Dart", item_type: "SMG", category: "Guns", rarity: "Epic", level: 50, backpack_index: 0 },
  {
    display_name: "Aegis",
    item_type: "Shield",
    category: "Shields",
    rarity: "Rare",
    level: 9,
    backpack_index: 1,
  },
  { summary: "Bramble", character_class: "Siren", rarity: "legendary", serial: "@Uxyz", backpack_index: 2 },
  {
    label: "Cinder",
    item_type: "SMG",
    category: "Guns",
    rarity: "Legendary",
    damage_type: "Fire",
    level: 50,
  },
];

const names = (entries: readonly InventoryEntry[]) =>
  entries.map(({ display_name, summary, label }) => display_name ?? summary ?? label).join(" ");

test("items are sorted by any of their sides, and what is alike by name", () => {
  const cases: [SortKey, boolean, string][] = [
    ["recent", true, "Cinder Bramble Aegis Dart"],
    ["recent", false, "Dart Aegis Bramble Cinder"],
    ["rarity", true, "Cinder Dart Aegis Bramble"],
    ["level", true, "Cinder Dart Aegis Bramble"],
    ["level", false, "Bramble Aegis Cinder Dart"],
    ["type", false, "Bramble Aegis Cinder Dart"],
    ["manufacturer", true, "Aegis Bramble Cinder Dart"],
  ];
  for (const [key, isDescending, order] of cases) {
    assert.equal(names(sortItems(items, key, isDescending)), order, `${key} ${isDescending}`);
  }
});

test("what passes has all that was chosen", () => {
  const all = { search: "", category: "", rarity: "", damageType: "", type: "", manufacturer: "" };
  const cases: [Partial<ItemFilters>, string][] = [
    [{}, "Dart Aegis Bramble Cinder"],
    [{ category: "Other" }, "Bramble"],
    [{ type: "Siren" }, "Bramble"],
    [{ category: "Guns", rarity: "Legendary" }, "Cinder"],
    [{ search: " UXY " }, "Bramble"],
    [{ search: "fire" }, "Cinder"],
    [{ search: "smg", damageType: "Cryo" }, ""],
  ];
  for (const [chosen, found] of cases) {
    assert.equal(names(filterItems(items, { ...all, ...chosen })), found, JSON.stringify(chosen));
  }
});
