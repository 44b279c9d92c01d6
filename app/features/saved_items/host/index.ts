import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { createSaveReader } from "./save_import/read_save.ts";
import { saveImportHandlers } from "./save_import/save_import.ts";
import { savedItemsHandlers } from "./saved_items_operations.ts";

export {
  bookmarksFilePath,
  bookmarksOperations,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";

export const savedItems = ({ profile, built }: HostCore): HostFeature => ({
  handlers: [
    savedItemsHandlers(profile),
    saveImportHandlers(profile, createSaveReader(built("read_save.js"))),
  ],
});
