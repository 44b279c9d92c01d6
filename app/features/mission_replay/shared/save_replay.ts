import { forPageAndPhone, type HostResult, type PageMethods } from "../../../shared/page_api.ts";
import type { ReplaySpec } from "./replay_spec.ts";

/** How a replay stands, as page and phone hear of it. */
export interface ReplayStatus extends HostResult {
  /** Its phase; "idle" when there is no run. */
  state: string;
  message: string;
  /** The run still has something to do, or still holds the game's replay controls. */
  active: boolean;
  id?: string;
  mission?: string;
  checkpoint?: number;
  /** The save from before this run can be put back. */
  backupAvailable?: boolean;
  /** The original save's file name; null before it was found. */
  saveName?: string | null;
  experimental?: true;
  /** Characters are loaded without the player's help. */
  backgroundLoading?: boolean;
  /** The game's saves can't be opened here: a mission is replayed in the running game, or not at all. */
  onlyLive?: true;
}

/** The state of a mission that the player has kept, to come back to it. */
export interface ReplayBookmark {
  /** 32 lower-case hexadecimal digits, which also name its file. */
  id: string;
  name: string;
  /** As in "2026-01-31T18:00:00.000Z". */
  created: string;
  spec: ReplaySpec;
  snapshot: string;
}

export interface ReplayBookmarkSummary {
  id: string;
  name: string;
  /** The mission's title. */
  mission: string;
  world: string;
  created: string;
  /** The player comes back to where he stood, not to the map's respawn station. */
  exactLocation: boolean;
}

export interface ReplayBookmarkList extends HostResult {
  /** The newest first. */
  bookmarks: ReplayBookmarkSummary[];
}

/** A save of a character's that was replaced, and can be put back. */
export interface ReplayBackup {
  id: string;
  /** The title of what was to be replayed; empty for a save that another one was put back over. */
  mission: string;
  /** As in "2026-01-31T18:00:00.000Z". */
  created: string;
  saveName: string;
}

interface ReplayBackupList extends HostResult {
  /** The newest first. */
  backups: ReplayBackup[];
}

export type SaveReplayReply = HostResult &
  Partial<ReplayStatus> &
  Partial<ReplayBookmarkList> &
  Partial<ReplayBackupList>;

export const saveReplayOperations = {
  saveReplay: forPageAndPhone<[action: string, payload?: Record<string, unknown>], SaveReplayReply>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof saveReplayOperations> {}
}
