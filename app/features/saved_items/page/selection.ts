/** What the player picks of his items. */

import { copyText, grouped, setTexts } from "../../../page/controls/lines.ts";
import { chosenBefore, listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { elementGroup } from "../../../page/elements.ts";
import { ALL_ITEMS, type SerialBookmark } from "../shared/index.ts";
import { previewItemInForm } from "./form_card.ts";
import {
  bookmarkStatus,
  loadSerialBookmarks,
  savedItems,
  setBookmarkStatus,
  tellOfLook,
} from "./held_list.ts";
import { fillForm, hasUnsavedChanges, leaveItem, setBookmarkValidation } from "./item_form.ts";
import { listState } from "./list_state.ts";
import { bookmarkSelectedEntries, drawSelection } from "./list_view.ts";
import { serialLines } from "./saved_list.ts";

export const { bookmarkMultiSelectToggle } = elementGroup({ bookmarkMultiSelectToggle: "input" });

function showInForm(item: SerialBookmark): void {
  fillForm(item, item.id);
  setBookmarkValidation("Bookmark loaded. Validate / Confirm Serial before sending.");
  previewItemInForm();
}

/** The editor begins with an item, unless the player has been faster. */
export async function loadItems(): Promise<void> {
  await loadSerialBookmarks();
  const [first] = savedItems.bookmarks;
  if (!first || listState.bookmarkActiveId || hasUnsavedChanges()) return;
  showInForm(first);
  drawSelection();
}

export function selectBookmark(id: string, event: MouseEvent): void {
  const item = savedItems.bookmarks.find((item) => item.id === id);
  if (!item) return;
  const { selected, anchor } = listSelectionGesture(
    {
      orderedKeys: listState.bookmarkVisibleRows.map(({ id }) => id),
      key: id,
      selected: chosenBefore(listState.bookmarkCheckedIds, id),
      anchor: listState.bookmarkSelectionAnchor,
    },
    event,
    listState.bookmarkMultiSelect,
  );
  listState.bookmarkCheckedIds = selected;
  listState.bookmarkSelectionAnchor = anchor;
  // What the player has typed there stays.
  const isFormKept = hasUnsavedChanges();
  if (!isFormKept) showInForm(item);
  drawSelection();
  const told = selected.has(id) ? `Selected bookmark: ${item.name}` : "";
  const isOtherInForm = isFormKept && listState.bookmarkActiveId !== id;
  const warning = "The editor still holds your unsaved text, not this item.";
  if (isOtherInForm) setTexts(bookmarkStatus, told ? [told, warning] : [warning], "warning");
  else tellOfLook(told);
}

export function selectAllVisibleBookmarks(): void {
  const { bookmarkVisibleRows: items, bookmarkFilterGroup: folder, bookmarkCheckedIds } = listState;
  listState.bookmarkCheckedIds = new Set([...chosenBefore(bookmarkCheckedIds), ...items.map(({ id }) => id)]);
  drawSelection();
  const where = folder === ALL_ITEMS ? "" : ` in ${folder}`;
  setBookmarkStatus(`Selected ${grouped(items.length)} visible bookmark(s)${where}.`, "ok");
}

export function clearBookmarkSelection(): void {
  listState.bookmarkCheckedIds = new Set();
  listState.bookmarkSelectionAnchor = "";
  leaveItem();
  drawSelection();
  setBookmarkStatus("Cleared checked bookmark rows.", "ok");
}

export function copySelectedBookmarkSerials() {
  const lines = serialLines(bookmarkSelectedEntries());
  if (!lines.length) return setBookmarkStatus("Select one or more bookmarked serials to copy.");
  return copyText(lines.join("\n"), bookmarkStatus, `${grouped(lines.length)} bookmarked serial(s)`);
}

export function toggleMultiSelect(): void {
  listState.bookmarkMultiSelect = bookmarkMultiSelectToggle.checked;
  drawSelection();
  const message = listState.bookmarkMultiSelect
    ? "Select Multiple is on: each click adds or removes a bookmark."
    : "Select Multiple is off: a click opens one bookmark. Ctrl/Cmd+click and Shift+click still work.";
  setBookmarkStatus(message, "ok");
}
