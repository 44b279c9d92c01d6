import { handlersOf } from "../../../host/operation_registry.ts";
import { savedItemsOperations } from "../shared/saved_items.ts";
import { bookmarksFilePath, bookmarksOperations, readBookmarks } from "./serial_bookmarks_store.ts";

export function savedItemsHandlers(profile: string) {
  const { load, save } = bookmarksOperations(profile);
  return handlersOf(savedItemsOperations, {
    loadSerialBookmarks: (context, options) =>
      options?.readOnly ? readBookmarks(bookmarksFilePath(profile)) : load(context),
    saveSerialBookmarks: save,
  });
}
