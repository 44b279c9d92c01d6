/**
 * The game speaks through a mod that players may have changed: a number may be a text there, and a list may hold
 * anything.
 */

import { isRecord } from "./plain_data.ts";

/** What is no record reads as an empty one. */
export const recordOf = <Fields extends object>(value: Fields | null | undefined): Partial<Fields> =>
  isRecord(value) ? (value as Partial<Fields>) : {};

/** The records of a list; what is no list reads as an empty one. */
export const recordsOf = <Item extends object>(value: Item[] | null | undefined): Item[] =>
  Array.isArray(value) ? value.filter((item) => isRecord(item)) : [];

/** The first value that is a number. */
export const numberOf = (...values: unknown[]): number | undefined =>
  values
    .filter((value) => typeof value === "number" || (typeof value === "string" && value.trim()))
    .map(Number)
    .find(Number.isFinite);

/** The first value that says something. */
export const textOf = (...values: unknown[]): string =>
  values
    .filter((value) => typeof value === "string" || typeof value === "number")
    .map((value) => String(value).trim())
    .find(Boolean) ?? "";
