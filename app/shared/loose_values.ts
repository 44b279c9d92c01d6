/**
 * The game speaks through a mod that players may have changed, and the user's files may have been written by hand: a
 * number may be a text there, and a list may hold anything.
 */

import { isRecord } from "./plain_data.ts";

/** What is no record reads as an empty one. */
export function recordOf<Fields extends object>(value: Fields | null | undefined): Partial<Fields>;
export function recordOf(value: unknown): Record<string, unknown>;
export function recordOf(value: unknown) {
  return isRecord(value) ? value : {};
}

/** The records of a list; what is no list reads as an empty one. */
export function recordsOf<Item extends object>(value: Item[] | null | undefined): Item[];
export function recordsOf(value: unknown): Record<string, unknown>[];
export function recordsOf(value: unknown) {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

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

/** All that the values say, as a search looks through it. */
export const searchTextOf = (...values: unknown[]): string =>
  values
    .map((value) => textOf(value))
    .filter(Boolean)
    .join(" ")
    .toLowerCase();
