import { recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { entriesOf, partsOf, rowsOf } from "../game_data/dump_entries.ts";

/** The label of the item that an entry is about, in lower case. */
const entryRootKey = (entry: unknown): string => (rowsOf(entry)[0]?.[0] ?? "").trim().toLowerCase();

interface DumpedPart {
  root: string;
  key: string;
  part: Record<string, unknown>;
}

/** Every part that the game's item dumps define. */
export const partsInDumps = (invDumps: readonly unknown[]): DumpedPart[] =>
  invDumps
    .flatMap((dump) => entriesOf(dump, "inv"))
    .flatMap((entry) => {
      const root = entryRootKey(entry);
      return partsOf(entry).flatMap(([key, part]) =>
        isRecord(part) ? [{ root, key: key.toLowerCase(), part }] : [],
      );
    });

export const aspectsOf = (part: Record<string, unknown>, kind: string): Record<string, unknown>[] =>
  recordsOf(part.aspects).filter(({ structtype }) => textOf(structtype).includes(kind));
