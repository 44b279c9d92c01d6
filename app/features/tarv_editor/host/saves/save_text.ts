/**
 * Finds the items and the character in the text of a save. The text is YAML, and a save may hold 48 MB of anything: none
 * of these patterns looks at the same characters again and again.
 */

import type { SavePath } from "../../shared/editor_api.ts";

/** A part of the text. */
export interface Place {
  start: number;
  end: number;
}

/** A member or an entry of a list, which has its place there as its name. */
export interface Member {
  name: string | number;
  /** How many blanks stand before it. */
  column: number;
  /** Where its line begins, and where its value can. */
  place: Place;
}

export interface SavedItem {
  code: string;
  place: Place;
  slot: Member;
  /** How many blanks stand before the code's own line; missing for a slot that holds a list. */
  inner: number | undefined;
}

export interface ItemList {
  path: SavePath;
  member: Member;
  items: SavedItem[];
}

interface Value {
  text: string;
  place: Place;
}

export interface SaveText {
  text: string;
  /** Missing for a profile, which has no character. */
  name: Value | undefined;
  /** Each track of experience with its level, and where that stands. */
  levels: { type: string; level: number; place: Place }[];
  /** By `keyOf` their paths. */
  lists: ReadonlyMap<string, ItemList>;
}

export const keyOf = (path: SavePath): string => JSON.stringify(path);

export const unknownForm = () => new Error("This save keeps its items in a form that is not known here.");

/** A member's name and the rest of its line; it may be the first one of an entry of a list. */
const MEMBER = /^( *)(- +)?((['"]?)([^\s'"#-][^:'"]*)\4:)(?: +(.*)|\r?)$/s;
const CODE = /^(['"]?)(@U[^\s'"]+)\1$/;
/** However it is written. Where one of these was not read as an item, the save has a form that is not known here. */
const ANY_CODE = /\bserial['"]?\s{0,99}:\s{0,99}[^\s@]{0,99}(?=@U)/g;
const SLOT = /^slot_\d+$/;
export const LEVEL = /^\d{1,9}$/;

/** These two are lists of items also while they are empty. */
const ITEM_LISTS = ["backpack", "bank"];
const CHARACTER = keyOf(["state", "char_name"]);
const EXPERIENCE = keyOf(["state", "experience"]);
const WANTED = new Set(["serial", "char_name", "type", "level", ...ITEM_LISTS]);

export function readSaveText(text: string): SaveText {
  const lists = new Map<string, ItemList>();
  const tracks = new Map<string | number, Record<string, Value>>();
  let name: Value | undefined;

  for (const { above, value } of membersOf(text)) {
    const path = above.map(({ name }) => name);
    const own = path.at(-1);
    const code = own === "serial" && CODE.exec(value.text);
    // A slot may hold its item as the one entry of a list.
    const isListed = typeof path.at(-2) === "number" && SLOT.test(String(path.at(-3)));
    const at = path.length - (isListed ? 3 : 2);
    const slot = above[at];
    const member = above[at - 1];
    if (code && slot && member) {
      const [, quote = "", serial = ""] = code;
      const listPath = path.slice(0, at);
      const list = lists.get(keyOf(listPath)) ?? { path: listPath, member, items: [] };
      const start = value.place.start + quote.length;
      list.items.push({
        code: serial,
        place: { start, end: start + serial.length },
        slot,
        inner: isListed ? undefined : above.at(-1)?.column,
      });
      lists.set(keyOf(listPath), list);
    } else if (ITEM_LISTS.includes(String(own)) && ["", "{}"].includes(value.text)) {
      lists.set(keyOf(path), { path, member: above.at(-1) as Member, items: [] });
    } else if (value.text && keyOf(path) === CHARACTER) {
      name = { ...value, text: plain(value.text) };
    } else if (path.length === 4 && keyOf(path.slice(0, 2)) === EXPERIENCE) {
      const [, , track = 0, part = ""] = path;
      tracks.set(track, { ...tracks.get(track), [part]: { ...value, text: plain(value.text) } });
    }
  }

  const found = new Set([...lists.values()].flatMap(({ items }) => items.map(({ place }) => place.start)));
  for (const { index, 0: before } of text.matchAll(ANY_CODE)) {
    if (!found.has(index + before.length)) throw unknownForm();
  }
  const levels = [...tracks.values()].flatMap(({ type, level }) =>
    type && level && LEVEL.test(level.text)
      ? { type: type.text, level: Number(level.text), place: level.place }
      : [],
  );
  return { text, name, levels, lists };
}

/** What the editor wants to know: each with the members on the way there, itself the last. */
function* membersOf(text: string): Generator<{ above: readonly Member[]; value: Value }> {
  const above: Member[] = [];
  /** Within a text of several lines, nothing is a member. */
  let deepest = Number.POSITIVE_INFINITY;
  /** Leaves all that stands as far right. */
  const leave = (column: number): void => {
    while ((above.at(-1)?.column ?? -1) >= column) above.pop();
  };

  for (let start = text.startsWith("\ufeff") ? 1 : 0, end = start; start < text.length; start = end + 1) {
    end = text.indexOf("\n", start);
    if (end < 0) end = text.length;
    const line = MEMBER.exec(text.slice(start, end));
    if (!line) continue;
    const [, indent = "", dash = "", head = "", , name = "", rest = ""] = line;
    let column = indent.length;
    if (column > deepest) continue;
    const value = /^.*[^ \t\r]/s.exec(rest)?.[0] ?? "";
    deepest = /^[|>]/.test(value) ? column : Number.POSITIVE_INFINITY;
    if (dash) {
      leave(column + 1);
      // An entry may stand as far left as the name of its list.
      const last = above.at(-1);
      const isNext = last?.column === column && typeof last.name === "number";
      if (isNext) above.pop();
      const place = { start, end: start + column + dash.length };
      above.push({ name: isNext ? Number(last.name) + 1 : 0, column, place });
      column += dash.length;
    }
    leave(column);
    above.push({ name, column, place: { start, end: start + column + head.length } });
    if (WANTED.has(name)) {
      const from = end - rest.length;
      yield { above, value: { text: value, place: { start: from, end: from + value.length } } };
    }
  }
}

/** An anchor: elsewhere in the save, an alias stands for the same. */
const ANCHOR = /^( *)((?:- +)*)([^\s#&-][^:\n]*: +)?&[\w-]/gm;

/** What is written once for several places. */
export const sharedParts = (text: string): Place[] =>
  [...text.matchAll(ANCHOR)].map(({ index: start, 0: head, 1: indent = "", 2: dashes = "", 3: name }) => {
    const column = indent.length + (name ? dashes.length : dashes.lastIndexOf("-"));
    const place = { start, end: start + head.length };
    return { start, end: endOf(text, { name: name ?? 0, column, place }) };
  });

/** A short text without its quotes. */
function plain(value: string): string {
  if (value.startsWith("'")) return value.slice(1, -1).replaceAll("''", "'");
  if (!value.startsWith('"')) return value;
  try {
    return JSON.parse(value.replaceAll("\\x", "\\u00"));
  } catch {
    return value.slice(1, -1);
  }
}

/** Where the lines that belong to it end. */
export function endOf(text: string, { name, column, place }: Member): number {
  // The entries of a list may stand as far left as its name.
  const entries = typeof name === "number" ? "" : `(?! {${column}}- )`;
  const following = new RegExp(`\\n(?! {${column + 1}})${entries} *[^ \\r\\n]`, "g");
  following.lastIndex = place.end;
  const line = following.exec(text);
  return line ? line.index + 1 : text.length;
}
