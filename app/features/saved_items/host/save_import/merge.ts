import { randomUUID } from "node:crypto";
import { ChangeRefused } from "../../../../host/profile_stores/json_store.ts";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import { ALL_ITEMS, folderPath, LONGEST_FOLDER } from "../../shared/folder_names.ts";
import { freeTitles, isPlaceholderName } from "../../shared/item_titles.ts";
import type { SaveImportOutcome, SaveImportRequest } from "../../shared/save_import.ts";
import type { SerialBookmarksFile } from "../../shared/saved_items.ts";
import type { SaveItemsPreview } from "./extract.ts";

/** Adds the items of a save to a folder of the list. */
export function merge(
  previous: SerialBookmarksFile,
  { items }: SaveItemsPreview,
  request: SaveImportRequest,
): SaveImportOutcome & { data: SerialBookmarksFile } {
  const { folder, mode, skipDuplicates } = recordOf(request);
  const existing = [...previous.folders, ...previous.bookmarks.map(({ group }) => group)];
  const destination = destinationOf(textOf(folder), mode, existing);

  const path = folderPath(destination);
  const there = previous.bookmarks.filter(({ group }) => folderPath(group) === path);
  const seen = new Set(there.map(({ serial }) => serial));
  const isTaken = ({ serial }: { serial: string }): boolean => {
    const isNew = !seen.has(serial);
    seen.add(serial);
    return isNew || skipDuplicates !== true;
  };
  const time = new Date().toISOString();
  const titleOf = freeTitles(previous.bookmarks.map(({ name }) => name));
  const added = items.filter(isTaken).map(({ serial, section, name }) => ({
    id: `bm_${randomUUID()}`,
    name: isPlaceholderName(name) ? name : titleOf(name),
    serial,
    group: destination,
    source: `Save import: ${section}`,
    created_at: time,
    updated_at: time,
  }));
  return {
    data: {
      version: 1,
      bookmarks: [...previous.bookmarks, ...added],
      folders: [...new Set([...previous.folders, destination])],
    },
    imported: added.length,
    skipped: items.length - added.length,
    destination,
  };
}

/** Two paths that differ in their blanks alone are one folder, which keeps its name. */
function destinationOf(folder: string, mode: unknown, existing: readonly string[]): string {
  const path = folderPath(folder);
  const isUsable = path.split("/").every((name) => !["", ".", ".."].includes(name.trim()));
  if (!isUsable || path.length > LONGEST_FOLDER) {
    throw new ChangeRefused("Enter a folder name of 1–180 characters.");
  }
  const found = existing.find((group) => folderPath(group) === path);
  switch (mode) {
    case "existing":
      if (!found) throw new ChangeRefused("Choose an existing folder.");
      return found;
    case "new":
      if (found || path === ALL_ITEMS) {
        throw new ChangeRefused(
          "That folder already exists. Choose Add to existing folder or a different name.",
        );
      }
      return path;
    default:
      throw new ChangeRefused("Choose a destination.");
  }
}
