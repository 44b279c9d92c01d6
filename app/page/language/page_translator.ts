/**
 * Shows the page in the chosen language. Features write plain English into their elements; it is translated where it
 * stands, and so is whatever changes later. Each text keeps its English, from which every translation starts.
 */

import { oneLine } from "../../shared/one_line.ts";
import { findKey, ZorvLanguageCatalog } from "./catalog.ts";
import { zorvI18n } from "./language.ts";
import { holdsItemCode, partsOf, translated } from "./translate.ts";

/** What the user reads of the page is in text nodes and in these. */
const ATTRIBUTES = ["title", "placeholder", "aria-label"];

type Written = Text | Attr;

/** Data, replies, logs and what the user writes: the same in every language. */
const skip = [
  "script, style, pre, code, iframe",
  '[contenteditable="true"]',
  "[data-i18n-skip]",
  "[data-language-selector]",
  // Of a list of data, what it says itself ("All folders") has no value.
  ':is([data-player-select], [data-i18n-skip-options]) option:not([value=""], [data-i18n-ui])',
  // The editor's own page, in its frame.
  `[data-zorv-language-surface="editor"] :is(${[
    "option:not([data-i18n-ui])",
    ".part-name, .item-name, .part-code, .serial-code",
    "#mi_fileList, #fileList, #mi_itemPartsBreakdownAdvanced, #itemPartsBreakdownAdvanced",
  ]})`,
].join();

/** The English of what was translated, and what was made of it. */
const textState = new WeakMap<Written, { source: string; output: string }>();

/** Whoever has written since has written English. */
function sourceOf(text: Written): string {
  const value = text.nodeValue ?? "";
  const state = textState.get(text);
  return state?.output === value ? state.source : value;
}

/** The English text of what may be shown in another language. */
export function originalText(node: Node): string {
  if (node instanceof Text || node instanceof Attr) return sourceOf(node);
  return node instanceof Element ? Array.from(node.childNodes, originalText).join("") : "";
}

const attributesOf = (element: Element): Attr[] =>
  ATTRIBUTES.flatMap((name) => element.getAttributeNode(name) ?? []);

/** A text area holds the user's. */
const isTranslated = (text: Text): boolean =>
  text.data.trim() !== "" && !(text.parentElement instanceof HTMLTextAreaElement);

export const isData = (element: Element): boolean => element.closest(skip) !== null;

/** A button that is named by the player, say: he reads no word of the page on it. */
export const saysDataAlone = (element: Element): boolean =>
  Array.from(textsIn(element)).every((text) => text instanceof Attr);

/** Every text of the interface from here on down. */
function* textsIn(root: Node): Generator<Written> {
  const top = root instanceof Element ? root : root.parentElement;
  if (!top || top.closest(skip)) return;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) =>
    node instanceof Element && node.matches(skip) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  for (let node: Node | null = root; node; node = walker.nextNode()) {
    if (node instanceof Element) yield* attributesOf(node);
    else if (node instanceof Text && isTranslated(node)) yield node;
  }
}

function* textsChangedBy(changes: MutationRecord[]): Generator<Written> {
  for (const { type, target, addedNodes } of changes) {
    if (target instanceof Element && type === "attributes") {
      if (!target.closest(skip)) yield* attributesOf(target);
    } else {
      for (const node of type === "characterData" ? [target] : addedNodes) yield* textsIn(node);
    }
  }
}

let observer: MutationObserver | undefined;

function translate(texts: Iterable<Written>): void {
  try {
    for (const text of texts) render(text);
  } finally {
    // What was written here is no news.
    observer?.takeRecords();
  }
}

function render(text: Written): void {
  const source = sourceOf(text);
  const english = oneLine(source);
  const translation = translated(english, zorvI18n.language);
  let output = source;
  if (translation !== english) {
    // The space around a text keeps it apart from its neighbours.
    output = text instanceof Text ? source.replace(source.trim(), () => translation) : translation;
  }
  textState.set(text, { source, output });
  if (text.nodeValue !== output) text.nodeValue = output;
}

function apply(): void {
  if (!observer) {
    // As long as the page has spoken nothing but English, nobody pays for the other languages.
    if (zorvI18n.language === "en") return;
    observer = new MutationObserver((changes) => translate(textsChangedBy(changes)));
    observer.observe(document.body, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ATTRIBUTES,
    });
  }
  translate(textsIn(document.body));
}

export function wireTranslator(): void {
  window.addEventListener("zorv-language-change", apply);
  apply();
}

interface AuditedText {
  source: string;
  /** The catalog's text for it; null where it stays English. */
  key: string | null;
}

const hasWords = (text: string): boolean =>
  /[A-Za-z]{2}/.test(text) && !/^\d+[\d/.,: ]+[AP]M$/.test(text) && !holdsItemCode(text);

/** For whoever keeps the catalog: all that the page says now. */
function audit(root: Node = document.body): AuditedText[] {
  const parts = Array.from(textsIn(root), (text) => partsOf(oneLine(sourceOf(text)))).flat();
  return Array.from(new Set(parts.filter(hasWords)), (source) => ({ source, key: findKey(source) ?? null }));
}

export const ZorvTranslateUi = {
  apply,
  text: (text: string): string => translated(oneLine(text), zorvI18n.language),
  originalText,
  catalog: ZorvLanguageCatalog,
  audit,
};
