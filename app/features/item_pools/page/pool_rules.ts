/** How item pools are named, found and grouped. */

import { searchTextOf, textOf } from "../../../shared/loose_values.ts";
import type { ItemPool } from "../shared/item_pools.ts";

const categoryOf = ({ category }: ItemPool): string => textOf(category) || "Other";

export const itemPoolLabel = (pool: ItemPool): string =>
  `[${categoryOf(pool)}] ${textOf(pool.display_name, pool.name, pool.itempool) || "Unknown"}`;

/** Empty where a pool has several. */
export const rarityOfPool = ({ display_name }: ItemPool): string =>
  /^(?:common|uncommon|rare|epic|legendary|pearlescent)\b/.exec(textOf(display_name).toLowerCase())?.[0] ??
  "";

const itemPoolSearchText = ({ category, display_name, name, itempool }: ItemPool): string =>
  searchTextOf(category, display_name, name, itempool);

/** Pearls are what players look for first, whatever kind of item they are. */
const itemPoolIsPearl = (pool: ItemPool): boolean => itemPoolSearchText(pool).includes("pearl");

/** The others come after these. */
const FIRST_CATEGORIES = [
  "All",
  "Pearl",
  "Assault Rifle",
  "Pistol",
  "SMG",
  "Sniper",
  "Shotgun",
  "Heavy",
  "Class Mod",
  "Shield",
  "Ordnance",
  "Repkit",
  "Ammo",
  "Currency",
  "Shiny",
  "Other",
];

export function itemPoolCategories(pools: readonly ItemPool[]): string[] {
  const found = new Set(["All", ...pools.map(categoryOf)]);
  if (pools.some(itemPoolIsPearl)) found.add("Pearl");
  const first = FIRST_CATEGORIES.filter((category) => found.delete(category));
  return [...first, ...[...found].sort()];
}

function itemPoolCategoryMatches(pool: ItemPool, category: string): boolean {
  if (!category || category === "All") return true;
  return category === "Pearl" ? itemPoolIsPearl(pool) : categoryOf(pool) === category;
}

export const filterItemPools = (pools: readonly ItemPool[], category: string, search: string): ItemPool[] =>
  pools.filter(
    (pool) =>
      itemPoolCategoryMatches(pool, category) && itemPoolSearchText(pool).includes(search.toLowerCase()),
  );
