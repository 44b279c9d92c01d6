/** A mission state that the player has kept, to replay from there. */

import type { ReplaySpec } from "./replay_spec.ts";

export interface ReplayBookmark {
  /** 32 lower-case hex digits. */
  id: string;
  name: string;
  /** ISO 8601, UTC. */
  created: string;
  spec: ReplaySpec;
  /** All missions as the save had them; `spec.snapshot_sha256` seals it. */
  snapshot: string;
}

export interface ReplayBookmarkSummary {
  id: string;
  name: string;
  /** The mission's title. */
  mission: string;
  world: string;
  created: string;
  /** Otherwise the character starts at the spawn station. */
  exactLocation: boolean;
}

export interface ReplayBookmarkList {
  ok: boolean;
  /** The newest first. */
  bookmarks: ReplayBookmarkSummary[];
  message?: string;
}
