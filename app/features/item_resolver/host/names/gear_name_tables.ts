import { recordOf, textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import { stripUiStatFormatText } from "../game_data/localised_texts.ts";
import { tablesNamed, type WordTable, wordsIn } from "./name_tables.ts";

/** A word for each row that a shield's part names, in the columns "primary", "secondary" and "both". */
export const buildShieldNameTable = (tableDumps: readonly unknown[]): WordTable =>
  // Rows that begin so are headings.
  new Map(
    [...wordsIn(tablesNamed(tableDumps, /^ShieldNameTable$/i))].filter(([row]) => !row.startsWith("--")),
  );

/** Enhancements are named by two cores or two stats that come together, or by one ("single"). */
export interface EnhancementNamingTables {
  core: WordTable;
  stat: WordTable;
  /** The stats that name anything, the most important one first. */
  priority: readonly string[];
}

export const buildEnhancementNamingTables = (tableDumps: readonly unknown[]): EnhancementNamingTables => ({
  core: wordsIn(tablesNamed(tableDumps, /EnhancementNamingCoreCombinationsTable/i)),
  stat: wordsIn(tablesNamed(tableDumps, /EnhancementNamingStatCombinationsTable/i)),
  priority: tablesNamed(tableDumps, /EnhancementNamingStatPriorityTable/i)
    .flatMap(({ rows }) => rows)
    .flatMap(({ cells }) => cells.filter(([column]) => column === "partname"))
    .map(([, cell]) => stripUiStatFormatText(cell).toLowerCase())
    .filter(Boolean),
});

/** The word for a class mod that gives this skill. */
interface PassiveWord {
  node: string;
  display: string;
}

/** By the class mod's label, then by the row that its body names; the last word that fits counts. */
export type ClassModPassiveTables = ReadonlyMap<string, ReadonlyMap<string, readonly PassiveWord[]>>;

/** Where the table's name has another word for the class than the label, one of them with a slip. */
const CLASS_LABELS: ReadonlyMap<string, string> = new Map([
  ["darksiren", "dark_siren"],
  ["exosoldier", "exo_soldier"],
  ["exosolider", "exo_soldier"],
]);

export function buildClassModPassiveNameTables(tableDumps: readonly unknown[]): ClassModPassiveTables {
  const classes = new Map<string, Map<string, PassiveWord[]>>();
  for (const { caught, rows } of tablesNamed(
    tableDumps,
    /ClassModPassiveAndDisplayNameDataTable_([a-z]+)/i,
  )) {
    const word = caught.toLowerCase();
    const label = `classmod_${CLASS_LABELS.get(word) ?? word}`;
    const bodies = classes.get(label) ?? new Map<string, PassiveWord[]>();
    for (const { name, cells } of rows) bodies.set(name, passiveWords(new Map(cells)));
    classes.set(label, bodies);
  }
  return classes;
}

const SLOTS = [1, 2, 3, 4, 5, 6, 7, 8];

const passiveWords = (cells: ReadonlyMap<string, unknown>): PassiveWord[] =>
  SLOTS.map((slot) => cells.get(`passive${slot}`))
    .filter(isRecord)
    .map(({ passive, displayname }) => ({
      node: textOf(recordOf(passive).nodename).toLowerCase(),
      display: stripUiStatFormatText(displayname),
    }))
    .filter(({ node, display }) => node && display);
