/** How the user's files take their fields from records that anyone may have written. */

/** What says nothing takes the fallback; numbers become their plain text. */
export const storedText = (value: unknown, fallback = ""): string =>
  typeof value === "string" || typeof value === "number" || value === true
    ? String(value || fallback)
    : fallback;

/** Kept as it is written when it is a time; one moment serves all the records of a pass. */
export const storedTime = (value: unknown, now: Date): string =>
  typeof value === "string" && !Number.isNaN(Date.parse(value)) ? value : now.toISOString();

/** Runs of white space become single blanks. */
export const oneLine = (text: string): string => text.replace(/\s+/g, " ").trim();
