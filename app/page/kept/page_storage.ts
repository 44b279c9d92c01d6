/**
 * What the page itself remembers. Storage may be closed or full: then everything stands at its default, and a
 * choice holds until the window closes.
 */

import { recordOf } from "../../shared/loose_values.ts";

const KEPT = "zorv.unstored";

const unstored = new Map<string, string>(JSON.parse(globalThis.sessionStorage?.getItem(KEPT) ?? "[]"));
globalThis.sessionStorage?.removeItem(KEPT);

/** For the next page in this window, such as that of the other layout. */
export const handOnUnstored = (): void => sessionStorage.setItem(KEPT, JSON.stringify([...unstored]));

export function readStored(key: string): string | null {
  try {
    return unstored.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Undefined when nothing is stored, or no JSON. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? "");
  } catch {
    return undefined;
  }
}

export const readStoredRecord = (key: string): Record<string, unknown> => recordOf(readStoredJson(key));

/** False when it holds only until the window closes. */
export function store(key: string, value: string): boolean {
  try {
    // Each start stores much of what it has just read, and to write takes far longer than to look.
    if (localStorage.getItem(key) !== value) localStorage.setItem(key, value);
    unstored.delete(key);
    return true;
  } catch {
    unstored.set(key, value);
    return false;
  }
}

export function removeStored(key: string): void {
  unstored.delete(key);
  try {
    localStorage.removeItem(key);
  } catch {
    // Where nothing can be taken away, nothing can be read either.
  }
}
