/** To which content pack an item belongs, told by its parts. */

import { partTokensIn } from "../../item_resolver/shared/index.ts";
import { PACK_PARTS } from "./pack_parts.ts";
import { BASE_GAME, MIXED_DLC } from "./site_words.ts";

const partKey = (table: string | number, part: string | number): string => `${Number(table)}:${Number(part)}`;

const PACK_OF = new Map(
  Object.entries(PACK_PARTS).flatMap(([pack, tables]) =>
    Object.entries(tables).flatMap(([table, parts]) =>
      parts.map((part) => [partKey(table, part), pack] as const),
    ),
  ),
);

/** Reads the text that an item's code holds. */
export function detectDlc(text: string): string {
  const [, ownTable] = /^\s*#?\s*(\d+)\s*,/.exec(text) ?? [];
  const keys = partTokensIn(text).flatMap(({ first, ids }) => {
    if (ids) return ids.flatMap((id) => id.split(",")).map((id) => partKey(first, id));
    return ownTable ? [partKey(ownTable, first)] : [];
  });
  const [pack = BASE_GAME, ...more] = new Set(keys.flatMap((key) => PACK_OF.get(key) ?? []));
  return more.length > 0 ? MIXED_DLC : pack;
}
