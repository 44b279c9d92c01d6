/** The form in which one item is changed, or many are added. What the player has typed there stays until it is saved. */

import { askPlayer } from "../../../page/actions/dialogs.ts";
import { getValue, valuesOf } from "../../../page/controls/fields.ts";
import { copyText, type Kind, setLine, setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup, fieldGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { convertedText } from "../../serial_tools/page/index.ts";
import { DEFAULT_FOLDER, type SerialBookmark, WRITTEN_TEXTS, type WrittenTexts } from "../shared/index.ts";
import { listedFolder } from "./folder_view.ts";
import { savedItems, setBookmarkStatus } from "./held_list.ts";
import { listState } from "./list_state.ts";
import { drawSelection } from "./list_view.ts";

export const formEls = elementGroup({
  bookmarkEditor: "details",
  bookmarkSerial: "textarea",
  bookmarkValidationStatus: "p",
});
const { bookmarkEditor, bookmarkSerial, bookmarkValidationStatus } = formEls;

const names = Object.keys(WRITTEN_TEXTS) as (keyof WrittenTexts)[];
const fields = fieldGroup("bookmark", names);

/** Checks of the code in the form. */
export const validations = newestAnswers();

/** Whatever changes the form says so here: a check that is under way is of another code. */
export function setBookmarkValidation(text: string, kind: Kind = ""): void {
  validations.drop();
  setLine(bookmarkValidationStatus, text, kind);
}

export const tellCodeChanged = (): void =>
  setBookmarkValidation("Serial changed. Validate / Confirm Serial before sending.");

/** An item may lack some of them. */
type ItemTexts = Pick<SerialBookmark, keyof WrittenTexts>;

export function readForm(): WrittenTexts {
  const texts = valuesOf(fields);
  return { ...texts, group: texts.group || DEFAULT_FOLDER };
}

export function isInForm(content: ItemTexts): boolean {
  const now = readForm();
  return names.every((name) => now[name] === (content[name] ?? ""));
}

export const itemInForm = (): SerialBookmark | undefined =>
  savedItems.bookmarks.find(({ id }) => id === listState.bookmarkActiveId);

/** What the list has of what is in the form. */
let saved = WRITTEN_TEXTS;

export function hasUnsavedChanges(): boolean {
  const item = itemInForm();
  // Until it is saved, the list alone has it: the player goes on to his next item.
  if (item && isInForm(item)) return false;
  const { group, serial } = readForm();
  // The choice of a folder that has gone falls back by itself.
  const isMoved = group !== listedFolder(saved.group);
  return !isInForm({ ...saved, group }) || (serial !== "" && isMoved);
}

/** The fields in which the player has typed nothing since they held this. */
function untouchedSince(before: WrittenTexts): (keyof WrittenTexts)[] {
  const now = readForm();
  return names.filter((name) => now[name] === before[name]);
}

function show(content: ItemTexts, shown = names): void {
  const texts = { ...content, group: listedFolder(content.group) };
  for (const name of shown) {
    setTextValue(fields[name], texts[name] ?? "");
    saved = { ...saved, [name]: getValue(fields[name]) };
  }
}

/**
 * `id` is empty for what the list does not have; it then counts as unsaved. What the player has typed since the form held
 * `before` stays. Whoever calls it draws the list as well: it marks the item that is in the form.
 */
export function fillForm(content: ItemTexts, id = "", before?: WrittenTexts): void {
  const shown = before && untouchedSince(before);
  saved = { ...WRITTEN_TEXTS, ...content };
  show(content, shown);
  listState.bookmarkActiveId = id;
  if (!id) saved = WRITTEN_TEXTS;
}

/** What could not be saved is there again, also for whoever has gone on to another item; not over what he types there. */
export function bringBackTyped(content: ItemTexts, item?: SerialBookmark): void {
  if (hasUnsavedChanges()) return;
  fillForm(item ?? WRITTEN_TEXTS, item?.id);
  for (const name of names) setTextValue(fields[name], content[name] ?? "");
}

/** "All" is no folder. */
export function startNewEntry(group = listState.bookmarkNextFolder): void {
  fillForm({ ...WRITTEN_TEXTS, group });
  setBookmarkValidation("New bookmark staged. Add one @U serial, save, then validate before sending.");
}

/** What has been typed stays in the fields: saved, it would be a new item. */
export function leaveItem(): void {
  if (!hasUnsavedChanges()) startNewEntry();
  listState.bookmarkActiveId = "";
  saved = WRITTEN_TEXTS;
}

/** What is done to the item elsewhere, the form shows as well, but for the fields in which the player has typed. */
export function followItem(): void {
  const item = itemInForm();
  if (item) {
    const { serial } = readForm();
    show(item, untouchedSince({ ...saved, group: listedFolder(saved.group) }));
    if (readForm().serial !== serial) tellCodeChanged();
  } else if (listState.bookmarkActiveId) {
    leaveItem();
  }
}

/** For what fills the form anew; a click on an item is none of it, and leaves the form alone instead. */
const mayReplaceForm = async () =>
  !hasUnsavedChanges() ||
  askPlayer({
    title: "Item is not saved",
    text: "What you have typed in the code editor is not saved yet, and would be lost.",
    confirm: "Discard it",
  });

/** However it is opened, it may be below what the player sees. */
export function showEditor(): void {
  if (bookmarkEditor.open) bookmarkEditor.scrollIntoView({ block: "nearest" });
}

function openEditor(): void {
  bookmarkEditor.open = true;
  showEditor();
}

function startTyping(): void {
  openEditor();
  bookmarkSerial.focus({ preventScroll: true });
}

/** "+ Add item codes". They may join others that are there already, but no item that has a name of its own. */
export async function clearBookmarkForm(): Promise<void> {
  if (listState.bookmarkActiveId || readForm().name) {
    if (!(await mayReplaceForm())) return openEditor();
    startNewEntry();
    drawSelection();
  }
  startTyping();
}

/** What comes is the player's own text: it stays until he saves it, as a new item. */
async function stage(content: ItemTexts, told: string): Promise<void> {
  if (!(await mayReplaceForm())) return;
  fillForm(content);
  drawSelection();
  setBookmarkValidation(told);
  setBookmarkStatus(told, "ok");
}

export async function duplicateBookmark(): Promise<void> {
  const item = itemInForm();
  if (!item) return setBookmarkStatus("Select a bookmark before duplicating.");
  const copy = { ...item, name: `${item.name || "Serial"} Copy` };
  await stage(copy, "Duplicated into a new unsaved entry. Review, then Save.");
}

export async function importBookmarkFromSerialTools(): Promise<void> {
  const serial = convertedText();
  if (!serial) {
    // Not with the cursor in it: what is pasted then would come into the codes of the item that is chosen.
    openEditor();
    return setBookmarkStatus(
      'Serial Tools has no output/input to import. To paste codes here, use "+ Add item codes".',
    );
  }
  // The name of an item that was merely looked at is not meant for another one.
  const name = listState.bookmarkActiveId ? "" : readForm().name;
  await stage(
    { ...readForm(), name, serial },
    "Imported text from Serial Tools. Add a name/group, then save.",
  );
  startTyping();
}

export const copyBookmarkSerial = () =>
  copyText(readForm().serial, bookmarkValidationStatus, "Bookmark serial");
