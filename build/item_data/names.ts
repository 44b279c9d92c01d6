/** From which words the game makes an item's name. */

import { ITEMS } from "./items.ts";
import { mapped, type Row, shown, to } from "./notation.ts";
import { titleId } from "./parts.ts";

export const partsMap: Row = Object.fromEntries(
  ITEMS.map(({ id, label, parts }) => [
    `${id} | ${label}`,
    Object.fromEntries(parts.map(({ key }, place) => [place + 1, `${label}.${key}`])),
  ]),
);

const capitalised = (word: string): string => word.slice(0, 1).toUpperCase() + word.slice(1);

export const partRules: Row = {
  roots: ITEMS.map(({ label, parts }) => ({
    key: label,
    parts: parts
      .filter(({ title, rarity }) => title || rarity)
      .map(({ key, title, rarity }) => ({
        key,
        np_names: title ? [title] : [],
        rarity: capitalised(rarity ?? ""),
        add: [],
      })),
  })),
};

export const nameParts: Row = Object.fromEntries(
  ITEMS.flatMap(({ parts }) => parts.flatMap(({ title = [] }) => title)).map((title) => [
    titleId(title),
    { partname: shown(title), priority: "1" },
  ]),
);

/** A gun with much more damage than its kind has a word for it in its name. */
export const nameStrategies: Row = {
  ns_weapon: {
    namingstrategy: {
      namingattributethresholds: [{ attributename: "Damage", firstthreshold: 1.19, secondthreshold: 1.5 }],
      singlenames: [
        { firstattributename: "Damage", namepart: { partname: shown("Weighty"), priority: "1" } },
      ],
      doublenames: [],
      combinationnames: [],
    },
  },
};

/** By the table, the row and the column. */
const WORDS: Record<string, Record<string, Record<string, string>>> = {
  vla_weapon_licensedpartprefix_table: { default: { tor_mag: "Bolted" } },
  ShieldNameTable: { moss: { both: "Mossy" }, plate: { both: "Plated" } },
  EnhancementNamingCoreCombinationsTable: { part_core_jak_kindling: { single: "Kindling" } },
};

const wordTables = mapped(WORDS, (table) => ({
  data: Object.entries(table).map(([row_name, columns]) => ({ row_name, row_value: mapped(columns, shown) })),
}));

/** A class mod is named after the highest of its skills. */
const skillWords = {
  ClassModPassiveAndDisplayNameDataTable_Siren: {
    data: [
      {
        row_name: "body01",
        row_value: {
          passive1: {
            passive: { progressgraph: to("progress_graph", "siren_vows"), nodename: "ember_vow" },
            displayname: shown("Ashen"),
          },
        },
      },
    ],
  },
};

export const nameTables: Row = { ...wordTables, ...skillWords };
