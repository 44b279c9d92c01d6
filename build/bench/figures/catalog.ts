/*
 * Times a search through 10,000 made-up catalog entries while a query is typed letter by letter
 * with filters set, against a plain substring search in the same entries. The entries are built,
 * sorted by votes and prepared once, before any clock starts. Both ways then answer the same list
 * of growing queries, and each must find something for every one of them.
 */
import {
  matchesDlcFilter,
  matchesItemTypeFilter,
  matchesListingSection,
  matchesManufacturerFilter,
  matchesRarityFilter,
} from "../../../app/features/item_catalog/shared/catalog_filters.ts";
import { sortItemsByVotes } from "../../../app/features/item_catalog/shared/catalog_pages.ts";
import {
  matchesSearchQuery,
  prepareSearch,
} from "../../../app/features/item_catalog/shared/catalog_search.ts";
import { codeOfText } from "../../../practice/features/item_codes.ts";
import { codeEntry } from "../../../test/code_entry.ts";
import { type Figures, inTurns, timeOf } from "../figure.ts";

/** What all code lists hold together. */
const CODES = 10_000;
const QUERY = "legendary smg fire";
const NAMES = ["Thornwick", "Longtide", "Hedgehold", "Sunspill"];
const MAKERS = ["Jakobs", "Vladof", "Maliwan"];
const TYPES = ["SMG", "Sniper", "Shield", "Heavy Weapon", "Classmod"];

/** What it takes to find the codes that a player looks for, letter by letter and with filters. */
export async function* figures(): Figures {
  // The remainders mix the properties so that some entries pass several filters at once. Entry 70
  // is the first that is SMG, Vladof and Legendary together, since 70 % 5 is 0, 70 % 3 is 1 and 70
  // % 7 is 0; the next is 175. Remainders 3 to 6 of the seven have no rarity in the list and
  // become Rare. The votes jump about, 0, 419, 338, so that sorting has work to do.
  const entries = Array.from({ length: CODES }, (_, at) =>
    codeEntry({
      name: `${NAMES[at % NAMES.length]} ${at}`,
      manufacturer: MAKERS[at % MAKERS.length] ?? "",
      type: TYPES[at % TYPES.length] ?? "",
      rarity: ["Legendary", "Epic", "Pearlescent"][at % 7] ?? "Rare",
      serial: codeOfText(`13, 0, 1, 50| 2, ${at}|| {1} {2} {3} {4} {5} {1:7} {13:[4 4 5]}|`),
      notes:
        "{1} - comp_05_legendary {2} - part_barrel_02 {3} - part_grip_02 {4} - part_mag_02 {5} - part_ele_fire",
      catalog_parameters: { votes: (at * 7919) % 500 },
    }),
  );
  const sorted = sortItemsByVotes(entries);
  // Done ahead, so this work stays out of the measured time.
  for (const entry of sorted) prepareSearch(entry);
  const texts = sorted.map((entry) => JSON.stringify(entry).toLowerCase());
  // Each beginning of the query, "l", "le", "leg" and so on, 18 in all.
  const queries = Array.from(QUERY, (_, end) => QUERY.slice(0, end + 1));

  // The tests are made anew for each typed text, so making them counts as part of the search.
  const search = (typed: string) => {
    const tests = [
      matchesListingSection("Legit"),
      matchesSearchQuery(typed),
      matchesItemTypeFilter("SMG"),
      matchesManufacturerFilter("Vladof"),
      matchesRarityFilter("Legendary"),
      matchesDlcFilter("Base Game"),
    ];
    return sorted.filter((entry) => tests.every((matches) => matches(entry)));
  };
  const lookThrough = (typed: string) => {
    // After "legendary " the last word is empty. Every text includes it, so it narrows nothing.
    const words = typed.split(" ");
    return texts.filter((text) => words.every((word) => text.includes(word)));
  };
  const timeOfAll = (find: (typed: string) => unknown[]) => () =>
    timeOf(async () => {
      for (const typed of queries) if (!find(typed).length) throw new Error(`Nothing found for ${typed}`);
    });
  const { ours, baseline } = await inTurns(20, { ours: timeOfAll(search), baseline: timeOfAll(lookThrough) });
  const than = "a plain look through the same texts";
  yield { name: `${CODES} codes of the catalog searched, letter by letter`, ours, baseline, than, aim: 3 };
}
