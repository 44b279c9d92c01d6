import type { PageFeature } from "../../../page/page_feature.ts";
import { savedItems as list, loadSerialBookmarks } from "./held_list.ts";
import { foldersOf } from "./saved_list.ts";

export { bookmarkInFolder } from "../shared/index.ts";
export { addDeliverySource, type DeliverySource, selectionChanged } from "./delivery_source.ts";
export { changeSavedItems, changeSavedItemsInHost, loadSerialBookmarks } from "./held_list.ts";
export { openBookmarkFolder } from "./open_folder.ts";
export { newBookmark } from "./saved_list.ts";

/** Every folder, in the order in which lists show them. */
export const bookmarkGroups = (): string[] => [
  ...foldersOf({ bookmarks: list.bookmarks, folders: list.bookmarkFolders }).keys(),
];

export const savedItems: PageFeature = {
  name: "saved items",
  wire() {},
  load: loadSerialBookmarks,
};
