import { readFile, writeFile } from "node:fs/promises";
import { type LanguageCatalog, locales, type Translations } from "../app/page/language/catalog.ts";
import { oneLine } from "../app/shared/one_line.ts";

type Texts = Omit<Translations, "en-AU">;

/** What is kept in `app/page/language/catalog`, a file each. */
export interface CatalogSources {
  additions: Record<string, Texts>;
  /** English, then the translations in the order of `locales`. They win over the additions. */
  overrides: string[][];
  /** As the game itself says it, in every way that the page writes it. They win over all others. */
  context: { keys: string[]; translations: Texts }[];
  australian: Record<string, string>;
  /** The same in every language, each with the reason. */
  preserved: Record<string, string>;
}

const TRANSLATED = locales.filter((locale) => locale !== "en" && locale !== "en-AU");

async function readSource<Name extends keyof CatalogSources>(name: Name): Promise<CatalogSources[Name]> {
  return JSON.parse(await readFile(`app/page/language/catalog/ui_language_${name}.json`, "utf8"));
}

/** A file of its own: in the page it would slow down every start, also in English. */
export async function writeLanguageCatalog(): Promise<void> {
  const [additions, overrides, context, australian, preserved] = await Promise.all([
    readSource("additions"),
    readSource("overrides"),
    readSource("context"),
    readSource("australian"),
    readSource("preserved"),
  ]);
  const catalog = joinLanguageCatalog({ additions, overrides, context, australian, preserved });
  await writeFile("dist/page/language_catalog.json", JSON.stringify(catalog));
}

export function joinLanguageCatalog(sources: CatalogSources): LanguageCatalog {
  const { additions, overrides, context, australian, preserved } = sources;
  const reviewed = context.flatMap(({ keys }) => keys);
  const translations: [key: string, texts: Partial<Texts>][] = [
    ...Object.entries(additions),
    ...overrides.map(([key = "", ...row]): [string, Partial<Texts>] => [
      key,
      Object.fromEntries(TRANSLATED.map((locale, index) => [locale, row[index]])),
    ]),
    ...context.flatMap(({ keys, translations }) => keys.map((key): [string, Texts] => [key, translations])),
  ];
  const known = new Map(translations);
  for (const key of Object.keys(preserved)) known.delete(key);

  const faults = [
    ...translations.flatMap(([key, texts]) => faultsOf(key, texts)),
    ...reviewed.filter((key, index) => reviewed.indexOf(key) < index).map((key) => `${key}: in two groups`),
    ...Object.entries(australian).flatMap(([key, slang]) =>
      known.has(key) ? misfits(key, { "en-AU": slang }) : [`${key}: Australian, but has no translations`],
    ),
  ];
  if (faults.length > 0) throw new Error(`The language catalog has faults:\n${faults.join("\n")}`);

  const texts = [...known].map(([key, entry]) => [key, { ...entry, "en-AU": australian[key] ?? key }]);
  return { texts: Object.fromEntries(texts), reviewed: reviewed.sort() };
}

/** The page looks texts up by their words, one space between them. */
const faultsOf = (key: string, texts: Partial<Texts>): string[] => [
  ...(key && key === oneLine(key) ? [] : [`${JSON.stringify(key)}: white space to spare`]),
  ...misfits(key, Object.fromEntries(TRANSLATED.map((locale) => [locale, texts[locale]]))),
];

const gapsIn = (text: string): string => (text.match(/\{\w+\}/g) ?? []).sort().join();

const misfits = (key: string, texts: Record<string, string | undefined>): string[] =>
  Object.entries(texts).flatMap(([locale, text]) => {
    if (!text) return [`${key}: no text in ${locale}`];
    return gapsIn(text) === gapsIn(key) ? [] : [`${key}: other gaps in ${locale}`];
  });
