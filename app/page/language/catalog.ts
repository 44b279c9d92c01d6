/** The languages of the page, and the texts that it knows in them. `build/language_catalog.ts` joins the texts. */

/** A text's place in a list of translations follows this order. */
export const locales = ["en", "es", "fr", "pt-BR", "de", "nl", "en-AU"] as const;

export type Locale = (typeof locales)[number];
export type Translations = Record<Exclude<Locale, "en">, string>;

/** By the English text, its white space reduced to single spaces. */
export type LanguageCatalog = Record<string, Translations>;

/** A text with gaps, "{0} delivery", stands for every text that fills them. */
interface Template {
  key: string;
  /** What stands before, between and after the gaps. */
  start: string;
  between: string[];
  end: string;
  /** In the order in which they stand. */
  gaps: Gap[];
}

interface Gap {
  number: number;
  /** "{0:text}" is filled with another text of the page or a list of such, which are translated as well. */
  isText: boolean;
}

const GAPS = /\{(\d+)(:text)?\}/g;

// Empty until the catalog has come.
export const ZorvLanguageCatalog: LanguageCatalog = {};
let templates: Template[] = [];

export function takeCatalog(texts: LanguageCatalog): void {
  Object.assign(ZorvLanguageCatalog, texts);
  templates = Object.keys(ZorvLanguageCatalog)
    .filter((key) => key.search(GAPS) >= 0)
    .map(toTemplate)
    // The one that says most fits best.
    .sort((a, b) => wordsIn(b) - wordsIn(a));
}

function toTemplate(key: string): Template {
  const gaps = Array.from(key.matchAll(GAPS), ([, number, kind]) => ({
    number: Number(number),
    isText: kind !== undefined,
  }));
  // Split at a pattern with two groups, every third part stands between the gaps.
  const [start = "", ...between] = key.split(GAPS).filter((_, index) => index % 3 === 0);
  return { key, gaps, start, end: between.pop() ?? "", between };
}

const wordsIn = ({ start, between, end }: Template): number => (start + between.join("") + end).length;

interface FilledTemplate {
  key: string;
  /** By the gap's number. */
  filled: { words: string; isText: boolean }[];
}

/** The first template that the text fills, and what it has in each gap. */
export function findTemplate(text: string): FilledTemplate | undefined {
  for (const template of templates) {
    // Most fail here, so it must cost next to nothing.
    if (!text.startsWith(template.start) || !text.endsWith(template.end)) continue;
    const found = partsIn(text, template);
    if (!found) continue;
    const filled: FilledTemplate["filled"] = [];
    for (const [index, { number, isText }] of template.gaps.entries()) {
      filled[number] = { words: found[index] ?? "", isText };
    }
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
  text.replace(GAPS, (gap, number) => parts[number] ?? gap);
