/** Saves what is in the form, under titles that are found for it where the player gives none. */

import { askPlayer } from "../../../page/actions/dialogs.ts";
import { whileDisabled } from "../../../page/controls/buttons.ts";
import { chosenBefore } from "../../../page/controls/list_selection.ts";
import { elementGroup } from "../../../page/elements.ts";
import { LONGEST_SENT, serialValidationMessage } from "../../../shared/item_serial.ts";
import { freeTitles, isPlaceholderName, type SerialBookmark, WRITTEN_TEXTS } from "../shared/index.ts";
import { listedFolder } from "./folder_view.ts";
import { bringIntoView } from "./folders.ts";
import { changeSavedItems, savedItems, setBookmarkStatus } from "./held_list.ts";
import {
  bringBackTyped,
  fillForm,
  isInForm,
  itemInForm,
  readForm,
  setBookmarkValidation,
} from "./item_form.ts";
import { addItems, renameItems, replaceItem } from "./list_changes.ts";
import { listState } from "./list_state.ts";
import { drawSelection, showItem } from "./list_view.ts";
import { newBookmark } from "./saved_list.ts";
import { showDelivery } from "./send_items.ts";

const { bookmarkSaveBtn } = elementGroup({ bookmarkSaveBtn: "button" });

/** One at a time: titles are found for the list as it is. */
async function alone(run: () => Promise<unknown>): Promise<void> {
  if (!bookmarkSaveBtn.disabled) await whileDisabled([bookmarkSaveBtn], run);
}

/** `skip` is an item that gets a new title itself. */
export async function bookmarkGeneratedTitles(serials: readonly string[], skip = ""): Promise<string[]> {
  const names = await zorv.savedItemNames(serials);
  const others = savedItems.bookmarks.filter(({ id }) => id !== skip);
  const titleOf = freeTitles(others.map(({ name }) => name));
  return serials.map((serial) => titleOf(names[serial]));
}

/** A click on an item has put it into the form: codes that are pasted over its own may be meant as new ones. */
const mayReplaceCode = ({ name }: SerialBookmark) =>
  askPlayer({
    title: "Replace item code",
    text: `"${name}" gets the code that is in the editor. Its old code is not kept.`,
    confirm: "Replace code",
  });

/** Also beside the button, where the player looks. */
function refuse(problem: string): void {
  setBookmarkValidation(problem, "bad");
  setBookmarkStatus(problem, "bad");
}

export const saveBookmark = () =>
  alone(async () => {
    const content = readForm();
    const { group, serial } = content;
    const pasted = serial.split(/\s+/).filter(Boolean);
    if (!pasted.length) return refuse("Paste one or more @U item codes.");
    const wrong = pasted.findIndex((code) => serialValidationMessage(code));
    if (wrong >= 0) {
      const problem = `Cannot save: code ${wrong + 1} is not a single @U code.`;
      return refuse(`${problem} Nothing was added.`);
    }

    // One code is that of the item in the form; several are always new ones.
    const shown = itemInForm();
    const isNew = pasted.length > 1;
    const item = isNew ? undefined : shown;
    // Whoever has pasted them below its own code has that item already, and its name is not theirs.
    const hasItsName = isNew && content.name === shown?.name;
    const isBelow = hasItsName && pasted[0] === shown.serial && group === listedFolder(shown.group);
    const codes = isBelow ? pasted.slice(1) : pasted;
    const name = hasItsName ? "" : content.name;
    const isBulk = codes.length > 1;
    if (item && item.serial !== serial && !(await mayReplaceCode(item))) return;
    const {
      bookmarkCheckedIds: picked,
      bookmarkSelectionAnchor: clicked,
      bookmarkActiveId: edited,
    } = listState;
    // Names take a moment, in which the line would still tell of the last mistake.
    setBookmarkStatus("", "ok");
    const names = name
      ? codes.map((_, at) => (isBulk ? `${name} ${at + 1}` : name))
      : await bookmarkGeneratedTitles(codes, item?.id);
    const now = item && savedItems.bookmarks.find(({ id }) => id === item.id);
    if (item && !now) return setBookmarkStatus("Not saved: the item has been deleted meanwhile.");
    // Whoever has moved it since wants it there.
    const moved = now && now.group !== item?.group && { group: now.group };
    // What is known of another code is wrong for this one.
    const kept = now?.serial === serial ? now : now && { id: now.id, created_at: now.created_at };
    const items = codes.map((serial, at) =>
      newBookmark({ ...kept, ...content, ...moved, serial, name: names[at] ?? "" }),
    );
    const [first] = items;
    if (!first) return;

    const added = isBulk ? `Added ${items.length} bookmarks to ${group}.` : "Bookmark added.";
    const isSaved = await changeSavedItems(
      item ? replaceItem(first) : addItems(items),
      item ? "Bookmark updated." : added,
      (reason) => `Save failed: ${reason} Your pasted codes are still in the box.`,
    );
    if (!isSaved) {
      bringBackTyped(content, item);
      return drawSelection();
    }
    // Who has picked others meanwhile wants to send those.
    const isNews = !item && listState.bookmarkCheckedIds === picked;
    // Those that were sent would go out a second time in the place of the new one.
    const isNext = isNews && (isBulk || chosenBefore(picked) !== picked);
    if (isNext) listState.bookmarkCheckedIds = new Set(items.map(({ id }) => id));
    // By now the player may have pasted other codes, or have clicked the item that he goes on with.
    if (listState.bookmarkActiveId === edited && readForm().serial === serial) {
      const { bookmarkSelectionAnchor: now } = listState;
      const next = now !== clicked && savedItems.bookmarks.find(({ id }) => id === now);
      const isTyping = !isInForm(content);
      if (next && !isTyping) fillForm(next, next.id);
      // The next codes may be for the same folder.
      else if (isBulk) fillForm({ ...WRITTEN_TEXTS, group }, "", content);
      else fillForm(first, first.id, content);
      if (isNext && !isTyping) showDelivery();
    }
    drawSelection();
    if (isNext) bringIntoView(first);
    else if (isNews) showItem(first.id);
    setBookmarkValidation("Bookmarks saved. Validate / Confirm Serial before sending.");
    tellLongCodes(codes);
  });

function tellLongCodes(codes: readonly string[]): void {
  const long = codes.filter(({ length }) => length > LONGEST_SENT).length;
  if (!long) return;
  const limit = `${long} code(s) exceed the 8,192-character delivery limit and cannot be sent.`;
  setBookmarkStatus(`Saved ${codes.length} bookmark(s) without truncation. ${limit}`);
}

export const fillMissingBookmarkNames = () =>
  alone(async () => {
    const items = savedItems.bookmarks.filter(({ name }) => isPlaceholderName(name));
    if (!items.length) return setBookmarkStatus("No generated placeholder names to replace.", "ok");
    const titles = await bookmarkGeneratedTitles(items.map(({ serial }) => serial));
    const found = items.map(({ id }, at) => [id, titles[at] ?? ""] as const);
    const names = new Map(found.filter(([, title]) => !isPlaceholderName(title)));
    const rest = items.length - names.size;
    await changeSavedItems(renameItems(names), `Named ${names.size} items; ${rest} still unresolved.`);
  });
