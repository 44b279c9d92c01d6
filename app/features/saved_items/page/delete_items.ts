import { askPlayer } from "../../../page/actions/dialogs.ts";
import { ALL_ITEMS, bookmarkInFolder, type SerialBookmark } from "../shared/index.ts";
import { changeSavedItems, savedItems, savedList, setBookmarkStatus } from "./held_list.ts";
import { bringBack, deleteFolder, deleteItems } from "./list_changes.ts";
import { listState } from "./list_state.ts";
import { bookmarkSelectedEntries, listOfNames } from "./list_view.ts";
import type { ListChange } from "./saved_list.ts";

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
  const undo = () => changeSavedItems(bringBack(before, change(before)), `Brought back ${description}.`);
  await changeSavedItems(change, `Deleted ${description}.`, failure, undo);
}
