/**
 * The user's saved items, as the page holds them. Whatever changes them goes through here: one change after the other
 * is saved, each made of the list as the one before has left it. So all of them hold, and one that fails takes nothing
 * else with it.
 */

import { elementGroup } from "../../../page/elements.ts";
import { type Kind, setLine, setTexts } from "../../../page/lines.ts";
import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { StoreWriteReply } from "../../../shared/profile_stores.ts";
import type { SerialBookmark, SerialBookmarksFile } from "../shared/index.ts";
import type { ListChange, SavedList } from "./saved_list.ts";

type HostReply = StoreWriteReply<SerialBookmarksFile>;

export const { bookmarkStatus } = elementGroup({ bookmarkStatus: "p" });

export const savedItems = stateSlice({
  bookmarks: [] as readonly SerialBookmark[],
  bookmarkFolders: [] as readonly string[],
  /** Why there is no list; empty while there is one, or it is on its way. */
  bookmarkLoadProblem: "",
});

export const savedList = (): SavedList => ({
  bookmarks: savedItems.bookmarks,
  folders: savedItems.bookmarkFolders,
});

/** As the file has them; nothing until it could be read. */
let stored: SavedList | undefined;

/** Those that are not in the file yet, in their order. */
let onTheWay: readonly ListChange[] = [];

const listeners = createListeners<"list">();

/** After each change, also before it is saved. */
export const onListChanged = (draw: () => void) => listeners.on("list", draw);

function show(): void {
  const list = stored && onTheWay.reduce((list, change) => change(list), stored);
  savedItems.bookmarks = list?.bookmarks ?? [];
  savedItems.bookmarkFolders = list?.folders ?? [];
  listeners.tell("list");
}

const inTurn = createJobQueue(1);

export const setBookmarkStatus = (text: string, kind: Kind = "warning"): void =>
  setLine(bookmarkStatus, text, kind);

const tellWithWarnings = (text: string, warnings: readonly string[]): void =>
  setTexts(bookmarkStatus, [text, ...warnings], warnings.length ? "warning" : "ok");

async function load(): Promise<boolean> {
  const reply = await zorv
    .loadSerialBookmarks()
    .catch((error) => ({ ok: false, message: messageOf(error), data: undefined, warnings: [] }));
  const { ok, message, data, warnings } = reply;
  stored = ok ? data : undefined;
  savedItems.bookmarkLoadProblem = ok ? "" : `Serial bookmarks could not be loaded. (${message})`;
  show();
  if (ok) tellWithWarnings(`Loaded ${savedItems.bookmarks.length} bookmark(s).`, warnings);
  else setBookmarkStatus(savedItems.bookmarkLoadProblem, "bad");
  return ok;
}

export const loadSerialBookmarks = (): Promise<boolean> => inTurn(load);

/** Takes over the file as a write has left it. */
function takeOver(data: SerialBookmarksFile): void {
  stored = data;
  savedItems.bookmarkLoadProblem = "";
  show();
  window.dispatchEvent(new Event("zorv-bookmarks-changed"));
}

/** What is not known would be written over. */
async function save(change: ListChange): Promise<HostReply> {
  if (!stored) await load();
  if (!stored) return { ok: false, message: savedItems.bookmarkLoadProblem };
  const { bookmarks, folders } = change(stored);
  return zorv.saveSerialBookmarks({ version: 1, bookmarks, folders });
}

/**
 * The file may have changed all the same, also by what others have added to it. The host takes us to know of that, and
 * would delete whatever our next save leaves out.
 */
async function afterLostReply(error: unknown): Promise<{ ok: false; message: string }> {
  await load();
  return { ok: false, message: `The application has not answered. (${messageOf(error)})` };
}

/**
 * Shows the change at once, and takes it back if it can't be saved. The status line then says why; `failure` may put
 * the reason into a sentence of its own.
 */
export async function changeSavedItems(
  change: ListChange,
  success: string,
  failure: (reason: string) => string = (reason) => reason,
): Promise<boolean> {
  onTheWay = [...onTheWay, change];
  show();
  return inTurn(async () => {
    const reply = await save(change)
      .finally(() => {
        onTheWay = onTheWay.slice(1);
      })
      .catch(afterLostReply);
    if (reply.ok) {
      takeOver(reply.data);
      tellWithWarnings(success, reply.warnings);
    } else {
      show();
      setBookmarkStatus(failure(reply.message || "Serial bookmarks could not be saved."), "bad");
    }
    return reply.ok;
  });
}

/** For changes that the host makes by itself, as an import does: the page takes over the list of the reply. */
export const changeSavedItemsInHost = <Reply extends HostReply>(
  request: () => Promise<Reply>,
): Promise<Reply> =>
  inTurn(async () => {
    const reply = await request().catch(async (error) => {
      await afterLostReply(error);
      throw error;
    });
    if (reply.ok) takeOver(reply.data);
    return reply;
  });
