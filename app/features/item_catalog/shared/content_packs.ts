/** Which of the game's content packs an item belongs to, as its list says. */

import { textOf } from "../../../shared/loose_values.ts";
import type { CodeCatalogEntry } from "./code_catalog.ts";
import { oncePerEntry } from "./once_per_entry.ts";
import { MIXED_DLC } from "./site_words.ts";
import { unique } from "./words.ts";

export const rowDlcPacks = oncePerEntry(({ dlc, catalog_parameters }) =>
  unique([dlc, catalog_parameters.dlc, catalog_parameters.content].flat().map((pack) => textOf(pack))),
);

/** Empty when the list says nothing. */
export function rowDlcLabel(entry: CodeCatalogEntry): string {
  const [pack = "", ...more] = rowDlcPacks(entry);
  return more.length > 0 ? MIXED_DLC : pack;
}
