/** Hands one of the player's own folders in, and opens the library's own site. */

import { getValue } from "../../../page/controls/fields.ts";
import { countedItems, setLine, textElement } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { messageOf } from "../../../shared/errors.ts";
import { bookmarkGroups, bookmarkInFolder, savedList } from "../../saved_items/page/index.ts";
import { communityFolderContract } from "../shared/index.ts";
import { askLibrary } from "./ask_library.ts";
import { isSharing, listSubmissions, reveal } from "./folder_list.ts";
import { answer, doOnce } from "./panel_steps.ts";

export const shareEls = elementGroup({
  communitySubmitFolder: "select",
  communitySubmitCount: "p",
  communitySubmitTitle: "input",
  communitySubmitCreator: "input",
  communitySubmitDescription: "textarea",
  communitySubmitConsent: "input",
  communitySubmitBtn: "button",
  communitySubmitStatus: "p",
});
const els = shareEls;
const { communitySubmitFolder, communitySubmitTitle, communitySubmitConsent, communitySubmitStatus } = els;

/** After each change of the player's folders. */
export function drawOwnFolders(): void {
  const rows = bookmarkGroups().map((folder) => ({ value: folder, text: folder }));
  setRows(communitySubmitFolder, [{ value: "", text: "Choose a folder" }, ...rows]);
  countItems();
}

function countItems() {
  const { communitySubmitCount: line } = els;
  const { value: folder } = communitySubmitFolder;
  if (!folder) return setLine(line, "Choose a folder to see its item count.");
  const items = savedList().bookmarks.filter(({ group }) => bookmarkInFolder(group, folder));
  setLine(line, `To share: ${countedItems(items.length)}, including duplicates and subfolders.`);
}

/** The title that came with the last choice of a folder; the player may have put his own there. */
let offeredTitle = "";
/** They went out with the last folder: of the next one, they would tell everybody something wrong. */
let sharedNotes = "";

export function chooseOwnFolder(): void {
  countItems();
  const { communitySubmitDescription: notes } = els;
  if (getValue(notes) === sharedNotes) notes.value = "";
  const title = getValue(communitySubmitTitle);
  if (title && title !== offeredTitle) return;
  offeredTitle = communitySubmitFolder.value.split("/").at(-1)?.trim() ?? "";
  communitySubmitTitle.value = offeredTitle;
}

/** Beside it, the player sees what has become of the folders that he has shared before. */
export function openShareForm(): Promise<void> {
  reveal("share");
  communitySubmitFolder.focus();
  return listSubmissions();
}

/** After each change of the form. */
export function allowSubmission(): void {
  els.communitySubmitBtn.disabled = false;
}

export const submitFolder = () =>
  doOnce(`submit ${communitySubmitFolder.value}`, communitySubmitStatus, async () => {
    if (!communitySubmitConsent.checked) {
      throw new Error("Confirm that you want to share the selected folder.");
    }
    // What is refused below says no more than its name.
    communitySubmitFolder.form?.querySelector<HTMLElement>(":invalid")?.focus();
    const { bookmarks, folders } = savedList();
    const { value: chosen } = communitySubmitFolder;
    const folder = communityFolderContract.exportFolder(bookmarks, folders, chosen, {
      title: getValue(communitySubmitTitle),
      creator: getValue(els.communitySubmitCreator),
      description: getValue(els.communitySubmitDescription),
    });
    answer(communitySubmitStatus, `Submitting ${folder.items.length} entries for approval…`);
    /** Before this one has arrived, the player may be at his next folder. */
    const isAtNext = () => communitySubmitFolder.value !== chosen;
    // It was given for this one alone.
    communitySubmitConsent.checked = false;
    await askLibrary("submit", { folder }).catch((error) => {
      communitySubmitConsent.checked ||= !isAtNext();
      throw error;
    });
    offeredTitle = folder.title;
    sharedNotes = folder.description;
    // Another click would only ask for the consent, in place of the good news.
    els.communitySubmitBtn.disabled = !isAtNext();
    answer(
      communitySubmitStatus,
      "Submitted for approval. It will remain private until approved. Check My submissions for status.",
      "ok",
    );
    // That would be taken for the one that has arrived.
    if (isAtNext()) communitySubmitStatus.prepend(textElement("span", folder.title, true), ": ");
    // By now the player may look at something else.
    if (isSharing()) await listSubmissions();
  });

/** The library's own site, in a window of its own. */
async function openPortal(): Promise<void> {
  const { ok, message } = await zorv.openDeveloperPortal();
  if (!ok) throw new Error(message);
}

export function openDeveloperPortal(): Promise<void> {
  setLine(communitySubmitStatus, "");
  return doOnce("portal", communitySubmitStatus, openPortal);
}

/** The header has no line for an answer. */
export const openPortalFromHeader = (): Promise<void> =>
  openPortal().catch((error) => alert(ZorvTranslateUi.text(messageOf(error))));
