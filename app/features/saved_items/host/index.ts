import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { type ItemSources, itemNames } from "./item_names.ts";
import { createSaveReader } from "./save_import/read_save.ts";
import { saveImportHandlers } from "./save_import/save_import.ts";
import { savedItemsHandlers } from "./saved_items_operations.ts";
import { BOOKMARKS_FILENAME } from "./serial_bookmarks_store.ts";

export {
  bookmarksFilePath,
  bookmarksOperations,
  readBookmarks,
  writeBookmarks,
} from "./serial_bookmarks_store.ts";

export function savedItems({ profile, built, userLanguage }: HostCore, sources: ItemSources): HostFeature {
  const namesOf = itemNames(sources);
  const readSave = createSaveReader(built("read_save.js"));
  return {
    userFiles: [{ key: "serialBookmarks", label: "Serial Bookmarks", fileName: BOOKMARKS_FILENAME }],
    handlers: [
      savedItemsHandlers(profile, namesOf),
      saveImportHandlers(profile, readSave, namesOf, {
        choosePath: userLanguage.choosePath,
        documentsFolder,
      }),
    ],
  };
}
