export { savedItemsHandlers } from "./saved_items_operations.ts";
export {
  bookmarksFilePath,
  bookmarksOperations,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";
