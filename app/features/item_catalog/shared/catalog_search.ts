/** Finds codes by what players call them. */

import { textOf } from "../../../shared/loose_values.ts";
import { classmodSearchAliases } from "../../item_resolver/shared/index.ts";
import { rowManufacturer, rowType } from "./catalog_filters.ts";
import type { CodeCatalogEntry } from "./code_catalog.ts";
import { rowDlcLabel } from "./content_packs.ts";
import { oncePerEntry } from "./once_per_entry.ts";
import { compact } from "./words.ts";

/** Characters go by their names, by their classes and by what players write for them. */
const SEARCH_QUERY_ALIASES = Object.entries({
  amon: ["paladin"],
  paladin: ["amon"],
  harlowe: ["gravitar"],
  gravitar: ["harlowe"],
  vex: ["siren"],
  siren: ["vex"],
  raffa: ["rafa", "exo soldier"],
  raffe: ["rafa", "exo soldier"],
  rafa: ["exo soldier"],
  cash: ["c4sh"],
  c4sh: ["cash"],
  "robo dealer": ["c4sh", "cash"],
  loveless: ["hacker", "corpo hacker"],
  hacker: ["loveless"],
});

/** What else players call the types that lists and cards name shortly. */
const PLAYERS_TYPE_NAMES = new Map([
  ["sniper", "sniper rifle"],
  ["smg", "submachine gun"],
  ["heavy weapon", "rocket launcher"],
  ["repkit", "repair kit medkit"],
]);

/** What is said of the item, in lower case. */
const rowSearchBlob = (entry: CodeCatalogEntry): string =>
  [
    entry.name,
    entry.category,
    entry.type,
    entry.creator,
    entry.rarity,
    // Players say "grenade" where lists and cards say "ordnance".
    rowType(entry),
    PLAYERS_TYPE_NAMES.get(rowType(entry)),
    rowManufacturer(entry),
    rowDlcLabel(entry),
    classmodSearchAliases(entry),
    entry.listing,
    entry.source,
    entry.classification,
    entry.notes,
    textOf(entry.item_level),
    entry.brevane_validator,
    ...entry.tags,
  ]
    .filter(Boolean)
    .join(" ")
    .toLowerCase();

const searchBlob = oncePerEntry(rowSearchBlob);
/** In which "jakobspistol" is found as well. */
const compactSearchBlob = oncePerEntry((entry) => compact(rowSearchBlob(entry)));

/** For idle moments: otherwise the first search does it for all entries at once, and the player waits. */
export const prepareSearch = (entry: CodeCatalogEntry): unknown => compactSearchBlob(entry);

/** Every word has to be found, in any order. */
export function matchesSearchQuery(query: string): (entry: CodeCatalogEntry) => boolean {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean).map(matchesWord);
  return (entry) => words.every((matches) => matches(entry));
}

/** Shorter pieces stand in codes and addresses by chance: there is an "order" in every "borderlands". */
const SHORTEST = { ofCode: 4, ofAddress: 8 };

function matchesWord(word: string): (entry: CodeCatalogEntry) => boolean {
  const isIn = (text: string) => text.toLowerCase().includes(word);
  if (/^(@u|https?:)/.test(word)) return ({ serial, url }) => isIn(serial) || isIn(url);
  const isSaid = isSaidOf(word);
  const { length } = word;
  return (entry) =>
    isSaid(entry) ||
    (length >= SHORTEST.ofCode && isIn(entry.serial)) ||
    (length >= SHORTEST.ofAddress && isIn(entry.url));
}

function isSaidOf(word: string): (entry: CodeCatalogEntry) => boolean {
  // What holds a text holds its letters and digits too; only words without any need the text itself.
  if (!compact(word)) return (entry) => searchBlob(entry).includes(word);
  const terms = expandTokenTerms(word);
  return (entry) => {
    const text = compactSearchBlob(entry);
    return terms.some((term) => text.includes(term));
  };
}

/** Each of them stands for the word. It may go on after the name ("sirens"), but not before it: "diamond" is not Amon. */
function expandTokenTerms(word: string): string[] {
  const aliases = SEARCH_QUERY_ALIASES.filter(
    ([key]) => word.startsWith(key) || compact(word) === compact(key),
  );
  return [...new Set([word, ...aliases.flat(2)].map(compact))];
}
