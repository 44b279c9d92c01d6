export { rememberReceived } from "./callers_lists.ts";
export { savedItemsHandlers } from "./saved_items_operations.ts";
export {
  bookmarksFilePath,
  queueBookmarkWrite,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";
