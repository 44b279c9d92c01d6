/**
 * The page and the phone may have the same save open. Each writes it whole, and so would undo what the other has changed
 * since: whoever does not know of that is told to look again.
 */

import type { HostCallContext } from "../../../../host/operation_registry.ts";

export type Caller = HostCallContext["sender"]["id"];

/** By place: who has read the save, and whether that is still what is there, but for the game. */
const readers = new Map<string, Map<Caller, boolean>>();

export const createOpenSaves = (profile: string) => {
  const keyOf = (path: string): string => `${profile}\n${path}`;

  return {
    /** Right before it is read: what is written meanwhile may be missing from it. */
    opens(path: string, caller: Caller): void {
      const all = readers.get(keyOf(path)) ?? new Map<Caller, boolean>();
      readers.set(keyOf(path), all.set(caller, true));
    },
    isOutdated: (path: string, caller: Caller): boolean => readers.get(keyOf(path))?.get(caller) === false,
    written(path: string, caller: Caller): void {
      const all = readers.get(keyOf(path));
      for (const other of all?.keys() ?? []) all?.set(other, other === caller);
    },
  };
};
