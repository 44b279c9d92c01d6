import { setBookmarkStatus } from "./held_list.ts";
import { listState } from "./list_state.ts";

/** Whoever opens a folder begins anew: what was picked elsewhere is not carried along. */
export function openBookmarkFolder(folder: string): void {
  Object.assign(listState, {
    bookmarkFilterGroup: folder,
    bookmarkSearch: "",
    bookmarkCheckedIds: new Set(),
    bookmarkSelectionAnchor: "",
    bookmarkActiveId: "",
  });
  setBookmarkStatus(`Opened ${folder}. Select items below.`, "ok");
}
