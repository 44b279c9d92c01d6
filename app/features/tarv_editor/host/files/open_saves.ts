/**
 * The page and the phone may have the same save open. Each writes it whole, and so would undo what the other has changed
 * since: whoever does not know of that is told to look again.
 */

import type { HostCallContext } from "../../../../host/operation_registry.ts";

export type Caller = HostCallContext["sender"]["id"];

interface OpenSave {
  /** How often it was changed since this process runs. */
  changes: number;
  /** How many of them each caller knows of. */
  known: Map<Caller, number>;
}

const saves = new Map<string, OpenSave>();

export function openSave(profile: string, path: string): OpenSave {
  const key = `${profile}\n${path}`;
  const save = saves.get(key) ?? { changes: 0, known: new Map() };
  saves.set(key, save);
  return save;
}

/** Also for who has opened it before this process began. */
export const isOutdated = ({ changes, known }: OpenSave, caller: Caller): boolean =>
  changes > 0 && known.get(caller) !== changes;
