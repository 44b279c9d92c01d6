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

/** By their ids. */
export function renameItems(names: ReadonlyMap<string, string>): ListChange {
  const updated_at = now();
  return changeItems((items) =>
    items.map((item) => {
      const name = names.get(item.id);
      return name ? { ...item, name, updated_at } : item;
    }),
  );
}

export const addFolder =
  (folder: string): ListChange =>
  (list) => ({ ...list, folders: [...new Set([...list.folders, folder])] });

/** Each into the folder that it has here. */
export function moveItems(moved: Items): ListChange {
  const groups = new Map(moved.map(({ id, group }) => [id, group]));
  const updated_at = now();
  return (list) => ({
    bookmarks: list.bookmarks.map((item) => {
      const group = groups.get(item.id);
      return group ? { ...item, group, updated_at } : item;
    }),
    folders: [...new Set([...list.folders, ...groups.values()])],
  });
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
    return {
      bookmarks: [
        ...before.bookmarks.flatMap((item) => now.get(item.id) ?? (left.has(item.id) ? [] : item)),
        ...list.bookmarks.filter(({ id }) => !known.has(id)),
      ],
      folders: [...new Set([...list.folders, ...folders])],
    };
  };
}
