/** What `app/python/mission_save_replay.py` is asked about the text of a character's save, and what it answers. */

import type { ReplaySpec } from "../shared/replay_spec.ts";

export interface SaveHelperReplies {
  identity: {
    /** 32 lower-case hex digits, as the game reports it. */
    guid: string;
  };
  /** The save with the mission state of `spec`. */
  edit: {
    yaml: string;
    /** What was changed, and a checksum of all that was not. */
    receipt: Record<string, unknown>;
  };
  inspect: {
    guid: string;
    /** How far the mission of `spec` is; null for one that the character has never begun. */
    cursor: number | null;
    /** "Active" while it is being played. */
    mission_status: string;
  };
  /** A bookmark's `spec` and `snapshot`, for the mission state of `spec`. */
  bookmark_capture: { spec: ReplaySpec; snapshot: string };
}

export type SaveHelperAction = keyof SaveHelperReplies;

export interface SaveHelperRequest {
  action: SaveHelperAction;
  yaml: string;
  /** Needed for all but "identity". */
  spec?: ReplaySpec;
}

/** Replies with `ok`, and with a `message` when it refuses; there is no other text then. */
export type SaveHelper = (request: SaveHelperRequest) => Promise<Record<string, unknown>>;
