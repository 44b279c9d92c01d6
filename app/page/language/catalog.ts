/** The languages of the page, and the texts that it knows in them. `build/language_catalog.ts` joins the texts. */

/** A text's place in a list of translations follows this order. */
export const locales = ["en", "es", "fr", "pt-BR", "de", "nl", "en-AU"] as const;

export type Locale = (typeof locales)[number];
export type Translations = Record<Exclude<Locale, "en">, string>;

export interface LanguageCatalog {
  /** By the English text, its white space reduced to single spaces. */
  texts: Record<string, Translations>;
  /** The English texts that are translated as the game itself does. */
  reviewed: string[];
}

/** A text with gaps, "{0} delivery", stands for every text that fills them. */
interface Template {
  key: string;
  /** What stands before, between and after the gaps. */
  start: string;
  between: string[];
  end: string;
  /** The gaps' numbers, in the order in which they stand. */
  gaps: number[];
}

const GAP = /\{(\d+)\}/;

// Empty until the catalog has come.
export const ZorvLanguageCatalog: LanguageCatalog["texts"] = {};
export const ZorvReviewedLanguageKeys: string[] = [];
let templates: Template[] = [];

export function takeCatalog({ texts, reviewed }: LanguageCatalog): void {
  Object.assign(ZorvLanguageCatalog, texts);
  ZorvReviewedLanguageKeys.push(...reviewed);
  templates = Object.keys(ZorvLanguageCatalog)
    .filter((key) => GAP.test(key))
    .map(toTemplate)
    // The one that says most fits best.
    .sort((a, b) => wordsIn(b) - wordsIn(a));
}

function toTemplate(key: string): Template {
  // Split at a pattern with a group, every second part is the group.
  const parts = key.split(GAP);
  const gaps = parts.filter((_, index) => index % 2 === 1).map(Number);
  const [start = "", ...between] = parts.filter((_, index) => index % 2 === 0);
  return { key, gaps, start, end: between.pop() ?? "", between };
}

const wordsIn = ({ start, between, end }: Template): number => (start + between.join("") + end).length;

/** The first template that the text fills, and what it has in each gap. */
export function findTemplate(text: string): { key: string; filled: string[] } | undefined {
  for (const template of templates) {
    // Most fail here, so it must cost next to nothing.
    if (!text.startsWith(template.start) || !text.endsWith(template.end)) continue;
    const found = partsIn(text, template);
    if (!found) continue;
    const filled: string[] = [];
    for (const [index, gap] of template.gaps.entries()) filled[gap] = found[index] ?? "";
    return { key: template.key, filled };
  }
  return undefined;
}

/** Each piece is taken where it comes first: a regular expression would try every other place as well. */
function partsIn(text: string, { start, between, end }: Template): string[] | undefined {
  const found: string[] = [];
  let from = start.length;
  for (const piece of between) {
    const at = text.indexOf(piece, from);
    if (at < 0) return undefined;
    found.push(text.slice(from, at));
    from = at + piece.length;
  }
  const to = text.length - end.length;
  return from <= to ? [...found, text.slice(from, to)] : undefined;
}

/** The English text in the catalog that stands for this one. */
export const findKey = (text: string): string | undefined =>
  Object.hasOwn(ZorvLanguageCatalog, text) ? text : findTemplate(text)?.key;

/** Fills numbered gaps. */
export const fill = (text: string, parts: readonly string[]): string =>
  text.replace(/\{(\d+)\}/g, (gap, number) => parts[number] ?? gap);
