/** States of missions that the player keeps, one file each. */

import type { ReplayBookmark, ReplayBookmarkList } from "../shared/save_replay.ts";

/** Whoever calls makes sure that no replay is under way. */
export interface ReplayBookmarks {
  /** Fails for a file whose contents don't fit together. */
  readBookmark(id: unknown): Promise<ReplayBookmark>;
  /** What can't be read is named in the message, and the others are listed. */
  bookmarks(): Promise<ReplayBookmarkList>;
  saveBookmark(name: unknown): Promise<ReplayBookmarkList>;
}
