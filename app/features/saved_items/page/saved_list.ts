/** The rules of the saved items: what their list says, whoever shows or changes it. */

import { linesOf } from "../../../shared/lines_of.ts";
import {
  ALL_ITEMS,
  bookmarkInFolder,
  DEFAULT_FOLDER,
  folderPath,
  type SerialBookmark,
} from "../shared/index.ts";

export interface SavedList {
  readonly bookmarks: readonly SerialBookmark[];
  /** Also those that hold no item. */
  readonly folders: readonly string[];
}

/** Is made several times of the same list, so it does nothing else and can't fail. */
export type ListChange = (list: SavedList) => SavedList;

const UNTITLED = "Untitled Serial";

type NewItem = Pick<SerialBookmark, "serial"> & Partial<SerialBookmark>;

/** For an item that the list does not have yet. */
export function newBookmark(fields: NewItem, now = new Date()): SerialBookmark {
  const time = now.toISOString();
  return {
    id: `bm_${now.getTime().toString(36)}_${Math.random().toString(36).slice(2, 8)}`,
    created_at: time,
    ...fields,
    updated_at: time,
    name: fields.name || UNTITLED,
    group: fields.group || DEFAULT_FOLDER,
  };
}

/** The folder itself, and all that hold it. */
const pathsTo = (folder: string): string[] =>
  folder.split("/").map((_, at, names) =>
    names
      .slice(0, at + 1)
      .join("/")
      .trim(),
  );

/** Every folder in its order, with the number of items in it and in its subfolders. */
export function foldersOf({ bookmarks, folders }: SavedList): ReadonlyMap<string, number> {
  const own = new Map(folders.map((folder) => [folder, 0]));
  for (const { group } of bookmarks) {
    const folder = group || DEFAULT_FOLDER;
    own.set(folder, (own.get(folder) ?? 0) + 1);
  }
  // Paths that differ in their blanks alone are one folder, which is called as it was saved first.
  const found = new Map<string, { folder: string; count: number }>();
  const placeOf = (folder: string) => {
    const key = folderPath(folder);
    const place = found.get(key) ?? { folder, count: 0 };
    found.set(key, place);
    return place;
  };
  for (const folder of own.keys()) placeOf(folder);
  for (const [group, count] of own) for (const folder of pathsTo(group)) placeOf(folder).count += count;
  const rows = [...found.values()].sort((a, b) => compareFolders(a.folder, b.folder));
  return new Map(rows.map(({ folder, count }) => [folder, count]));
}

const levelsOf = (folder: string): string[] => folder.split("/").map((name) => name.trim());

/** Right below a folder stands what it holds, and not another one whose name begins like it. */
function compareFolders(one: string, other: string): number {
  const [levels, others] = [levelsOf(one), levelsOf(other)];
  const at = levels.findIndex((name, level) => name !== others[level]);
  return at < 0 ? levels.length - others.length : (levels[at] ?? "").localeCompare(others[at] ?? "");
}

interface View {
  /** "All" for every item. */
  folder: string;
  search: string;
  /** By its code, what the game calls an item: players search for that as well. */
  nameOnCard?: (serial: string) => string | undefined;
}

export function itemsInView(
  bookmarks: SavedList["bookmarks"],
  { folder, search, nameOnCard }: View,
): readonly SerialBookmark[] {
  // Items are many, and their folders few.
  const inside = new Map<string, boolean>();
  const isInside = (group: string): boolean => {
    const known = inside.get(group) ?? bookmarkInFolder(group, folder);
    inside.set(group, known);
    return known;
  };
  const wanted = search.trim().toLowerCase();
  const isFound = ({ name, group, serial }: SerialBookmark) =>
    [name, nameOnCard?.(serial), group, serial].filter(Boolean).join(" ").toLowerCase().includes(wanted);
  return bookmarks.filter(
    (item) => (folder === ALL_ITEMS || isInside(item.group)) && (!wanted || isFound(item)),
  );
}

export interface Selection {
  checked: ReadonlySet<string>;
  /** The item in the form; empty when there is none. */
  active: string;
  /** With "Select Multiple", only what is checked counts. */
  isMultiple: boolean;
}

/** Items out of view are never meant. */
export function selectedItems(
  inView: readonly SerialBookmark[],
  { checked, active, isMultiple }: Selection,
): readonly SerialBookmark[] {
  const picked = inView.filter(({ id }) => checked.has(id));
  return picked.length || isMultiple ? picked : inView.filter(({ id }) => id === active);
}

/** The codes of items, one a line; an item may have several. */
export const serialLines = (items: readonly Pick<SerialBookmark, "serial">[]): string[] =>
  items.flatMap(({ serial }) => linesOf(serial));
