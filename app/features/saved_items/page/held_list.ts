/** The user's saved items, as the page holds them. Whatever changes them goes through here. */

import { answerButton } from "../../../page/actions/answers.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { heldFile } from "../../../page/kept/held_file.ts";
import { tellWithWarnings } from "../../../page/kept/tell_saved.ts";
import { stateSlice } from "../../../page/state.ts";
import { createListeners } from "../../../shared/listeners.ts";
import type { StoreWriteReply } from "../../../shared/profile_stores.ts";
import type { SerialBookmark, SerialBookmarksFile } from "../shared/index.ts";
import { createKnownItems } from "../shared/known_items.ts";
import type { ListChange, SavedList } from "./saved_list.ts";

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

/** Empty while there is a list, or it is on its way. */
export const listProblem = (): string => savedItems.bookmarkLoadProblem;

let isLoaded = false;

const listeners = createListeners<"list">();

/** After each change, also before it is saved. */
export const onListChanged = (draw: () => void) => listeners.on("list", draw);

const known = createKnownItems();

const file = heldFile<SavedList>({
  async load() {
    const reply = await zorv.loadSerialBookmarks();
    known.learn(reply.data.bookmarks);
    return reply;
  },
  async save({ bookmarks, folders }) {
    const reply = await zorv.saveShortBookmarks({ bookmarks: known.shorten(bookmarks), folders });
    if (!reply.ok) return reply;
    const data = { bookmarks: known.complete(reply.data.bookmarks), folders: reply.data.folders };
    known.learn(data.bookmarks);
    return { ...reply, data };
  },
  show(list, problem) {
    isLoaded = list !== undefined;
    savedItems.bookmarks = list?.bookmarks ?? [];
    // Without a list they stay, and with them whatever folder the player has opened or chosen.
    if (list) savedItems.bookmarkFolders = list.folders;
    savedItems.bookmarkLoadProblem = problem && `Serial bookmarks could not be loaded. (${problem})`;
    listeners.tell("list");
  },
});

export const setBookmarkStatus = (text: string, kind: Kind = "warning"): void =>
  setLine(bookmarkStatus, text, kind);

/** For what the player merely looks at: an "Undo" that the line offers stays, as he may be looking for what he has lost. */
export function tellOfLook(text: string): void {
  if (!bookmarkStatus.querySelector("button")) setBookmarkStatus(text, "ok");
}

function tellDone(text: string, warnings: readonly string[], undo?: () => unknown): void {
  tellWithWarnings(bookmarkStatus, [text], warnings);
  if (undo) offerUndo(undo);
}

/** Again as well, when it can't be saved: nothing else has what was deleted. */
function offerUndo(undo: () => unknown): void {
  const press = async () => {
    if ((await undo()) === false) offerUndo(undo);
  };
  bookmarkStatus.append(" ", answerButton("Undo", press));
}

export async function loadSerialBookmarks(): Promise<boolean> {
  const reply = await file.load();
  if (reply.ok) tellDone(`Loaded ${savedItems.bookmarks.length} bookmark(s).`, reply.warnings);
  else setBookmarkStatus(savedItems.bookmarkLoadProblem, "bad");
  return reply.ok;
}

/**
 * For what a phone has saved since. A file that was damaged or lost says nothing of what the player has: the page's copy
 * is the last one then, and the next save brings it back. What the status line tells stays, with its "Undo".
 */
export async function followFile(): Promise<void> {
  const { ok, data, warnings } = await zorv.loadSerialBookmarks({ readOnly: true });
  const isLost = !data.bookmarks.length && !data.folders.length;
  if (!ok || isLost || warnings.length) return;
  // That there is no list is no longer true.
  await (savedItems.bookmarkLoadProblem ? loadSerialBookmarks() : file.load());
}

/** For whoever changes it without having opened it. */
export async function loadedSavedItems(): Promise<SavedList> {
  if (!isLoaded) await loadSerialBookmarks();
  return savedList();
}

/** The list is in the file now. */
const tellOthers = () => window.dispatchEvent(new Event("zorv-bookmarks-changed"));

/**
 * Shows the change at once, and takes it back if it can't be saved. The status line then says why; `failure` may put
 * the reason into a sentence of its own. Once it is saved, the line offers `undo`.
 */
export async function changeSavedItems(
  change: ListChange,
  success: string,
  failure: (reason: string) => string = (reason) => reason,
  undo?: () => unknown,
): Promise<boolean> {
  // Whoever wants this one back must not find the "Undo" of the last one.
  setBookmarkStatus("", "ok");
  const reply = await file.change(change);
  if (reply.ok) {
    tellOthers();
    tellDone(success, reply.warnings, undo);
  } else {
    const reason = savedItems.bookmarkLoadProblem || reply.message || "Serial bookmarks could not be saved.";
    setBookmarkStatus(failure(reason), "bad");
  }
  return reply.ok;
}

/** For changes that the host makes by itself, as an import does: the page takes over the list of the reply. */
export async function changeSavedItemsInHost<Reply extends StoreWriteReply<SerialBookmarksFile>>(
  request: () => Promise<Reply>,
): Promise<Reply> {
  const reply = await file.changeInHost(request);
  if (reply.ok) tellOthers();
  return reply;
}
