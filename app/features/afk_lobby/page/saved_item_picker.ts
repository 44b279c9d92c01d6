/** Takes items for the lobby out of the player's saved ones. */

import { answerTo } from "../../../page/actions/answers.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import {
  bookmarkInFolder,
  foldersOf,
  listProblem,
  loadedSavedItems,
  loadSerialBookmarks,
  onListChanged,
  savedList,
} from "../../saved_items/page/index.ts";
import { appendLoot, listOf } from "./loot_lists.ts";

export const { afkLootDetails } = elementGroup({ afkLootDetails: "details" });
const { afkBookmarkFolder, afkBookmarks, afkBookmarkNote } = elementGroup({
  afkBookmarkFolder: "select",
  afkBookmarks: "select",
  afkBookmarkNote: "p",
});

/** They stay where the list can't be read again. */
let lastRead = savedList().bookmarks;

function itemsInFolder() {
  const { value: folder } = afkBookmarkFolder;
  return lastRead.filter(({ group }) => !folder || bookmarkInFolder(group, folder));
}

function drawItems(): void {
  const items = itemsInFolder();
  setRows(
    afkBookmarks,
    items.map(({ id, group, name }) => ({
      value: id,
      text: `${group || "Default"} · ${name || "Unnamed item"}`,
    })),
  );
  setLine(
    afkBookmarkNote,
    `${grouped(items.length)} bookmark(s) in this view. Select individual items or add the whole folder, including subfolders.`,
  );
}

function drawFolders(): void {
  if (listProblem()) return;
  lastRead = savedList().bookmarks;
  const { value: before } = afkBookmarkFolder;
  const folders = [...foldersOf(savedList()).keys()];
  const rows = folders.map((folder) => ({ value: folder, text: folder }));
  setRows(afkBookmarkFolder, [{ value: "", text: "All folders" }, ...rows]);
  afkBookmarkFolder.value = folders.includes(before) ? before : "";
  drawItems();
}

async function addSelected(button: HTMLElement): Promise<void> {
  const chosen = new Set(Array.from(afkBookmarks.selectedOptions, ({ value }) => value));
  const items = itemsInFolder().filter(({ id }) => chosen.has(id));
  answerTo(button).tell(
    await appendLoot(
      items.map(({ serial }) => serial),
      listOf(button.dataset.afkAdd),
    ),
  );
}

async function addFolder(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  if (!afkBookmarkFolder.value) return answer.tell({ text: "Choose a folder first.", kind: "warning" });
  const codes = itemsInFolder().map(({ serial }) => serial);
  answer.tell(await appendLoot(codes, listOf(button.dataset.afkAddFolder)));
}

async function refresh(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  if (await loadSerialBookmarks()) {
    answer.tell({ text: `Loaded ${grouped(savedList().bookmarks.length)} bookmark(s).`, kind: "ok" });
  } else answer.tell({ text: listProblem(), kind: "bad" });
}

export function wireSavedItemPicker(): void {
  const drawOpen = () => afkLootDetails.open && drawFolders();
  onListChanged(drawOpen);
  afkBookmarkFolder.addEventListener("change", drawItems);
  onClick("[data-afk-add]", once(addSelected));
  onClick("[data-afk-add-folder]", once(addFolder));
  onClick("#afkLoadBookmarks", refresh);
  // Nobody else needs them at the start.
  afkLootDetails.addEventListener("toggle", async () => {
    if (afkLootDetails.open) await loadedSavedItems();
    drawOpen();
  });
}
