/** What the game can drop at random, a list of items each. */

import type { ItemPool } from "../../app/features/item_pools/shared/item_pools.ts";

/**
 * The order counts: `byRarity` gives its pools in it, from Common to Pearlescent.
 */
const RARITIES = ["Common", "Uncommon", "Rare", "Epic", "Legendary", "Pearlescent"];
const MAKERS = ["Dunmere", "Halveth", "Orrick", "Vantrell"];

/** By category, what its items are called together. */
const GUNS = {
  "Assault Rifle": "Assault Rifles",
  Pistol: "Pistols",
  SMG: "SMGs",
  Sniper: "Sniper Rifles",
  Shotgun: "Shotguns",
  Heavy: "Heavy Weapons",
};
const GEAR = {
  "Class Mod": "Class Mods",
  Shield: "Shields",
  Ordnance: "Ordnance",
  Repkit: "Repkits",
  Enhancement: "Enhancements",
};
/**
 * Ammo is named after the keys of `GUNS`, not after their plurals: "Sniper Ammo", not "Sniper
 * Rifles Ammo". A gun category added above brings its ammo pool with it.
 */
const OTHERS = {
  Ammo: [...Object.keys(GUNS).map((gun) => `${gun} Ammo`), "Mixed Ammo"],
  Currency: ["Loose Change", "Cash Pile", "Crystal Shards"],
  Shiny: ["Shiny Buttons", "Shiny Spoons", "Shiny Doorknobs", "Shiny Odds and Ends"],
  Other: ["Golden Chest", "Lost Property", "Vending Machine", "Picnic Basket", "Trophy Shelf"],
};

/**
 * The identifier is the name without its spaces, so "Common Sniper Rifles" becomes
 * `ItemPool_CommonSniperRifles`; two names that differ only in spaces would collide. Without a
 * category the key is left out altogether, not set to undefined.
 */
function pool(name: string, category?: string): ItemPool {
  const itempool = `ItemPool_${name.replaceAll(" ", "")}`;
  return { itempool, ...(category && { category }), display_name: name };
}

const byRarity = (category: string, items: string): ItemPool[] =>
  RARITIES.map((rarity) => pool(`${rarity} ${items}`, category));

/**
 * Guns have a pool for each rarity of each maker, gear only one for each maker: 6 × (6 + 4 × 6) =
 * 180 and 5 × (6 + 4) = 50. With 19 others and the last one that makes 250.
 */
export const itemPools: ItemPool[] = [
  ...Object.entries(GUNS).flatMap(([category, items]) => [
    ...byRarity(category, items),
    ...MAKERS.flatMap((maker) => byRarity(category, `${maker} ${items}`)),
  ]),
  ...Object.entries(GEAR).flatMap(([category, items]) => [
    ...byRarity(category, items),
    ...MAKERS.map((maker) => pool(`${maker} ${items}`, category)),
  ]),
  ...Object.entries(OTHERS).flatMap(([category, names]) => names.map((name) => pool(name, category))),
  // The game has some that belong nowhere.
  pool("Field Test"),
];
