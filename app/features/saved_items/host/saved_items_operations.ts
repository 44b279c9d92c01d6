import type { HandlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { savedItemsOperations } from "../shared/saved_items.ts";
import { rememberReceived, saveCallersList } from "./callers_lists.ts";
import { bookmarksFilePath, readBookmarks } from "./serial_bookmarks_store.ts";

export function savedItemsHandlers(profileFolder: string): HandlersOf<typeof savedItemsOperations> {
  const path = bookmarksFilePath(profileFolder);
  return {
    async loadSerialBookmarks({ sender }, options) {
      const reply = await readBookmarks(path);
      // After a failure too: the caller then shows an empty list, and its next save must not delete what it lacks.
      if (!options?.readOnly) rememberReceived(sender.id, reply.data);
      return reply;
    },
    async saveSerialBookmarks({ sender }, list) {
      try {
        return await saveCallersList(sender.id, path, list);
      } catch (error) {
        return { ok: false, message: messageOf(error) };
      }
    },
  };
}
