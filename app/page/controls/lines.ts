/** Where a feature says what happened: status lines, result panes, and fields that code fills. */

import { messageOf } from "../../shared/errors.ts";
import { originalText } from "../language/page_translator.ts";

export type Kind = "" | "ok" | "warning" | "bad";

const KINDS: readonly Kind[] = ["ok", "warning", "bad"];

/** Empty for what has no JSON form. */
export const pretty = (value: unknown): string => JSON.stringify(value, null, 2) ?? "";

const asText = (value: unknown): string => (typeof value === "string" ? value : pretty(value));

/** Shows a reply: a text as it is, anything else as indented JSON. */
export function setOutput(pane: HTMLElement | null, value: unknown): void {
  if (pane) pane.textContent = asText(value);
}

export function setLine(line: HTMLElement | null, text: string, kind: Kind = ""): void {
  if (!line) return;
  // The same text again would be read aloud again.
  if (originalText(line) !== text) line.textContent = text;
  setKind(line, kind);
}

/** A class that stays is not taken away for a moment: the browser would lay the line out anew. */
export function setKind(line: HTMLElement, kind: Kind): void {
  for (const each of KINDS) line.classList.toggle(each, each === kind);
}

export function textElement(tag: "b" | "span", text: string, isData = false): HTMLElement {
  const element = document.createElement(tag);
  element.textContent = text;
  element.toggleAttribute("data-i18n-skip", isData);
  return element;
}

export const spaced = (parts: readonly Element[]): (Element | string)[] =>
  parts.flatMap((part, at) => (at ? [" ", part] : [part]));

/** Several texts after each other; as one, they could not be translated. */
export function setTexts(line: HTMLElement, texts: readonly string[], kind: Kind): void {
  setLine(line, texts.join(" "), kind);
  if (texts.length > 1) line.replaceChildren(...spaced(texts.map((text) => textElement("span", text))));
}

/**
 * Fills a field. Whoever follows it listens for this event as well: "input" and "change" are the user's alone. Where it
 * holds this text already, a space after that stays: the user is about to type the next word.
 */
export function setTextValue(
  field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | null,
  value: unknown,
): void {
  if (!field) return;
  const text = asText(value);
  if (!text || field.value.trimEnd() !== text) field.value = text;
  field.dispatchEvent(new Event("zorv-value-changed"));
}

export async function copyText(value: unknown, line: HTMLElement | null, label: string): Promise<void> {
  const text = String(value || "");
  if (!text.trim()) return setLine(line, `${label} is empty.`, "warning");
  await copyAndTell(text, line, `${label} copied.`, `${label} could not be copied.`);
}

export async function copyAndTell(
  text: string,
  line: HTMLElement | null,
  success: string | Promise<string>,
  failure: string,
): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    setLine(line, await success, "ok");
  } catch (error) {
    setLine(line, failure, "bad");
    console.warn(`[ZORV] ${failure} ${messageOf(error)}`);
  }
}

/** "1,234", as the user's system writes it. A formatter of our own would take the start as long as all the rest here. */
export const grouped = (number: number): string => number.toLocaleString();

export const countedItems = (count: number): string => (count === 1 ? "1 item" : `${grouped(count)} items`);
