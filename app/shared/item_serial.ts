/**
 * Finds every item code in a text: "@U" and the longest run of its alphabet. A blank, a comma, a point or a quote
 * ends a code; two codes written without one between them are a single match.
 */
export const BASE85_RE = /@U[0-9A-Za-z!#$%&()*+\-;<=>?@^_`{/}~]+/g;

/** The different item codes of a text, in their order; those from a chat may stand in its code marks. */
export function codesIn(text: string): string[] {
  const codes = text.split(/\s+/).flatMap((word) => /^(`*)(@U.+?)\1$/.exec(word)?.[2] ?? []);
  return [...new Set(codes)];
}

/** The game takes no longer code. */
export const LONGEST_SENT = 8192;

/** Whether the whole text is one code. */
export const isItemSerial = (text: string): boolean => text.match(BASE85_RE)?.[0] === text;

/** Why a text is not the code of one item; empty when it is. */
export function serialValidationMessage(text: string): string {
  const code = text.trim();
  if (!code) return "No @U serial is confirmed.";
  if (/[\r\n]/.test(code)) return "Use exactly one serial, not multiple lines.";
  return isItemSerial(code) ? "" : "Serial must be exactly one @U Base85 value.";
}
