import assert from "node:assert/strict";
import { test } from "node:test";
import type { ItemPool } from "../shared/item_pools.ts";
import { filterItemPools, itemPoolCategories, itemPoolLabel } from "./pool_rules.ts";

const pearlShield: ItemPool = { itempool: "A", category: "Shield", display_name: "Mother of Pearl" };
const unsorted: ItemPool = { itempool: "B", name: "Odd Ends" };
const zeta: ItemPool = { itempool: "C", category: "zeta" };
const trinket: ItemPool = { itempool: "D", category: "Trinket", display_name: " " };
const pistol: ItemPool = { itempool: "E", category: "Pistol" };
const pools = [zeta, pearlShield, unsorted, trinket, pistol];

test("a pool is called by the first name that it has", () => {
  assert.deepEqual([...pools, { category: "Ammo" }].map(itemPoolLabel), [
    "[zeta] C",
    "[Shield] Mother of Pearl",
    "[Other] Odd Ends",
    "[Trinket] D",
    "[Pistol] E",
    "[Ammo] Unknown",
  ]);
});

test("the categories that there are come in the order in which players look for them", () => {
  const all = ["All", "Pearl", "Pistol", "Shield", "Other", "Trinket", "zeta"];
  assert.deepEqual(itemPoolCategories(pools), all);
  assert.deepEqual(itemPoolCategories([pistol]), ["All", "Pistol"]);
});

test("pools are found by category and by any of their names", () => {
  const cases: [category: string, search: string, found: ItemPool[]][] = [
    ["All", "", pools],
    ["", "odd", [unsorted]],
    ["Pearl", "", [pearlShield]],
    ["Shield", "", [pearlShield]],
    ["Other", "", [unsorted]],
    ["All", "SHIELD moth", [pearlShield]],
    // As one types it: else "legendary shotgun" would also drop those of each maker.
    ["All", "mother pearl", []],
    ["Pistol", "pearl", []],
  ];
  for (const [category, search, found] of cases) {
    assert.deepEqual(filterItemPools(pools, category, search), found, `${category}: ${search}`);
  }
});
