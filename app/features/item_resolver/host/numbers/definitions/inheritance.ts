import { recordOf } from "../../../../../shared/loose_values.ts";
import { isRecord } from "../../../../../shared/plain_data.ts";
import type { Definition } from "../data/dumps.ts";

/** The patch laid over the base, records within them likewise. Its lists replace those of the base. */
export function mergeDefinition(base: Definition, patch: Definition): Definition {
  const nested = Object.entries(patch).filter(([key, value]) => isRecord(value) && isRecord(base[key]));
  const merged = nested.map(([key, value]) => [key, mergeDefinition(recordOf(base[key]), recordOf(value))]);
  return { ...base, ...patch, ...Object.fromEntries(merged) };
}

/** How one kind of definition names the one that it builds on, and where that is found. */
export interface Inheritance {
  find: (key: string) => Definition | null | undefined;
  parentOf: (definition: Definition) => string;
  /** What is said of definitions that build on each other, and of one that isn't there. */
  cycle: string;
  missing: string;
}

interface Lineage {
  /** From the farthest ancestor on. */
  members: { key: string; definition: Definition }[];
  /** Why it is not complete. */
  error?: string;
}

export function lineageOf(first: string, { find, parentOf, cycle, missing }: Inheritance): Lineage {
  const members: Lineage["members"] = [];
  const seen = new Set<string>();
  let key = first;
  do {
    if (seen.has(key)) return { members, error: `${cycle}: ${[...seen, key].join(" -> ")}` };
    const definition = find(key);
    if (!definition) return { members, error: `${missing}: ${key}` };
    seen.add(key);
    members.unshift({ key, definition });
    key = parentOf(definition);
  } while (key);
  return { members };
}

/** The definition with all that it inherits. Throws when something of that is not there. */
export function inherited(definition: Definition, inheritance: Inheritance): Definition {
  const parent = inheritance.parentOf(definition);
  if (!parent) return definition;
  const { members, error } = lineageOf(parent, inheritance);
  if (error) throw new Error(error);
  return [...members.map((member) => member.definition), definition].reduce(mergeDefinition);
}
