/** Which codes the player is looking for. */

import {
  type EntryTest,
  type ListingSection,
  matchesDlcFilter,
  matchesItemTypeFilter,
  matchesListingSection,
  matchesManufacturerFilter,
  matchesRarityFilter,
} from "../shared/catalog_filters.ts";
import { matchesSearchQuery } from "../shared/catalog_search.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { verdictOf } from "./known_items.ts";

/** Lists and players spell one name in several ways, of which the filter offers the first. */
const isAmong = (wanted: string, names: readonly string[]): boolean =>
  names.some((name) => name.toLowerCase() === wanted.toLowerCase());

/** What each filter lets through, for the player's choice in it. */
const tests = {
  source: (wanted) => (entry) => isAmong(wanted, entry.sources),
  creator: (wanted) => (entry) => isAmong(wanted, [entry.creator]),
  type: matchesItemTypeFilter,
  rarity: matchesRarityFilter,
  manufacturer: matchesManufacturerFilter,
  dlc: matchesDlcFilter,
  level: (wanted) => (entry) => String(entry.item_level) === wanted,
  brevane: (wanted) => (entry) => verdictOf(entry).label === wanted,
} satisfies Record<string, (wanted: string) => EntryTest>;

export type CatalogFilter = keyof typeof tests;

export interface Wanted {
  search: string;
  section: ListingSection;
  /** Empty, or not there at all, for every one. */
  choices: Readonly<Partial<Record<CatalogFilter, string>>>;
}

export function findCodes(
  entries: readonly CodeCatalogEntry[],
  { search, section, choices }: Wanted,
): readonly CodeCatalogEntry[] {
  const chosen = Object.entries(choices).filter(([, choice]) => choice);
  const isInSection = matchesListingSection(section);
  const passes = [
    ...chosen.map(([filter, choice]) => tests[filter as CatalogFilter](choice)),
    ...search.split(/\s+/).map(matchesSearchQuery),
  ];
  // By their lists alone: the item tools tell more of those that the player has seen, and he would find others each time.
  return entries.filter((entry) => isInSection(entry) && passes.every((test) => test(entry)));
}
