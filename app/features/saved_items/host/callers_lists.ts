import { createCallersCopies } from "../../../host/profile_stores/callers_copies.ts";
import { recordsOf } from "../../../shared/loose_values.ts";
import type { SerialBookmarksFile } from "../shared/saved_items.ts";
import {
  bookmarkFolders,
  bookmarkRows,
  queueBookmarkWrite,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";

/** No id has a blank in it. */
const folderKey = (folder: unknown): string => `folder ${folder}`;

/** The lists that the page and the phone hold. */
export const callersLists = createCallersCopies<SerialBookmarksFile>({
  read: readBookmarks,
  write: writeBookmarks,
  queue: (_path, action) => queueBookmarkWrite(action),
  keysOf: (payload) => [
    ...recordsOf(bookmarkRows(payload)).map(({ id }) => id),
    ...(bookmarkFolders(payload) ?? []).map(folderKey),
  ],
  // New items go to the end.
  withNews: (payload, { bookmarks, folders }, isNews) => ({
    bookmarks: [...bookmarkRows(payload), ...bookmarks.filter(({ id }) => isNews(id))],
    folders: [
      ...(bookmarkFolders(payload) ?? folders),
      ...folders.filter((folder) => isNews(folderKey(folder))),
    ],
  }),
});

export const { rememberReceived } = callersLists;
