/**
 * What can be done to the list. Each change names the items that the player has seen, so that it does the same to a
 * list that has been changed elsewhere meanwhile.
 */

import { bookmarkInFolder, type SerialBookmark } from "../shared/index.ts";
import type { ListChange, SavedList } from "./saved_list.ts";

type Items = SavedList["bookmarks"];

const changeItems =
  (change: (items: Items) => Items): ListChange =>
  (list) => ({ ...list, bookmarks: change(list.bookmarks) });

const idsOf = (items: Items): ReadonlySet<string> => new Set(items.map(({ id }) => id));

const now = () => new Date().toISOString();

export const addItems = (added: Items): ListChange => changeItems((items) => [...items, ...added]);

/** An item that has been deleted meanwhile is there again. */
export const replaceItem = (changed: SerialBookmark): ListChange =>
  changeItems((items) => {
    const at = items.findIndex(({ id }) => id === changed.id);
    return at < 0 ? [...items, changed] : items.with(at, changed);
  });

/** The new ones by the ids of their items. */
function changeTexts(field: "name" | "group", texts: ReadonlyMap<string, string>): ListChange {
  const updated_at = now();
  return changeItems((items) =>
    items.map((item) => {
      const text = texts.get(item.id);
      return text ? { ...item, [field]: text, updated_at } : item;
    }),
  );
}

/** By their ids. */
export const renameItems = (names: ReadonlyMap<string, string>): ListChange => changeTexts("name", names);

const addFolders =
  (folders: Iterable<string>): ListChange =>
  (list) => ({ ...list, folders: [...new Set([...list.folders, ...folders])] });

export const addFolder = (folder: string): ListChange => addFolders([folder]);

/** Each into the folder that it has here. */
export function moveItems(moved: Items): ListChange {
  const groups = new Map(moved.map(({ id, group }) => [id, group]));
  const move = changeTexts("group", groups);
  return (list) => addFolders(groups.values())(move(list));
}

export function deleteItems(deleted: Items): ListChange {
  const ids = idsOf(deleted);
  return changeItems((items) => items.filter(({ id }) => !ids.has(id)));
}

/** Whatever came into it since the player was asked stays. */
export const deleteFolder =
  (folder: string, contents: Items): ListChange =>
  (list) => ({
    ...deleteItems(contents)(list),
    folders: list.folders.filter((name) => !bookmarkInFolder(name, folder)),
  });

/** What was there before and not after, each at its place; all else stays as it is by now. */
export function bringBack(before: SavedList, after: SavedList): ListChange {
  const left = idsOf(after.bookmarks);
  const known = idsOf(before.bookmarks);
  const folders = before.folders.filter((folder) => !after.folders.includes(folder));
  return (list) => {
    const now = new Map(list.bookmarks.map((item) => [item.id, item]));
    return addFolders(folders)({
      ...list,
      bookmarks: [
        ...before.bookmarks.flatMap((item) => now.get(item.id) ?? (left.has(item.id) ? [] : item)),
        ...list.bookmarks.filter(({ id }) => !known.has(id)),
      ],
    });
  };
}
