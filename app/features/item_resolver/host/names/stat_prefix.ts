import { numberOf, recordOf, recordsOf, textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import type { NamingFactors, WeaponNamingStatus } from "../../shared/card_record.ts";
import { entriesOf, rowsOf } from "../game_data/dump_entries.ts";
import { withoutNameKey } from "../game_data/localised_texts.ts";
import { referenceWithin } from "../game_data/references.ts";

/** A gun that is strong in something has a word for it in its name: each kind of gun has a strategy that says which. */
interface NamingStrategy {
  /** By attribute: how much the parts must change it. */
  thresholds: ReadonlyMap<string, Thresholds>;
  /** The best one first. */
  words: readonly { word: string; needs: readonly Need[] }[];
}

type Step = "first" | "second";
type Thresholds = Record<Step, number | undefined>;
type Need = readonly [attribute: string, step: Step];

export type NamingStrategies = ReadonlyMap<string, NamingStrategy>;

export function loadNamingStrategies(dumps: readonly unknown[]): NamingStrategies {
  const rows = dumps.flatMap((dump) => entriesOf(dump, "inv_name_strategy")).flatMap(rowsOf);
  // Rows of the content packs that only refer to a strategy have none of their own.
  return new Map(
    rows.flatMap(([id, row]) => {
      const { namingstrategy: strategy } = recordOf(row);
      return isRecord(strategy) ? [[id.toLowerCase(), strategyOf(strategy)]] : [];
    }),
  );
}

const WORD_LISTS: readonly [list: string, needs: (row: Record<string, unknown>) => Need[]][] = [
  ["doublenames", (row) => [[textOf(row.firstattributename), "second"]]],
  ["singlenames", (row) => [[textOf(row.firstattributename), "first"]]],
  [
    "combinationnames",
    (row) => [
      [textOf(row.firstattributename), "first"],
      [textOf(row.secondattributename), "first"],
    ],
  ],
];

function strategyOf(strategy: Record<string, unknown>): NamingStrategy {
  const thresholds = recordsOf(strategy.namingattributethresholds).map((row): [string, Thresholds] => [
    textOf(row.attributename),
    { first: numberOf(row.firstthreshold), second: numberOf(row.secondthreshold) },
  ]);
  const words = WORD_LISTS.flatMap(([list, needs]) =>
    recordsOf(strategy[list]).map((row) => {
      const { partname, priority } = recordOf(row.namepart);
      return { word: withoutNameKey(partname), priority: numberOf(priority) ?? 0, needs: needs(row) };
    }),
  );
  return {
    thresholds: new Map(thresholds),
    words: words.sort((one, other) => other.priority - one.priority),
  };
}

/** Which strategy names the items of a table. */
export function buildRootNamingIndex(invDumps: readonly unknown[]): ReadonlyMap<string, string> {
  const rows = invDumps.flatMap((dump) => entriesOf(dump, "inv")).flatMap(rowsOf);
  return new Map(
    rows
      .map(([label, row]): [string, string] => [
        label.toLowerCase(),
        referenceWithin(recordOf(row).namingstrategydef, "inv_name_strategy").toLowerCase(),
      ])
      .filter(([, strategy]) => strategy),
  );
}

/** What the naming of a gun takes, before its numbers are known. */
export function weaponNamingStatus(
  label: string,
  rootNamingIndex: ReadonlyMap<string, string>,
  strategies: NamingStrategies,
): WeaponNamingStatus {
  const id = rootNamingIndex.get(label.toLowerCase()) ?? "";
  const strategy = strategies.get(id);
  return {
    status: "partial",
    strategy: id,
    reason: strategy ? "assembled_naming_attributes_unresolved" : "missing_naming_strategy",
    required_attributes: [...(strategy?.thresholds ?? [])].flatMap(([name, { first, second = null }]) =>
      first === undefined ? [] : [{ name, first_threshold: first, second_threshold: second }],
    ),
  };
}

/** The word for what the gun's parts make of it; often there is none. */
export const evaluateWeaponNaming = (
  { thresholds, words }: NamingStrategy,
  factors: NamingFactors,
): string => {
  const isMet = ([attribute, step]: Need): boolean => {
    const limits = thresholds.get(attribute);
    const limit = limits?.[step];
    const factor = factors[attribute];
    if (limit === undefined || typeof factor !== "number") return false;
    // Some attributes are better when they are low.
    return (limits?.first ?? 1) < 1 ? factor <= limit : factor >= limit;
  };
  return words.find(({ needs }) => needs.every(isMet))?.word ?? "";
};
