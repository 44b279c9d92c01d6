import { recordOf, recordsOf } from "../../../../shared/loose_values.ts";

/** The game's tables come as dumps: records with entries, and an entry holds rows beside notes of the dump's own. */
export const entriesOf = (dump: unknown, table: string): Record<string, unknown>[] =>
  recordsOf(recordOf(recordOf(dump)[table]).records).flatMap(({ entries }) => recordsOf(entries));

export const rowsOf = (entry: unknown): [key: string, row: unknown][] =>
  Object.entries(recordOf(entry)).filter(([key]) => !key.startsWith("__"));

const NO_PARTS: ReadonlySet<string> = new Set(["depTableName", "depTableId", "depIndex"]);

/** The parts that an entry, or an item in it, brings along. */
export const partsOf = (owner: unknown): [key: string, part: unknown][] =>
  recordsOf(recordOf(owner).__dep_entries).flatMap((parts) =>
    rowsOf(parts).filter(([key]) => !NO_PARTS.has(key)),
  );
