/** Draws the folders, wherever one can be chosen. */

import { html, render } from "lit-html";
import { grouped } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { ALL_ITEMS, DEFAULT_FOLDER, folderPath } from "../shared/index.ts";
import { savedItems } from "./held_list.ts";
import { listState } from "./list_state.ts";
import { foldersOf } from "./saved_list.ts";

export const folderEls = elementGroup({
  bookmarkFolderNav: "nav",
  bookmarkGroupFilter: "select",
  bookmarkFolderPath: "select",
  bookmarkGroup: "select",
});
const { bookmarkDeleteFolderBtn } = elementGroup({ bookmarkDeleteFolderBtn: "button" });
const { bookmarkFolderNav, bookmarkGroupFilter, bookmarkFolderPath, bookmarkGroup } = folderEls;

let folders: ReadonlyMap<string, number> = new Map();

/** Every folder, in the order in which lists show them. */
export const bookmarkGroups = (): string[] => [...folders.keys()];

/** As the lists have it; a path may have been written with other blanks. */
export const listedFolder = (group: string): string =>
  bookmarkGroups().find((folder) => folderPath(folder) === folderPath(group)) ?? DEFAULT_FOLDER;

/** After each change of the list. */
export function drawFolders(): void {
  const { bookmarks, bookmarkFolders } = savedItems;
  folders = foldersOf({ bookmarks, folders: bookmarkFolders });
  if (!folders.has(listState.bookmarkFilterGroup)) listState.bookmarkFilterGroup = ALL_ITEMS;

  const rows = bookmarkGroups().map((folder) => ({ value: folder, text: folder }));
  setRows(bookmarkFolderPath, [{ value: "", text: "Choose an existing folder" }, ...rows]);
  const all = { folder: ALL_ITEMS, count: bookmarks.length };
  const counted = [all, ...Array.from(folders, ([folder, count]) => ({ folder, count }))];
  setRows(
    bookmarkGroupFilter,
    counted.map(({ folder, count }) => ({
      value: folder,
      text: `${folder} (${grouped(count)})`,
      isOurs: folder === ALL_ITEMS,
    })),
  );
  const others = rows.filter(({ value }) => value !== DEFAULT_FOLDER);
  setRows(bookmarkGroup, [{ value: DEFAULT_FOLDER, text: DEFAULT_FOLDER }, ...others]);
  drawOpenFolder();
}

/** After another folder has been opened. */
export function drawOpenFolder(): void {
  const { bookmarkFilterGroup: open } = listState;
  bookmarkGroupFilter.value = open;
  bookmarkDeleteFolderBtn.textContent =
    open === ALL_ITEMS ? "Delete folder and contents" : `Delete folder "${open}" and contents`;
  render(
    [
      row(ALL_ITEMS, savedItems.bookmarks.length, open),
      ...Array.from(folders, ([folder, count]) => row(folder, count, open)),
    ],
    bookmarkFolderNav,
  );
}

/** Below the folder that holds it, its own name says enough. */
function row(folder: string, count: number, open: string) {
  const names = folder.split("/");
  return html`<button
    data-saved-folder=${folder}
    title=${folder}
    aria-current=${folder === open}
    style="--depth: ${names.length - 1}"
    ?data-i18n-skip=${folder !== ALL_ITEMS}
  ><span>${names.at(-1)?.trim()}</span> <span>${grouped(count)}</span></button>`;
}
