export { createSaveReader } from "./save_import/read_save.ts";
export { saveImportHandlers } from "./save_import/save_import.ts";
export { savedItemsHandlers } from "./saved_items_operations.ts";
export {
  bookmarksFilePath,
  bookmarksOperations,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";
