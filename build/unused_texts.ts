/** Which translations nobody needs any longer: a text that the page no longer says leaves its own behind. */

import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import type { LanguageCatalog } from "../app/page/language/catalog.ts";
import { oneLine } from "../app/shared/one_line.ts";

/** Each process of a test run leaves a list there of those that its stories have needed. */
export const USED_TEXTS = join("dist", "used_texts");

const readJson = async (path: string) => JSON.parse(await readFile(path, "utf8"));

const isSource = (path: string): boolean => /\.(?:ts|html|py)$/.test(path) && !path.endsWith(".test.ts");

const ENTITIES: Readonly<Record<string, string>> = { "&amp;": "&", "&lt;": "<", "&gt;": ">", "&quot;": '"' };

/** Stands for whatever the code puts into a text. */
const GAP = "\0";

/** As the page shows it, whatever the markup or the code had to write. */
const asShown = (source: string): string =>
  oneLine(
    source
      .replace(/\\n/g, " ")
      .replace(/\\(.)/g, "$1")
      .replace(/&\w+;/g, (entity) => ENTITIES[entity] ?? entity),
  );

/** From the inside out, as there may be a text within a gap of another one. */
function withGaps(source: string): string {
  const text = source.replace(/\$\{[^{}]*\}/g, GAP);
  return text === source ? text : withGaps(text);
}

/** Less would fit anything. */
const FEWEST_LETTERS = 4;

/** Texts with gaps, as the code joins them. */
function joinedIn(source: string): RegExp[] {
  const texts = withGaps(source).match(/`[^`]*`/g) ?? [];
  return (
    texts
      // The parts of a status line have a translation each.
      .flatMap((text) => text.slice(1, -1).split(/(?:^| )\| /))
      .map((text) => text.trim())
      .filter((text) => text.includes(GAP) && text.replace(/[^A-Za-z]/g, "").length >= FEWEST_LETTERS)
      .map((text) => new RegExp(`^${text.split(GAP).map(escaped).join(".*")}$`))
  );
}

const escaped = (text: string): string => text.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&");

/** Neither has a story seen them, nor does the code say them, whole or joined. In doubt, it does. */
export async function unusedTexts(): Promise<string[]> {
  const lists: string[][] = await Promise.all(
    (await readdir(USED_TEXTS)).map((list) => readJson(join(USED_TEXTS, list))),
  );
  const used = new Set(lists.flat());
  const catalog: LanguageCatalog = await readJson("dist/page/language_catalog.json");
  const paths = (await readdir("app", { recursive: true })).filter(isSource);
  const sources = await Promise.all(
    paths.map(async (path) => asShown(await readFile(join("app", path), "utf8"))),
  );
  const all = sources.join("\n");
  const joined = sources.flatMap(joinedIn);
  const isSaid = (sentence: string): boolean =>
    joined.some((text) => text.test(sentence)) ||
    // What joins it to others may bring the last sign.
    sentence
      .replace(/[.:]$/, "")
      .split(/\{\d+(?::text)?\}/)
      .every((words) => all.includes(words.trim()));
  const isWritten = (text: string): boolean => isSaid(text) || text.split(/^\| |(?<=[.:?!]) /).every(isSaid);
  return Object.keys(catalog).filter((text) => !used.has(text) && !isWritten(text));
}
