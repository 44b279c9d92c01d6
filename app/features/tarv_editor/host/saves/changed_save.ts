/**
 * Changes the items and the character in the text of a save. It is never written anew: values and slots are exchanged one
 * by one, and all other lines stay as the game wrote them.
 */

import { isDeepStrictEqual } from "node:util";
import type { SaveChanges } from "../../shared/editor_api.ts";
import {
  endOf,
  type ItemList,
  keyOf,
  LEVEL,
  type Member,
  type Place,
  readSaveText,
  type SavedItem,
  type SaveText,
  sharedParts,
  unknownForm,
} from "./save_text.ts";

/** What stands in a place from now on. */
type Edit = [place: Place, text: string];

const LINE_OF_TEXT = /^[^\p{Cc}\p{Cs}\u2028\u2029\ufeff]+$/u;

/** The save's text with the changes, and nothing else, in it. */
export function changedSave(text: string, changes: SaveChanges): string {
  const { items = [], added = [] } = changes;
  const save = readSaveText(text);
  const edits = [...characterEdits(save, changes), ...itemEdits(save, items, added)];
  // What is added follows the list's lines, and changes the list all the same.
  const grown = added.map(({ path }) => (save.lists.get(keyOf(path)) as ItemList).member.place);
  checkShared(text, [...edits.map(([place]) => place), ...grown]);
  const changed = exchanged(text, edits);
  const codes = codesIn(save);
  for (const { was } of items) codes.splice(codes.indexOf(was), 1);
  codes.push(...[...items, ...added].flatMap(({ code }) => code ?? []));
  // The game gets nothing in which an item would be missing.
  if (!isDeepStrictEqual(codes.sort(), codesIn(readSaveText(changed)).sort())) throw unknownForm();
  return changed;
}

/** A change in what several places share would reach them all, or leave nothing there for the others. */
function checkShared(text: string, places: readonly Place[]): void {
  const isIn = (part: Place) => places.some(({ start, end }) => start < part.end && part.start < end);
  if (!sharedParts(text).some(isIn)) return;
  throw new Error("Another program wrote this save: a change would break it. Let the game save it first.");
}

const codesIn = ({ lists }: SaveText): string[] =>
  [...lists.values()].flatMap(({ items }) => items.map(({ code }) => code));

/** The text, or a part of it, with the edits. */
function exchanged(text: string, edits: readonly Edit[], start = 0, end = text.length): string {
  const parts: string[] = [];
  let done = start;
  for (const [place, now] of edits.toSorted(
    ([one], [other]) => one.start - other.start || one.end - other.end,
  )) {
    parts.push(text.slice(done, place.start), now);
    done = place.end;
  }
  return [...parts, text.slice(done, end)].join("");
}

function characterEdits(save: SaveText, { name, levels = [] }: SaveChanges): Edit[] {
  const edits = levels.map(({ type, level }): Edit => {
    const track = save.levels.findLast((track) => track.type === type);
    if (!track) throw new Error(`This save has no level of the kind ${type}.`);
    if (!LEVEL.test(String(level))) throw new TypeError(`${level} is no level.`);
    return [track.place, String(level)];
  });
  if (name === undefined) return edits;
  if (!save.name || !LINE_OF_TEXT.test(name)) throw new Error("The character can't have this name.");
  return [...edits, [save.name.place, `'${name.replaceAll("'", "''")}'`]];
}

function itemEdits(
  save: SaveText,
  changes: NonNullable<SaveChanges["items"]>,
  added: NonNullable<SaveChanges["added"]>,
): Edit[] {
  const left = new Set([...save.lists.values()].flatMap(({ items }) => items));
  const taken = new Set<SavedItem>();
  const edits: Edit[] = [];
  for (const { path, slot, was, code } of changes) {
    const same = save.lists.get(keyOf(path))?.items.filter((item) => item.code === was && left.has(item));
    // It may have changed its slot since.
    const item = same?.find((item) => item.slot.name === slot) ?? same?.at(-1);
    if (!item) throw new Error("An item that you have changed is no longer there.");
    left.delete(item);
    if (code === null) taken.add(item);
    else edits.push([item.place, code]);
  }
  if (added.some(({ path }) => !save.lists.has(keyOf(path)))) {
    throw new Error("This save has no such list of items.");
  }
  for (const [key, list] of save.lists) {
    const codes = added.filter(({ path }) => keyOf(path) === key).map(({ code }) => code);
    const gone = list.items.filter((item) => taken.has(item)).map(({ slot }) => slot);
    edits.push(...slotEdits(save.text, list, gone, codes));
  }
  return edits;
}

function slotEdits(text: string, list: ItemList, gone: readonly Member[], codes: readonly string[]): Edit[] {
  const edits = gone.map((slot): Edit => [{ start: slot.place.start, end: endOf(text, slot) }, ""]);
  if (codes.length) return [...edits, ...addedSlots(text, list, codes)];
  const start = list.member.place.end;
  const isEmpty = gone.length > 0 && !exchanged(text, edits, start, endOf(text, list.member)).trim();
  return isEmpty ? [...edits, [{ start, end: start }, " {}"]] : edits;
}

function addedSlots(text: string, { member, items }: ItemList, codes: readonly string[]): Edit[] {
  const { end: start } = member.place;
  const end = endOf(text, member);
  const [first] = items;
  const column = first?.slot.column ?? member.column + 2;
  const inner = first ? first.inner : column + 2;
  const slots = text.slice(start, end).matchAll(new RegExp(`\\n {${column}}slot_(\\d{1,9}):`, "g"));
  const last = [...slots].reduce((highest, [, number]) => Math.max(highest, Number(number)), -1);
  if (inner === undefined || (first && last < 0)) throw new Error("Nothing can be added to this list.");

  const newline = text.includes("\r\n") ? "\r\n" : "\n";
  const lines = codes.flatMap((code, place) => [
    `${" ".repeat(column)}slot_${last + 1 + place}:${newline}`,
    `${" ".repeat(inner)}serial: '${code}'${newline}`,
  ]);
  if (text[end - 1] !== "\n") lines.unshift(newline);
  const edits: Edit[] = [[{ start: end, end }, lines.join("")]];
  const empty = last < 0 && /^ *\{\}/.exec(text.slice(start, end));
  return empty ? [[{ start, end: start + empty[0].length }, ""], ...edits] : edits;
}
