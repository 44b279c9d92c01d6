import { recordOf, recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { scopedKey } from "./part_lookup.ts";

export interface PartRuleRow {
  /** What an item with this part is called; the first one is used. */
  np_names: string[];
  rarity: string;
  /** The tags that the part brings along. */
  add: string[];
}

const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.map((item) => textOf(item)).filter(Boolean) : [];

export function buildLegitPartIndex(rules: unknown): ReadonlyMap<string, PartRuleRow> {
  const index = new Map<string, PartRuleRow>();
  const namings = new Map<string, Set<string>>();
  for (const { key: label, parts } of recordsOf(recordOf(rules).roots)) {
    const root = textOf(label).toLowerCase();
    for (const part of recordsOf(parts)) {
      const key = textOf(part.key).toLowerCase();
      if (!key) continue;
      const np_names = textsOf(part.np_names);
      const add = textsOf(part.add).map((tag) => tag.toLowerCase());
      const row = { np_names, rarity: textOf(part.rarity), add };
      if (root) index.set(scopedKey({ root, key }), row);
      if (!index.has(key)) index.set(key, row);
      if (np_names.length) namings.set(key, (namings.get(key) ?? new Set()).add(np_names.join("\0")));
    }
  }
  // A part that is called differently in two tables says nothing about a third one.
  for (const [key, names] of namings) if (names.size > 1) index.delete(key);
  return index;
}
