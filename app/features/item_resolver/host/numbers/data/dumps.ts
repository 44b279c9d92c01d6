import { readdirSync } from "node:fs";
import { join } from "node:path";
import { isRecord } from "../../../../../shared/plain_data.ts";
import { entriesOf, partsOf, rowsOf } from "../../game_data/dump_entries.ts";
import type { ReadJson } from "../../game_data/json_files.ts";

export type Definition = Readonly<Record<string, unknown>>;

/** By key in lower case. */
export type Definitions = ReadonlyMap<string, Definition>;

/** The game's tables by the beginning of their names: first those of the game itself, then those of its packs. */
type Dumps = (table: string, except?: RegExp) => unknown[];

export function dumpsIn(folder: string, read: ReadJson): Dumps {
  const files = filesIn(folder).sort();
  return (table, except) =>
    files
      .filter((name) => name.startsWith(`Nexus-Data-${table}`) && name.endsWith(".json"))
      .filter((name) => !except?.test(name))
      .map((name) => read(join(folder, name)));
}

function filesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** A pack's row replaces the game's own, unless it only names it. */
export function loadKeyedRecords(dumps: readonly unknown[], table: string): Definitions {
  const records = new Map<string, Definition>();
  for (const [name, record] of dumps.flatMap((dump) => entriesOf(dump, table)).flatMap(rowsOf)) {
    if (!isRecord(record)) continue;
    const key = name.toLowerCase();
    const saysSomething = rowsOf(record).some(([field]) => field !== table);
    if (saysSomething || !records.has(key)) records.set(key, record);
  }
  return records;
}

/** Unique parts may belong to an item that has no definition of its own. */
export interface InvRootEntry {
  root: Definition | null;
  parts: Map<string, Definition>;
}

/** Unlike with other tables, the game's own item or part stands before those of the packs. */
export function loadInvRoots(dumps: readonly unknown[]): ReadonlyMap<string, InvRootEntry> {
  const roots = new Map<string, InvRootEntry>();
  for (const entry of dumps.flatMap((dump) => entriesOf(dump, "inv"))) {
    for (const [name, body] of rowsOf(entry)) {
      const key = name.toLowerCase();
      const item = roots.get(key) ?? { root: null, parts: new Map() };
      roots.set(key, item);
      if (isRecord(body)) item.root ??= body;
      addParts(item.parts, [...partsOf(entry), ...partsOf(body)]);
    }
  }
  return roots;
}

function addParts(parts: Map<string, Definition>, added: [name: string, part: unknown][]) {
  for (const [name, part] of added) {
    const key = name.toLowerCase();
    if (isRecord(part) && !parts.has(key)) parts.set(key, part);
  }
}
