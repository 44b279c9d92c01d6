/*
 * Lists the definitions an item consists of, each with an id that later messages and aspects can
 * refer to. The item's own line of ancestors goes in unmerged, one source per member, whereas a
 * part is merged with its base compositions into a single source. Failures are gathered as text
 * beside the sources, so one bad part doesn't stop the others.
 */
import { messageOf } from "../../../../../shared/errors.ts";
import type { CardRecord } from "../../../shared/card_record.ts";
import { reference } from "../../game_data/references.ts";
import type { Definition } from "../data/dumps.ts";
import type { StatData } from "../stat_data.ts";
import { type Inheritance, inherited, lineageOf } from "./inheritance.ts";

export type PartsOfItem = Pick<CardRecord, "set" | "part_keys" | "part_roots">;

/** What an item is made of: its own definition with those that it builds on, then its parts. */
export interface ItemSource {
  kind: "item" | "part";
  id: string;
  definition: Definition;
}

interface ItemSources {
  sources: ItemSource[];
  errors: string[];
}

type InvRoots = StatData["invRoots"];

const itemInheritance = (roots: InvRoots): Inheritance => ({
  // An entry that has parts but no definition of its own gives null here, which lineageOf reports
  // as missing.
  find: (key) => roots.get(key)?.root,
  parentOf: ({ basetype }) => reference(basetype, "inv"),
  cycle: "Item inheritance cycle",
  missing: "Missing item definition",
});

const compositionInheritance = (roots: InvRoots): Inheritance => ({
  find(key) {
    // Only the first dot separates root and part: "gun.a.b" looks for part "a.b" of "gun".
    const [root = "", ...part] = key.split(".");
    return roots.get(root)?.parts.get(part.join("."));
  },
  parentOf: ({ basecomposition }) => reference(basecomposition, "inv"),
  cycle: "Composition inheritance cycle",
  missing: "Missing base composition",
});

export function collectItemSources({ invRoots }: Pick<StatData, "invRoots">, item: PartsOfItem): ItemSources {
  const host = item.set.toLowerCase();
  const { members, error } = lineageOf(host, itemInheritance(invRoots));
  // On an error the members found up to then are still used.
  const sources = members.map(({ key, definition }): ItemSource => ({ kind: "item", id: key, definition }));
  const errors = error ? [error] : [];

  const compositions = compositionInheritance(invRoots);
  for (const [index, name] of item.part_keys.entries()) {
    // An empty root has to fall back to the host as well, hence no check for undefined alone.
    const root = (item.part_roots[index] || host).toLowerCase();
    const key = name.toLowerCase();
    const id = `${root}.${key}`;
    const part = invRoots.get(root)?.parts.get(key);
    if (!part) {
      errors.push(`Missing part definition: ${id} (serial position ${index})`);
      continue;
    }
    try {
      sources.push({ kind: "part", id, definition: inherited(part, compositions) });
    } catch (reason) {
      errors.push(messageOf(reason));
    }
  }
  return { sources, errors };
}
