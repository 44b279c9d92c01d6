/** Number fields that show what the game has, and from which the user sends another number. */

import { setTextValue } from "../../../page/controls/lines.ts";
import { numberOf } from "../../../shared/loose_values.ts";

/** What the game has told last; as a text, what the user has sent since. */
const told = new WeakMap<HTMLInputElement, number | string>();
/** By its field, what the game has not answered yet: its status may still tell of the number before. */
const open = new WeakMap<HTMLInputElement, Promise<unknown>>();

/** What the user has typed stays there until the game has another number than before. */
export function showGameNumber(field: HTMLInputElement, value: unknown): void {
  const number = numberOf(value);
  if (number === undefined || open.has(field)) return;
  const last = told.get(field);
  // What the game has made of the last one is no news for whoever is at his next number by then.
  const isPassed = typeof last === "string" && last !== field.value;
  if (isPassed) told.set(field, number);
  if (isPassed || number === last || field === document.activeElement) return;
  told.set(field, number);
  setTextValue(field, number);
}

/** Another number in the game's next word takes its place, even if that is the one before. What is typed since stays. */
export function showSentNumber(field: HTMLInputElement, number: unknown, answer: Promise<unknown>): void {
  if (number === undefined) return;
  open.set(field, answer);
  void answer.then(() => open.get(field) === answer && open.delete(field));
  told.set(field, String(number));
  setTextValue(field, number);
}
