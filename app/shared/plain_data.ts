/**
 * Values as they cross between page and host: JSON, and byte arrays, which JSON has no form for.
 */

const BYTES = "zorv:bytes";

export const toBase64 = (bytes: Uint8Array): string => {
  let binary = "";
  // In small parts: with more arguments, each of them takes a call eight times as long.
  for (let at = 0; at < bytes.length; at += 0x2000) {
    binary += String.fromCharCode(...bytes.subarray(at, at + 0x2000));
  }
  return btoa(binary);
};

export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  // Some megabytes come this way: a function for each letter would take ten times as long.
  for (let at = 0; at < binary.length; at++) bytes[at] = binary.charCodeAt(at);
  return bytes;
}

/** A list is none. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

const holdsBytes = (value: unknown): boolean =>
  value instanceof Uint8Array ||
  (typeof value === "object" && value !== null && Object.values(value).some(holdsBytes));

export function writePlainData(value: unknown): string {
  // A replacer takes several times as long, and long lists are without bytes.
  if (!holdsBytes(value)) return JSON.stringify(value);
  return JSON.stringify(value, function (this: Record<string, unknown>, key, item) {
    // Read from the holder: a Node.js Buffer has already turned itself into a record here.
    const original = this[key];
    return original instanceof Uint8Array ? { [BYTES]: toBase64(original) } : item;
  });
}

export function readPlainData(text: string): unknown {
  // A reviver visits every value; nearly every message goes without.
  if (!text.includes(`"${BYTES}"`)) return JSON.parse(text);
  return JSON.parse(text, (_key, item) => {
    const bytes = isRecord(item) && Object.keys(item).length === 1 ? item[BYTES] : undefined;
    return typeof bytes === "string" ? fromBase64(bytes) : item;
  });
}
