/** Brings the items of a character's save into the saved items. Their codes stay in the host, which reads the save. */

import { html, render } from "lit-html";
import { whileDisabled } from "../../../../page/controls/buttons.ts";
import { onClick } from "../../../../page/controls/clicks.ts";
import { getValue } from "../../../../page/controls/fields.ts";
import { countedItems, type Kind, setLine, setTextValue } from "../../../../page/controls/lines.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type { SaveImportRequest, SavePreviewRequest } from "../../shared/save_import.ts";
import { bookmarkGroups } from "../folder_view.ts";
import { openBookmarkFolder } from "../folders.ts";
import { changeSavedItemsInHost, savedList } from "../held_list.ts";

const els = elementGroup({
  saveImport: "section",
  saveImportCloseBtn: "button",
  saveImportChooseBtn: "button",
  saveImportStatus: "p",
  saveImportOwner: "form",
  saveImportAccount: "input",
  saveImportPreviewBtn: "button",
  saveImportDestination: "form",
  saveImportItems: "ul",
  saveImportMode: "select",
  saveImportFolder: "input",
  saveItemsExisting: "select",
  saveImportSkipDuplicates: "input",
  saveImportCommitBtn: "button",
});

const tell = (text: string, kind: Kind): void => setLine(els.saveImportStatus, text, kind);

const chosenMode = (): SaveImportRequest["mode"] =>
  els.saveImportMode.value === "existing" ? "existing" : "new";

/** The field for the folder that goes with the mode. */
function showDestination(): void {
  const { saveImportFolder, saveItemsExisting } = els;
  const chosen = saveItemsExisting.value;
  saveItemsExisting.replaceChildren(...bookmarkGroups().map((folder) => new Option(folder)));
  if (chosen) saveItemsExisting.value = chosen;
  const isNew = chosenMode() === "new";
  saveImportFolder.closest("label")?.toggleAttribute("hidden", !isNew);
  saveItemsExisting.closest("label")?.toggleAttribute("hidden", isNew);
}

/** Whoever is told that the folder is there already finds it chosen. */
function changeMode(): void {
  const named = getValue(els.saveImportFolder);
  showDestination();
  if (bookmarkGroups().includes(named)) els.saveItemsExisting.value = named;
}

function open(): void {
  els.saveImport.hidden = false;
  showDestination();
  els.saveImportChooseBtn.focus();
}

/** Where the items of the last character go, the page has chosen, and not the player. */
let isOffered = false;

async function preview(request: SavePreviewRequest): Promise<void> {
  els.saveImportDestination.hidden = true;
  tell("Reading save locally…", "");
  const reply = await zorv.previewSaveItems(request);
  if (!reply.ok && reply.canceled) return tell("No file selected.", "warning");
  els.saveImportOwner.hidden = reply.ok || !reply.needsAccount;
  if (!reply.ok) return tell(reply.message ?? "", "bad");
  const { name, level, backpack, equipped, suggestedFolder, names } = reply;
  const character = level ? `${name} · Level ${level}` : name;
  tell(`${character}: ${backpack} backpack + ${equipped} equipped items. Lost Loot excluded.`, "ok");
  render(
    names.map((name) => html`<li>${name}</li>`),
    els.saveImportItems,
  );
  setTextValue(els.saveImportFolder, suggestedFolder);
  // Whoever brings the same character again wants what is new of it. What he has chosen himself holds for the next one, too.
  const isThere = bookmarkGroups().includes(suggestedFolder);
  if (isThere || isOffered) {
    els.saveImportMode.value = isThere ? "existing" : "new";
    els.saveImportSkipDuplicates.checked = isThere;
  }
  isOffered = isThere;
  changeMode();
  els.saveImportDestination.hidden = false;
}

function chosenDestination(): Pick<SaveImportRequest, "mode" | "folder"> {
  if (chosenMode() === "new") return { mode: "new", folder: getValue(els.saveImportFolder) };
  const folder = getValue(els.saveItemsExisting);
  // The list also has those that merely hold others: the file does not know them yet.
  return { mode: savedList().folders.includes(folder) ? "existing" : "new", folder };
}

async function importItems(): Promise<void> {
  const request = { ...chosenDestination(), skipDuplicates: els.saveImportSkipDuplicates.checked };
  const reply = await changeSavedItemsInHost(() => zorv.commitSaveItems(request));
  if (!reply.ok) return tell(reply.message, "bad");
  const { imported, skipped, destination } = reply;
  openBookmarkFolder(destination);
  els.saveImportDestination.hidden = true;
  const more = skipped ? ` · ${skipped} duplicates skipped` : "";
  tell(`Imported ${countedItems(imported)} into ${destination}${more}.`, "ok");
}

/** One thing at a time: until it is done, no other one can begin. */
async function act(run: () => Promise<void>): Promise<void> {
  const { saveImportChooseBtn, saveImportPreviewBtn, saveImportCommitBtn, saveImportCloseBtn } = els;
  const buttons = [saveImportChooseBtn, saveImportPreviewBtn, saveImportCommitBtn, saveImportCloseBtn];
  await whileDisabled(buttons, run).catch((error) => tell(messageOf(error), "bad"));
}

export function wireSaveImport(): void {
  onClick("#saveImportOpenBtn", open);
  onClick("#saveImportCloseBtn", () => {
    els.saveImport.hidden = true;
  });
  onClick("#saveImportChooseBtn", () => act(() => preview({ retry: false, account: "" })));
  els.saveImportMode.addEventListener("change", changeMode);
  els.saveImportDestination.addEventListener("change", () => {
    isOffered = false;
  });
  // While it can't be pressed, a form's button keeps the Enter key from sending it, too.
  const forms: [HTMLFormElement, () => Promise<void>][] = [
    [els.saveImportOwner, () => preview({ retry: true, account: getValue(els.saveImportAccount) })],
    [els.saveImportDestination, importItems],
  ];
  for (const [form, run] of forms) form.addEventListener("submit", () => void act(run));
}
