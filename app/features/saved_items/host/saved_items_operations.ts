import { handlersOf } from "../../../host/operation_registry.ts";
import { savedItemsOperations } from "../shared/saved_items.ts";
import { callersLists } from "./callers_lists.ts";
import { bookmarksFilePath, readBookmarks } from "./serial_bookmarks_store.ts";

export function savedItemsHandlers(profile: string) {
  const path = bookmarksFilePath(profile);
  return handlersOf(savedItemsOperations, {
    loadSerialBookmarks: ({ sender }, options) =>
      options?.readOnly ? readBookmarks(path) : callersLists.load(sender.id, path),
    saveSerialBookmarks: ({ sender }, list) => callersLists.save(sender.id, path, list),
  });
}
