import { recordOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";

/** A code names its item's kind by a number, and its parts by their numbers in the tables of kinds. */
export interface TypeTableRow {
  /** Such as "VLA_SM". */
  label: string;
  /** By its number as it is written: the part's full name, such as "VLA_SM.part_barrel_01". */
  table: ReadonlyMap<string, string>;
}

export type TypeIdIndex = ReadonlyMap<number, TypeTableRow>;

export function buildTypeIdIndex(partsMap: unknown): TypeIdIndex {
  const index = new Map<number, TypeTableRow>();
  for (const [key, names] of Object.entries(recordOf(partsMap))) {
    const [, typeId, label] = /^(\d+)\s*\|\s*(.+)$/.exec(key.trim()) ?? [];
    if (!label || !isRecord(names)) continue;
    const texts = Object.entries(names).filter((row): row is [string, string] => typeof row[1] === "string");
    index.set(Number(typeId), { label, table: new Map(texts) });
  }
  return index;
}
