/** Which items are shown, and in which order. */

import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { invDisplayName } from "../../item_cards/page/index.ts";
import type { InventoryEntry } from "../shared/inventory.ts";

export const typeOf = ({ item_type, character_class }: InventoryEntry): string =>
  textOf(item_type, character_class);

/** A choice that is empty lets everything through. */
export interface ItemFilters {
  search: string;
  category: string;
  rarity: string;
  damageType: string;
  type: string;
  manufacturer: string;
}

/** What the search looks at. */
const wordsOf = (entry: InventoryEntry): string => {
  const { label, summary, manufacturer, item_type, character_class, category } = entry;
  const { rarity, damage_type, serial, set } = entry;
  const kinds = [manufacturer, item_type, character_class, category, rarity, damage_type];
  return [invDisplayName(entry), label, summary, ...kinds, serial, set].join(" ").toLowerCase();
};

export function filterItems(entries: readonly InventoryEntry[], filters: ItemFilters): InventoryEntry[] {
  const { search, category, rarity, damageType, type, manufacturer } = filters;
  const term = search.trim().toLowerCase();
  return entries.filter(
    (entry) =>
      (!category || (entry.category || "Other") === category) &&
      (!rarity || textOf(entry.rarity) === rarity) &&
      (!damageType || textOf(entry.damage_type) === damageType) &&
      (!type || typeOf(entry) === type) &&
      (!manufacturer || textOf(entry.manufacturer) === manufacturer) &&
      (!term || wordsOf(entry).includes(term)),
  );
}

export type SortKey = "recent" | "rarity" | "type" | "level" | "manufacturer";

const RARITIES = ["Common", "Uncommon", "Rare", "Epic", "Legendary", "Pearlescent"];

/** Without a place in the backpack an item has just come. */
const NEWEST = 1_000_000_000;

const values: Readonly<Record<SortKey, (entry: InventoryEntry) => number | string>> = {
  recent: ({ backpack_index }) => numberOf(backpack_index) ?? NEWEST,
  rarity: ({ rarity = "" }) => RARITIES.indexOf(rarity),
  type: ({ item_type, category }) => textOf(item_type, category),
  level: ({ level }) => numberOf(level) ?? -1,
  manufacturer: ({ manufacturer }) => textOf(manufacturer),
};

/** Its comparisons are many times as fast as those of texts by themselves. */
const { compare } = new Intl.Collator();

const compareValues = (one: number | string, other: number | string): number =>
  typeof one === "number" ? one - Number(other) : compare(one, String(other));

/** What is alike stands by name, from A to Z in either direction. */
export function sortItems(
  entries: readonly InventoryEntry[],
  key: SortKey,
  isDescending: boolean,
): InventoryEntry[] {
  const read = values[key];
  return entries
    .map((entry) => ({ entry, value: read(entry), name: invDisplayName(entry) }))
    .sort((one, other) => {
      const order = compareValues(one.value, other.value);
      return (isDescending ? -order : order) || compare(one.name, other.name);
    })
    .map(({ entry }) => entry);
}
