/** Asks the item tools what lists leave out. */

import { enrichBl4EntriesOffline } from "../../item_resolver/page/index.ts";
import { isClassmodCatalogItem, meansClassMods } from "../../item_resolver/shared/index.ts";
import { matchesItemTypeFilter, rowManufacturer } from "../shared/catalog_filters.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { QEB_SEARCH_TYPE_OPTIONS } from "../shared/site_words.ts";
import { catalogState, findAgain, markCodes } from "./catalog_state.ts";
import { isKnown, keepItem } from "./known_items.ts";

const unknownAmong = (entries: readonly CodeCatalogEntry[]) => entries.filter((entry) => !isKnown(entry));

/** Each is asked for once. Tells whether there is any news. */
async function learn(unknown: readonly CodeCatalogEntry[]): Promise<boolean> {
  for (const entry of unknown) keepItem(entry, entry);
  const items = await enrichBl4EntriesOffline(unknown);
  for (const [at, entry] of unknown.entries()) keepItem(entry, items[at] ?? entry);
  return items.some((item, at) => item !== unknown[at]);
}

/** Of the codes that the player sees. The list stays as it is while that comes in. */
export async function learnItems(entries: readonly CodeCatalogEntry[]): Promise<void> {
  if (await learn(unknownAmong(entries))) markCodes({});
}

const MOST_AT_ONCE = 40;

/** Some lists have nothing but "Weapon" or "Classmod". */
const saysItsType = QEB_SEARCH_TYPE_OPTIONS.filter((type) => !meansClassMods(type)).map(
  matchesItemTypeFilter,
);

const isUnsaid = (entry: CodeCatalogEntry): boolean =>
  !(entry.rarity && entry.item_level && saysItsType.some((test) => test(entry))) ||
  !(rowManufacturer(entry) || isClassmodCatalogItem(entry));

/** A list may leave out what the filters ask for. Its items are found by it all the same, before anybody has seen them. */
export async function learnUnsaid(entries: readonly CodeCatalogEntry[]): Promise<void> {
  const unsaid = entries.filter(isUnsaid);
  const loads = catalogState.bl4CatalogLoads;
  let isNews: boolean;
  do {
    await new Promise((resolve) => requestIdleCallback(resolve));
    // Where nothing is told of so many, the item tools are missing, and each further request would say so.
    isNews = await learn(unknownAmong(unsaid).slice(0, MOST_AT_ONCE));
    if (loads !== catalogState.bl4CatalogLoads) return;
    markCodes({});
  } while (isNews);
  // Until now, each card has kept its place: they would move again and again.
  findAgain();
}
