/** The saves of the game's characters, as a replay reads and edits them. */

import type { ReplaySpec } from "../shared/replay_spec.ts";

export interface DecodedSave {
  /** The real path. */
  file: string;
  /** As first read. */
  bytes: Uint8Array;
  /** The save's text. */
  yaml: string;
}

/** What the Python tool `mission_save_replay` makes of a save's text. */
export interface HelperReplies {
  identity: { guid: string };
  /** The receipt says what was changed, and what was kept. */
  edit: { yaml: string; receipt: unknown };
  /** How far the mission is, null for one never begun; and "Active" while it is being played. */
  inspect: { guid: string; cursor: number | null; mission_status: string };
  /** Of a bookmark. */
  bookmark_capture: { spec: ReplaySpec; snapshot: string };
}

/** All fail with what the player can read. */
export interface SaveAccess {
  /** The real path of a save; fails for what isn't a file of its own in the game's save folder. */
  safeFile(file: string): Promise<string>;
  /** Whose save it is, told from its path. */
  account(file: string): string;
  /** Fails with the code "SAVE_CHANGED" when the game writes the save meanwhile. */
  decode(file: string): Promise<DecodedSave>;
  /** The one save of a character; fails when there is none, or more than one. */
  locate(guid: string): Promise<DecodedSave>;
  python<Action extends keyof HelperReplies>(
    action: Action,
    yaml: string,
    spec?: ReplaySpec,
  ): Promise<HelperReplies[Action]>;
  decrypt(save: Uint8Array, account: string): Promise<string>;
  encrypt(yaml: string, account: string): Promise<Uint8Array>;
}
