/** States of missions that the player keeps, one file each. */

import type { ReplayCapture } from "../shared/game_commands.ts";
import type { ReplayBookmark, ReplayBookmarkList } from "../shared/save_replay.ts";
import type { SaveAccess } from "./save_access.ts";

/** What `createBookmarks` works with. */
export interface BookmarkTools {
  /** Holds a file for each bookmark. */
  folder: string;
  saves: SaveAccess;
  /** Asks the game where the loaded character stands in his mission. */
  capture(): Promise<ReplayCapture>;
}

/** Whoever calls makes sure that no replay is under way. */
export interface ReplayBookmarks {
  /** Fails for a file whose contents don't fit together. */
  readBookmark(id: unknown): Promise<ReplayBookmark>;
  /** What can't be read is named in the message, and the others are listed. */
  bookmarks(): Promise<ReplayBookmarkList>;
  saveBookmark(name: unknown): Promise<ReplayBookmarkList>;
}
