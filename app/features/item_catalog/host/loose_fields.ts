/**
 * The lists come from many hands: each has names of its own for its members, and leaves others empty. These rules say
 * what counts as empty, and read a value wherever a list keeps it.
 */

import { isRecord } from "../../../shared/plain_data.ts";
import { unique } from "../shared/words.ts";

export type Row = Readonly<Record<string, unknown>>;

/** Whatever it is, as a text; a record says nothing. */
export const textValue = (value: unknown): string =>
  Array.isArray(value)
    ? value.map(textValue).filter(Boolean).join(",")
    : isRecord(value)
      ? ""
      : String(value ?? "").trim();

export const normalizeTitle = (value: unknown, fallback = ""): string => textValue(value) || fallback;

/** The key of a word in a table: "Class-Mod!" is "class_mod". */
export const compactKey = (value: unknown): string =>
  textValue(value)
    .toLowerCase()
    .replace(/[^a-z\d]+/g, "_")
    .replace(/^_|_$/g, "");

const hasValue = (value: unknown): boolean =>
  typeof value === "string" ? value.trim() !== "" : value !== undefined && value !== null;

/** The first of these members that is set; 0 and false are not. */
export function firstSet(row: Row, ...names: string[]): unknown {
  for (const name of names) if (row[name]) return row[name];
  return undefined;
}

/** The first of these members that has a value, which 0 is here, as it is stored. */
export type FieldReader = (...names: string[]) => unknown;

/** A name counts in any case, but its own spelling first. */
export function fieldReader(row: Row): FieldReader {
  let anyCase: Map<string, unknown> | undefined;
  return (...names) => {
    for (const name of names) {
      if (hasValue(row[name])) return row[name];
      anyCase ??= new Map(Object.entries(row).map(([own, value]) => [own.toLowerCase(), value]));
      const value = anyCase.get(name.toLowerCase());
      if (hasValue(value)) return value;
    }
    return "";
  };
}

/** Tags are a list, or a text with ";", "," or "|" between them. */
export const toArray = (value: unknown): string[] =>
  (Array.isArray(value) ? value : textValue(value).split(/[;,|]/)).map(textValue).filter(Boolean);

const { compare: inAlphabet } = new Intl.Collator("en");

/** Each text once, in its first spelling, in the order of the alphabet. */
export const sortedUnique = (values: Iterable<unknown>): string[] =>
  unique(Array.from(values, textValue)).sort(inAlphabet);
