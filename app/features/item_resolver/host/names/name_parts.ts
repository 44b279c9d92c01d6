/*
 * Builds the index through which title ids become words, keeping one row for an id across the
 * dumps.
 */
import { textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { entriesOf, rowsOf } from "../game_data/dump_entries.ts";
import { stripUiStatFormatText } from "../game_data/localised_texts.ts";
import { parseNum } from "../game_data/values.ts";

/** A word of a name that parts refer to by its id. */
export interface InvNamePartRow {
  id: string;
  display: string;
  priority: number;
}

export type NameParts = ReadonlyMap<string, InvNamePartRow>;

export function buildInvNamePartIndex(dumps: readonly unknown[]): NameParts {
  const index = new Map<string, InvNamePartRow>();
  for (const [key, row] of dumps.flatMap((dump) => entriesOf(dump, "inv_name_part")).flatMap(rowsOf)) {
    if (!isRecord(row)) continue;
    const id = textOf(row.inv_name_part, key).toLowerCase();
    const display = stripUiStatFormatText(row.partname);
    const priority = parseNum(row.priority) ?? 0;
    // An id not yet seen is compared with its own priority and so gets in. A tie replaces the
    // earlier row: after 0 another 0 wins, but after 2 a 1 doesn't.
    if (id && display && priority >= (index.get(id)?.priority ?? priority)) {
      index.set(id, { id, display, priority });
    }
  }
  return index;
}
