/**
 * The page and the phone each hold the whole list, and save it whole. A row that is missing from what they save was
 * deleted there if they had it; if they did not, somebody else added it meanwhile, and it stays.
 *
 * A row that somebody else deleted meanwhile is stored again: the caller may have changed it, and where the file was
 * lost, the caller's list is the last copy.
 */

import type { HostCallContext } from "../../../host/operation_registry.ts";
import { recordsOf } from "../../../shared/loose_values.ts";
import type { SerialBookmarksFile } from "../shared/saved_items.ts";
import {
  bookmarkFolders,
  bookmarkRows,
  queueBookmarkWrite,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";

type CallerId = HostCallContext["sender"]["id"];

interface KnownList {
  ids: Set<unknown>;
  folders: Set<unknown>;
}

const knownLists = new Map<CallerId, KnownList>();

const listOf = (payload: unknown): KnownList => ({
  ids: new Set(recordsOf(bookmarkRows(payload) as { id?: unknown }[]).map(({ id }) => id)),
  folders: new Set(bookmarkFolders(payload)),
});

/** For every reply whose list the caller takes over as its own. */
export function rememberReceived(caller: CallerId, data: SerialBookmarksFile): void {
  knownLists.set(caller, listOf(data));
}

export async function saveCallersList(caller: CallerId, path: string, payload: unknown) {
  // Asked before the save waits for its turn: the reply to an earlier one came too late for this list.
  const known = knownLists.get(caller);
  const written = await queueBookmarkWrite(() =>
    known ? writeWithNews(path, payload, known) : writeBookmarks(path, payload),
  );
  rememberReceived(caller, written.data);
  return written;
}

/** Writes the caller's list and, at its end, where new items go, what the caller has not seen yet. */
async function writeWithNews(path: string, payload: unknown, known: KnownList) {
  const { ok, data, message } = await readBookmarks(path);
  if (!ok) throw new Error(message);
  const sent = listOf(payload);
  const newRows = data.bookmarks.filter(({ id }) => !known.ids.has(id) && !sent.ids.has(id));
  const newFolders = data.folders.filter((folder) => !known.folders.has(folder));
  const written = await writeBookmarks(path, {
    bookmarks: [...bookmarkRows(payload), ...newRows],
    folders: [...(bookmarkFolders(payload) ?? data.folders), ...newFolders],
  });
  // The caller's next save may be waiting already. It knows these rows, and may have deleted one.
  for (const id of sent.ids) known.ids.add(id);
  for (const folder of sent.folders) known.folders.add(folder);
  return written;
}
