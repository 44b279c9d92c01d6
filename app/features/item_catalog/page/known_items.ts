/** What the codes themselves say of their items: lists leave much of it out. */

import { enrichBl4EntriesOffline } from "../../item_resolver/page/index.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { markCodes } from "./catalog_state.ts";

/** Nothing is found or sorted by what is learnt of it: the list stays as it is while that comes in. */
export interface CatalogItem extends CodeCatalogEntry {
  element?: string;
  damage_type?: string;
  perk_lines?: string[];
  red_text?: string[];
}

const known = new WeakMap<CodeCatalogEntry, CatalogItem>();

export const itemOf = (entry: CodeCatalogEntry): CatalogItem => known.get(entry) ?? entry;

/** Each is asked for once. */
export async function learnItems(entries: readonly CodeCatalogEntry[]): Promise<void> {
  const unknown = entries.filter((entry) => !known.has(entry));
  if (!unknown.length) return;
  for (const entry of unknown) known.set(entry, entry);
  const items = await enrichBl4EntriesOffline(unknown);
  for (const [at, entry] of unknown.entries()) known.set(entry, items[at] ?? entry);
  markCodes({});
}
