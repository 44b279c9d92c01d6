/** Number fields that show what the game has, and from which the user sends another number. */

import { setTextValue } from "../../../page/controls/lines.ts";
import { numberOf } from "../../../shared/loose_values.ts";

const told = new WeakMap<HTMLInputElement, number>();
/** By its field, what the game has not answered yet: its status may still tell of the number before. */
const open = new WeakMap<HTMLInputElement, Promise<unknown>>();

/** What the user has typed stays there until the game has another number than before. */
export function showGameNumber(field: HTMLInputElement, value: unknown): void {
  const number = numberOf(value);
  if (number === undefined || number === told.get(field)) return;
  if (open.has(field) || field === document.activeElement) return;
  told.set(field, number);
  setTextValue(field, number);
}

/**
 * `taken` is what the game has made of it by its answer, if it says so: no news for whoever is at his next number by
 * then. Another one in the game's next word takes its place, even if that is the one before.
 */
export function showSentNumber(field: HTMLInputElement, number: unknown, taken: Promise<unknown>): void {
  if (number === undefined) return;
  open.set(field, taken);
  void taken.then((value) => {
    if (open.get(field) !== taken) return;
    open.delete(field);
    const made = numberOf(value) ?? Number(number);
    told.set(field, made);
    // Whoever has pressed Enter is still in the field.
    if (field.value === String(number)) setTextValue(field, made);
  });
  told.set(field, Number(number));
  setTextValue(field, number);
}
