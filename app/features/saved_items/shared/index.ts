export {
  ALL_ITEMS,
  bookmarkInFolder,
  DEFAULT_FOLDER,
  folderPath,
  folderProblem,
  freeFolderName,
  LONGEST_FOLDER,
  pathWithin,
} from "./folder_names.ts";
export { freeTitles, isPlaceholderName } from "./item_titles.ts";
export {
  type SerialBookmark,
  type SerialBookmarksFile,
  WRITTEN_TEXTS,
  type WrittenTexts,
} from "./saved_items.ts";
