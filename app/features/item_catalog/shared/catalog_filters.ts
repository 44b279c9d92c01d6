/** What the catalog's filters let through. Each is given the player's choice, and then the entries. */

import {
  canonicalClassType,
  isClassmodCatalogItem,
  meansClassMods,
  wearerOf,
} from "../../item_resolver/shared/index.ts";
import type { CodeCatalogEntry } from "./code_catalog.ts";
import { rowDlcLabel, rowDlcPacks } from "./content_packs.ts";
import { oncePerEntry } from "./once_per_entry.ts";
import { ANY_DLC, BASE_GAME, knownManufacturer, MIXED_DLC, rarityForSubmit, siteType } from "./site_words.ts";

export type EntryTest = (entry: CodeCatalogEntry) => boolean;

/** In lower case. */
export const rowType = oncePerEntry(({ type }) => siteType(type).toLowerCase());
const rarityOf = oncePerEntry(({ rarity }) => rarityForSubmit(rarity).toLowerCase());
const categoryMaker = oncePerEntry(({ category }) => knownManufacturer(category));
/** Some lists name the maker as the category. */
export const rowManufacturer = oncePerEntry(
  (entry) => knownManufacturer(entry.manufacturer) || categoryMaker(entry),
);
const isModded = oncePerEntry(({ listing, classification }) =>
  [listing, classification].some((word) => word.toLowerCase() === "modded"),
);

/** Without a choice, or with "All", every entry passes. */
const chosen =
  (testFor: (wanted: string) => EntryTest) =>
  (wanted: string): EntryTest =>
    /^(all)?$/i.test(wanted) ? () => true : testFor(wanted);

export const matchesItemTypeFilter = chosen((wanted) => {
  if (meansClassMods(wanted)) return isClassmodCatalogItem;
  const wearer = canonicalClassType(wanted);
  if (wearer) return (entry) => wearerOf(entry) === wearer;
  const type = siteType(wanted).toLowerCase();
  return (entry) => rowType(entry) === type;
});

export const matchesRarityFilter = chosen((wanted) => {
  const rarity = rarityForSubmit(wanted).toLowerCase();
  return (entry) => rarityOf(entry) === rarity;
});

export const matchesManufacturerFilter = chosen(
  (wanted) => (entry) => rowManufacturer(entry) === wanted || categoryMaker(entry) === wanted,
);

/** Two names for one pack. */
const STONE_DEMON = ["Stone Demon", "Bounty Pack 2"];

const DLC_TESTS: Record<string, (label: string) => boolean> = {
  [ANY_DLC]: (label) => label !== "" && label !== BASE_GAME,
  [BASE_GAME]: (label) => label === "" || label === BASE_GAME,
  [MIXED_DLC]: (label) => label === MIXED_DLC,
};

export const matchesDlcFilter = chosen((wanted) => {
  const test = DLC_TESTS[wanted];
  if (test) return (entry) => test(rowDlcLabel(entry));
  const names = STONE_DEMON.includes(wanted) ? STONE_DEMON : [wanted];
  return (entry) => rowDlcPacks(entry).some((pack) => names.includes(pack));
});

export type ListingSection = "Legit" | "Modded";

/** Every entry belongs to one of the two. */
export const matchesListingSection =
  (section: ListingSection): EntryTest =>
  (entry) =>
    isModded(entry) === (section === "Modded");

export function listingCounts(entries: readonly CodeCatalogEntry[]): { legit: number; modded: number } {
  const modded = entries.filter(isModded).length;
  return { legit: entries.length - modded, modded };
}
