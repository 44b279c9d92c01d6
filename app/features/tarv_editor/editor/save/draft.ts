/** A save as the player has changed it so far. Its file gets the differences alone. */

import type { Character, OpenedSave, SaveChanges, SavePath } from "../../shared/editor_api.ts";

export interface ItemRow {
  /** Tells it from all other rows of the save. */
  id: string;
  code: string;
  /** What the save has there; a new item is not in it yet. */
  stored?: { slot: string | number; code: string };
}

interface ItemList {
  path: SavePath;
  rows: readonly ItemRow[];
}

export interface Draft {
  character: Character;
  lists: readonly ItemList[];
}

export const draftOf = ({ character, lists }: OpenedSave): Draft => ({
  character,
  lists: lists.map(({ path, slots }) => ({
    path,
    rows: slots.map((stored) => ({ id: [...path, stored.slot].join("/"), code: stored.code, stored })),
  })),
});

const TITLES: ReadonlyMap<unknown, string> = new Map([
  ["backpack", "Backpack"],
  ["bank", "Bank"],
  ["equipped", "Equipped"],
  ["lostloot", "Lost loot"],
]);

/** What players call the list. */
export const titleOf = ({ path }: Pick<ItemList, "path">): string =>
  TITLES.get(path.findLast((name) => TITLES.has(name))) ?? String(path.at(-1));

/** What is worn has its fixed places, and lost loot is on its way out. */
export const takesMore = (list: ItemList): boolean => ["Backpack", "Bank"].includes(titleOf(list));

/** Gives rows another code, or none to take them away. */
export const changeRows = (draft: Draft, codeOf: (row: ItemRow, path: SavePath) => string | null): Draft => ({
  ...draft,
  lists: draft.lists.map(({ path, rows }) => ({
    path,
    rows: rows.flatMap((row) => {
      const code = codeOf(row, path);
      return code === null ? [] : { ...row, code };
    }),
  })),
});

let lastNew = 0;

export const newRow = (code: string): ItemRow => ({ id: `new/${++lastNew}`, code });

export const addRows = (draft: Draft, to: SavePath, added: readonly ItemRow[]): Draft => ({
  ...draft,
  lists: draft.lists.map((list) =>
    samePath(list.path, to) ? { ...list, rows: [...list.rows, ...added] } : list,
  ),
});

const samePath = (one: SavePath, other: SavePath): boolean => one.join("/") === other.join("/");

export const rowsOf = ({ lists }: Draft): ItemRow[] => lists.flatMap(({ rows }) => rows);

export function changesOf(before: Draft, after: Draft): SaveChanges {
  const { name, levels } = after.character;
  const codes = new Map(rowsOf(after).map(({ id, code }) => [id, code]));
  const known = new Set(rowsOf(before).map(({ id }) => id));
  return {
    ...(name !== before.character.name && { name }),
    levels: levels.filter(({ level }, at) => level !== before.character.levels[at]?.level),
    items: before.lists.flatMap(({ path, rows }) =>
      rows
        .map(({ id, code, stored }) => ({
          path,
          slot: stored?.slot ?? "",
          was: code,
          code: codes.get(id) ?? null,
        }))
        .filter(({ was, code }) => code !== was),
    ),
    added: after.lists.flatMap(({ path, rows }) =>
      rows.filter(({ id }) => !known.has(id)).map(({ code }) => ({ path, code })),
    ),
  };
}

export const countOf = (changes: SaveChanges): number => Object.values(changes).flat().length;

/** The same changes to a newer state of the save, as far as what they change is still there. */
export function withChanges(draft: Draft, { name, levels = [], items = [], added = [] }: SaveChanges): Draft {
  const { character } = draft;
  const levelOf = new Map(levels.map(({ type, level }) => [type, level]));
  const open = [...items];
  const changed = changeRows(
    {
      ...draft,
      character: {
        name: name ?? character.name,
        levels: character.levels.map(({ type, level }) => ({ type, level: levelOf.get(type) ?? level })),
      },
    },
    ({ code }, path) => {
      const at = open.findIndex((change) => change.was === code && samePath(change.path, path));
      const [change] = at < 0 ? [] : open.splice(at, 1);
      return change ? change.code : code;
    },
  );
  return added.reduce((longer, { path, code }) => addRows(longer, path, [newRow(code)]), changed);
}
