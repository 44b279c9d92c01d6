import { isRecord } from "../../../../../shared/plain_data.ts";
import { entriesOf, partsOf, rowsOf } from "../../game_data/dump_entries.ts";
import type { Definition } from "./dumps.ts";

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
