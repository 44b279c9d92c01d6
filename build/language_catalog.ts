import { readFile } from "node:fs/promises";
import { type LanguageCatalog, locales, type Translations } from "../app/page/language/catalog.ts";
import { oneLine } from "../app/shared/one_line.ts";
import type { BuiltFile } from "./built_file.ts";
import { pageFiles } from "./join_page.ts";

type Texts = Omit<Translations, "en-AU">;

export interface CatalogSources {
  /** By the file: each feature has its own, and the page's core one for itself and for what several features say. */
  additions: Record<string, Record<string, Texts>>;
  /** English, then the translations in the order of `locales`. They win over the additions. */
  overrides: string[][];
  /** As the game itself says it, in every way that the page writes it. They win over all others. */
  context: { keys: string[]; translations: Texts }[];
  australian: Record<string, string>;
  /** The same in every language, each with the reason. */
  preserved: Record<string, string>;
}

/** These pages have a document of their own, and the same catalog. */
const OTHER_PAGES = [
  "app/features/tarv_editor/editor/texts.json",
  "app/features/linux_setup/wizard/texts.json",
];

const TRANSLATED = locales.filter((locale) => locale !== "en" && locale !== "en-AU");

const readJson = async (path: string) => JSON.parse(await readFile(path, "utf8"));

/** The rest is kept in a file each. */
const readSource = <Name extends keyof CatalogSources>(name: Name): Promise<CatalogSources[Name]> =>
  readJson(`app/page/language/catalog/ui_language_${name}.json`);

async function readAdditions(): Promise<CatalogSources["additions"]> {
  const files = [...(await pageFiles("texts.json")), ...OTHER_PAGES];
  return Object.fromEntries(await Promise.all(files.map(async (file) => [file, await readJson(file)])));
}

/** A file of its own: in the page it would slow down every start, also in English. */
export async function buildLanguageCatalog(): Promise<BuiltFile> {
  const [additions, overrides, context, australian, preserved] = await Promise.all([
    readAdditions(),
    readSource("overrides"),
    readSource("context"),
    readSource("australian"),
    readSource("preserved"),
  ]);
  const catalog = joinLanguageCatalog({ additions, overrides, context, australian, preserved });
  return { path: "dist/page/language_catalog.json", contents: JSON.stringify(catalog) };
}

export function joinLanguageCatalog(sources: CatalogSources): LanguageCatalog {
  const { additions, overrides, context, australian, preserved } = sources;
  const translations: [key: string, texts: Partial<Texts>][] = [
    ...Object.values(additions).flatMap((texts) => Object.entries(texts)),
    ...overrides.map(([key = "", ...row]): [string, Partial<Texts>] => [
      key,
      Object.fromEntries(TRANSLATED.map((locale, index) => [locale, row[index]])),
    ]),
    ...context.flatMap(({ keys, translations }) => keys.map((key): [string, Texts] => [key, translations])),
  ];
  const known = new Map(translations);
  for (const key of Object.keys(preserved)) known.delete(key);

  const additionKeys = Object.values(additions).flatMap((texts) => Object.keys(texts));
  const faults = [
    ...repeated(additionKeys).map((key) => `${key}: in two files`),
    ...translations.flatMap(([key, texts]) => faultsOf(key, texts)),
    ...repeated(context.flatMap(({ keys }) => keys)).map((key) => `${key}: in two groups`),
    ...Object.entries(australian).flatMap(([key, slang]) =>
      known.has(key) ? misfits(key, { "en-AU": slang }) : [`${key}: Australian, but has no translations`],
    ),
  ];
  if (faults.length > 0) throw new Error(`The language catalog has faults:\n${faults.join("\n")}`);

  const texts = [...known].map(([key, entry]) => [
    key,
    { ...entry, fr: inFrenchType(entry.fr ?? ""), "en-AU": australian[key] ?? key },
  ]);
  return Object.fromEntries(texts);
}

/** However it was typed: these signs stay with their words, and no line begins with one. */
const inFrenchType = (text: string): string =>
  text.replaceAll(/ (?=[:;?!%»])|(?<=«) /g, "\u00a0").replaceAll("'", "’");

function repeated(keys: readonly string[]): string[] {
  const seen = new Set<string>();
  return keys.filter((key) => seen.has(key) || !seen.add(key));
}

/** The page looks texts up by their words, one space between them. */
const faultsOf = (key: string, texts: Partial<Texts>): string[] => [
  ...(key && key === oneLine(key) ? [] : [`${JSON.stringify(key)}: white space to spare`]),
  ...misfits(key, Object.fromEntries(TRANSLATED.map((locale) => [locale, texts[locale]]))),
];

const gapsIn = (text: string): string => (text.match(/\{[^}]*\}/g) ?? []).sort().join();

/** What fills a gap, the English text says alone. */
const gapsOf = (key: string): string => gapsIn(key.replaceAll(":text}", "}"));

const misfits = (key: string, texts: Record<string, string | undefined>): string[] =>
  Object.entries(texts).flatMap(([locale, text]) => {
    if (!text) return [`${key}: no text in ${locale}`];
    return gapsIn(text) === gapsOf(key) ? [] : [`${key}: other gaps in ${locale}`];
  });
