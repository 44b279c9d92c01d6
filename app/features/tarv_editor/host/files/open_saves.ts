/**
 * The page, the phone and the game may all write the same save. Each writes it whole, and so would undo what another has
 * changed since: whoever has not seen what is there now is told to look again. What a phone opened before our start does
 * not count.
 */

import type { HostCallContext } from "../../../../host/operation_registry.ts";
import { sha256 } from "../../../../shared/sha256.ts";

export type Caller = HostCallContext["sender"]["id"];

/** SHA-256 of what each caller has last read or written at a path. */
const seen = new Map<string, string>();

export function seenSave(profile: string, path: string, caller: Caller) {
  const key = [profile, path, caller].join("\n");
  return {
    note: async (bytes: Uint8Array): Promise<void> => void seen.set(key, await sha256(bytes)),
    is: async (bytes: Uint8Array): Promise<boolean> => seen.get(key) === (await sha256(bytes)),
  };
}
