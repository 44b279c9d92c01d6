/**
 * What the page itself remembers. Storage may be closed or full: then everything stands at its default, and a
 * choice holds until the window closes.
 */

import { recordOf } from "../../shared/loose_values.ts";

const unstored = new Map<string, string>();

export function readStored(key: string): string | null {
  try {
    return unstored.get(key) ?? localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** What was stored as JSON; an empty record when that can't be read. */
export function readStoredRecord(key: string): Record<string, unknown> {
  try {
    return recordOf(JSON.parse(readStored(key) ?? ""));
  } catch {
    return {};
  }
}

/** False when it holds only until the window closes. */
export function store(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value);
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
