/** The player's folders: opened, made, filled and deleted, as are the items in them. */

import { askPlayer } from "../../../page/actions/dialogs.ts";
import { chosenIn } from "../../../page/controls/list_selection.ts";
import { elementGroup } from "../../../page/elements.ts";
import {
  ALL_ITEMS,
  bookmarkInFolder,
  folderPath,
  folderProblem,
  type SerialBookmark,
} from "../shared/index.ts";
import { drawOpenFolder, folderEls, listedFolder } from "./folder_view.ts";
import { changeSavedItems, savedItems, savedList, setBookmarkStatus, tellOfLook } from "./held_list.ts";
import { hasUnsavedChanges, startNewEntry } from "./item_form.ts";
import { addFolder, bringBack, deleteFolder, deleteItems, moveItems } from "./list_changes.ts";
import { listState } from "./list_state.ts";
import { bookmarkSearch, bookmarkSelectedEntries, listOfNames, showFromTop, showItem } from "./list_view.ts";
import type { ListChange } from "./saved_list.ts";

const { bookmarkNewFolderPath } = elementGroup({ bookmarkNewFolderPath: "input" });
const { bookmarkFolderPath } = folderEls;

function putInView(folder: string, search = ""): void {
  listState.bookmarkFilterGroup = folder;
  listState.bookmarkNextFolder = folder;
  drawOpenFolder();
  showFromTop(search);
}

/**
 * For a change that could not be saved: back to what is in view now, unless the player has gone on from where it has led
 * him. Of what he has picked, only what he sees there is meant.
 */
function wayBack(): (from: string) => void {
  const { bookmarkFilterGroup: folder } = listState;
  const { value: search } = bookmarkSearch;
  return (from) => {
    if (listState.bookmarkFilterGroup === from) putInView(folder, search);
  };
}

/** What has just been added is seen, whatever was open or searched for. */
export function bringIntoView({ id, group }: SerialBookmark): void {
  // By now the player may be looking for something else.
  if (document.activeElement?.matches("#bookmarkSearch")) return;
  const isInView = () => listState.bookmarkVisibleRows.some((item) => item.id === id);
  if (!isInView()) showFromTop("");
  if (!isInView()) putInView(listedFolder(group));
  showItem(id);
}

/** Whoever opens a folder begins anew: what was picked elsewhere is not carried along. */
export function openBookmarkFolder(folder: string): void {
  listState.bookmarkCheckedIds = new Set();
  listState.bookmarkSelectionAnchor = "";
  if (!hasUnsavedChanges()) startNewEntry(folder);
  putInView(folder);
  tellOfLook(`Opened ${folder}. Select items below.`);
}

/** New items go into the new folder. Whoever has picked some still sees them, and has it as their destination. */
export async function createBookmarkFolder(): Promise<void> {
  const typed = bookmarkNewFolderPath.value;
  const path = folderPath(typed);
  const problem = folderProblem(path);
  if (problem) return setBookmarkStatus(problem);
  bookmarkNewFolderPath.value = "";
  const goBack = wayBack();
  const isSaved = changeSavedItems(addFolder(path), `Created folder: ${path}.`);
  // At once: until it is saved, the player may have typed the next one, or be in another folder.
  const folder = listedFolder(path);
  chooseDestination(folder);
  listState.bookmarkNextFolder = folder;
  if (!bookmarkSelectedEntries().length) putInView(folder);
  if (await isSaved) return;
  bookmarkNewFolderPath.value ||= typed;
  // The new folder has gone.
  goBack(ALL_ITEMS);
}

export async function moveToBookmarkFolder(): Promise<void> {
  const folder = bookmarkFolderPath.value;
  if (!folder) return setBookmarkStatus("Choose an existing destination folder.");
  const items = bookmarkSelectedEntries();
  if (!items.length) return setBookmarkStatus("Select bookmarks to move first.");
  const move = moveItems(items.map((item) => ({ ...item, group: folder })));
  const success = `Moved ${items.length} bookmark(s) to ${folder}.`;
  const goBack = wayBack();
  // They may have come from many folders.
  const undo = async () => {
    const told = `Brought back ${items.length} selected bookmark(s).`;
    const isBack = await changeSavedItems(moveItems(items), told);
    if (isBack) goBack(folder);
    return isBack;
  };
  const isSaved = changeSavedItems(move, success, undefined, undo);
  // At once: until it is saved, the player may have gone on to the next ones.
  chooseDestination(folder);
  putInView(folder);
  if (!(await isSaved)) goBack(folder);
}

function chooseDestination(folder: string): void {
  if (!listState.bookmarkActiveId) folderEls.bookmarkGroup.value = folder;
  bookmarkFolderPath.value = folder;
}

export function deleteSelectedBookmarks() {
  const items = bookmarkSelectedEntries();
  if (!items.length) return setBookmarkStatus("Select bookmarks to delete.");
  return askAndDelete(`${items.length} selected bookmark(s)`, items, deleteItems(items));
}

/** The one in view: what the player sees there is what goes. */
export function deleteBookmarkFolder() {
  const { bookmarkFilterGroup: folder } = listState;
  if (folder === ALL_ITEMS) return setBookmarkStatus("Choose a folder to delete first.");
  const items = savedItems.bookmarks.filter(({ group }) => bookmarkInFolder(group, folder));
  const description = `folder "${folder}", its subfolders, and ${items.length} bookmark(s)`;
  return askAndDelete(description, items, deleteFolder(folder, items));
}

async function askAndDelete(description: string, items: readonly SerialBookmark[], change: ListChange) {
  const text = `Delete ${description}? This does not remove items from the game or from saved AFK loot lists.`;
  const question = { title: "Delete bookmarks", text, more: listOfNames(items), confirm: "Delete" };
  if (!(await askPlayer(question))) return;
  const failure = (reason: string) => `Deletion was not saved: ${reason}`;
  const before = savedList();
  const goBack = wayBack();
  const undo = () => changeSavedItems(bringBack(before, change(before)), `Brought back ${description}.`);
  const isDeleted = await changeSavedItems(change, `Deleted ${description}.`, failure, undo);
  if (isDeleted) forgetChecks(items);
  // With its folder, what was in view had gone.
  else goBack(ALL_ITEMS);
}

/** Otherwise, whoever brings them back would have them picked again, beside others by then. */
function forgetChecks(deleted: readonly SerialBookmark[]): void {
  const gone = new Set(deleted.map(({ id }) => id));
  listState.bookmarkCheckedIds = chosenIn(listState.bookmarkCheckedIds, (id) => !gone.has(id));
}
