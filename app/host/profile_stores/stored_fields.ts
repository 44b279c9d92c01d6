/** How the user's files take their fields from records that anyone may have written. */

import { textOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";

/** What a file may have beside the user's own things. */
const MARKS: readonly string[] = ["version", "updated_at", "updatedAt"];

/**
 * Recognises a file that holds any of these members, each of them in its form. One without any of them is recognised
 * only if there is nothing else in it either.
 */
export const fileWith =
  (members: Record<string, (value: unknown) => boolean>) =>
  (file: unknown): boolean => {
    if (!isRecord(file)) return false;
    const names = Object.keys(file).filter((name) => file[name] != null && !MARKS.includes(name));
    const known = Object.entries(members).filter(([name]) => names.includes(name));
    return known.every(([name, hasForm]) => hasForm(file[name])) && (known.length > 0 || names.length === 0);
  };

/** What says nothing takes the fallback; numbers become their plain text. */
export const storedText = (value: unknown, fallback = ""): string =>
  typeof value === "string" || typeof value === "number" || value === true
    ? String(value || fallback)
    : fallback;

/** Kept as it is written when it is a time; one moment serves all the records of a pass. */
export const storedTime = (value: unknown, now: Date): string =>
  typeof value === "string" && !Number.isNaN(Date.parse(value)) ? value : now.toISOString();

/** Without the blank that a cut may leave at the end: the next read would take it away. */
export const shortened = (text: string, limit: number): string => text.trim().slice(0, limit).trimEnd();

/** Yes or no, also as people write it by hand. */
export const storedFlag = (value: unknown): boolean => /^(1|true|yes|on)$/i.test(storedText(value).trim());

/** When a record was written; older ones have another name for it. */
export const writtenAt = ({ updated_at, updatedAt }: Record<string, unknown>, now: Date): string =>
  textOf(updated_at, updatedAt) || now.toISOString();
