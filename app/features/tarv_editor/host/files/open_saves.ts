/**
 * The page, the phone and the game may all write the same save. Each writes it whole, and so would undo what another has
 * changed since: whoever does not know of that is told to look again.
 */

import type { HostCallContext } from "../../../../host/operation_registry.ts";

export type Caller = HostCallContext["sender"]["id"];

interface OpenSave {
  /** This process has written it. */
  isWritten: boolean;
  /** SHA-256 of what each caller has last read or written there. */
  seen: Map<Caller, string>;
}

const saves = new Map<string, OpenSave>();

export function openSave(profile: string, path: string): OpenSave {
  const key = `${profile}\n${path}`;
  const save = saves.get(key) ?? { isWritten: false, seen: new Map() };
  saves.set(key, save);
  return save;
}

/** Whether the save now holds what the caller has not seen; he may have opened it before this process began. */
export function isOutdated({ isWritten, seen }: OpenSave, caller: Caller, now: string): boolean {
  const last = seen.get(caller);
  return last === undefined ? isWritten : last !== now;
}
