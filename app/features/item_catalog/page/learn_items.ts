/** Asks the item tools what lists leave out. */

import { enrichBl4EntriesOffline } from "../../item_resolver/page/index.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { markCodes } from "./catalog_state.ts";
import { isKnown, keepItem } from "./known_items.ts";

/** Of the codes that the player sees, each once. The list stays as it is while that comes in. */
export async function learnItems(entries: readonly CodeCatalogEntry[]): Promise<void> {
  const unknown = entries.filter((entry) => !isKnown(entry));
  for (const entry of unknown) keepItem(entry, entry);
  const items = await enrichBl4EntriesOffline(unknown);
  for (const [at, entry] of unknown.entries()) keepItem(entry, items[at] ?? entry);
  if (items.some((item, at) => item !== unknown[at])) markCodes({});
}
