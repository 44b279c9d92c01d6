import { handlersOf } from "../../../host/operation_registry.ts";
import { createKnownItems } from "../shared/known_items.ts";
import { savedItemsOperations } from "../shared/saved_items.ts";
import type { NamesOfItems } from "./item_names.ts";
import { bookmarksFilePath, bookmarksOperations, readBookmarks } from "./serial_bookmarks_store.ts";

export function savedItemsHandlers(profile: string, namesOf: NamesOfItems) {
  const { load, save } = bookmarksOperations(profile);
  const known = createKnownItems();
  return handlersOf(savedItemsOperations, {
    async loadSerialBookmarks(context, options) {
      if (options?.readOnly) return readBookmarks(bookmarksFilePath(profile));
      const reply = await load(context);
      if (!context.mobile) known.learn(reply.data.bookmarks);
      return reply;
    },
    saveSerialBookmarks: save,
    async saveShortBookmarks(context, { bookmarks, folders }) {
      const reply = await save(context, { bookmarks: known.complete(bookmarks), folders });
      if (!reply.ok) return reply;
      const { data } = reply;
      const short = { bookmarks: known.shorten(data.bookmarks), folders: data.folders };
      known.learn(data.bookmarks);
      return { ...reply, data: short };
    },
    savedItemNames: async (_context, serials) => Object.fromEntries(await namesOf(serials)),
  });
}
