import { handlersOf } from "../../../host/operation_registry.ts";
import { savedItemsOperations } from "../shared/saved_items.ts";
import type { NamesOfItems } from "./item_names.ts";
import { bookmarksFilePath, bookmarksOperations, readBookmarks } from "./serial_bookmarks_store.ts";

export function savedItemsHandlers(profile: string, namesOf: NamesOfItems) {
  const { load, save } = bookmarksOperations(profile);
  return handlersOf(savedItemsOperations, {
    loadSerialBookmarks: (context, options) =>
      options?.readOnly ? readBookmarks(bookmarksFilePath(profile)) : load(context),
    saveSerialBookmarks: save,
    savedItemNames: async (_context, serials) => Object.fromEntries(await namesOf(serials)),
  });
}
