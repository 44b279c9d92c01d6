import assert from "node:assert/strict";
import { test } from "node:test";
import { dump, rows, shown } from "../../../../../build/item_data/notation.ts";
import { typeInfoFromLabel } from "../../shared/item_types.ts";
import {
  buildClassModPassiveNameTables,
  buildEnhancementNamingTables,
  buildShieldNameTable,
} from "./gear_name_tables.ts";
import { composeGearDisplayName } from "./gear_names.ts";
import { buildInvNamePartIndex } from "./name_parts.ts";
import type { PartNaming } from "./part_meta.ts";

const table = (data: Record<string, unknown>) => ({
  data: Object.entries(data).map(([row_name, row_value]) => ({ row_name, row_value })),
});

const passive = (nodename: string, text: string) => ({ passive: { nodename }, displayname: shown(text) });

const tables = [
  dump({
    gbx_ue_data_table: rows({
      ShieldNameTable: table({
        "--heads": { both: shown("Never") },
        Moss: { primary: shown("Mossy"), secondary: shown("Damp"), both: shown("Overgrown") },
        plate: { both: shown("Plated") },
        ash: { primary: shown("Ashen") },
      }),
      EnhancementNamingCoreCombinationsTable: table({
        part_core_a: { single: shown("Alone"), PART_CORE_B: shown("Paired") },
      }),
      X_EnhancementNamingStatCombinationsTable_1: table({
        speed: { single: shown("Quick"), aim: shown("Deft") },
        aim: { single: shown("Sharp") },
        luck: { single: shown("Never") },
      }),
      EnhancementNamingStatPriorityTable: table({ 1: { partname: shown("Speed") }, 2: { partname: "aim" } }),
      ClassModPassiveAndDisplayNameDataTable_DarkSiren: table({
        body01: {
          passive2: passive("Vow", "Sworn"),
          passive5: passive("ember", "Ashen"),
          passive6: passive("ice", ""),
        },
      }),
    }),
  }),
];

const word = (text: string, priority: number) => ({ partname: shown(text), priority });

const data = {
  invNameParts: buildInvNamePartIndex([
    dump({
      inv_name_part: rows({
        old: word("Old", 1),
        big: word("Big", 2),
        a: word("Anvil", 5),
        b: word("Bell", 5),
        blade: word("Spinning Blade", 1),
        ofdoom: word("of Doom", 1),
      }),
    }),
  ]),
  shieldNameTable: buildShieldNameTable(tables),
  enhancementNaming: buildEnhancementNamingTables(tables),
  classModPassiveTables: buildClassModPassiveNameTables(tables),
};

type Parts = [key: string, naming?: Partial<PartNaming>][];

function nameOf(label: string, parts: Parts): string {
  const none = { prefixes: [], titles: [], suffixes: [], tableRow: "", disablePrefixes: false, passives: [] };
  const partMetaByKey = new Map(
    parts.map(([key, naming]) => [key, { tags: [], naming: naming ? { ...none, ...naming } : null }]),
  );
  const list = parts.map(([key]) => ({ name: key, key, root: label.toLowerCase() }));
  return composeGearDisplayName(typeInfoFromLabel(label), list, { ...data, partMetaByKey });
}

test("the parts of gear add up to its name", () => {
  const cases: [name: string, label: string, parts: Parts][] = [
    ["", "TED_SHIELD", [["part_a"], ["part_b", { titles: ["unknown"], tableRow: "unknown" }]]],
    [
      "Old Big Bell of Doom",
      "TED_REPAIR_KIT",
      [
        ["x", { suffixes: ["OfDoom"], prefixes: ["big", "old"] }],
        ["y", { titles: ["B", "a"] }],
      ],
    ],
    [
      "Ashen Mossy Overgrown Plated Plated Bell",
      "TED_SHIELD",
      [
        ["x_1", { tableRow: "plate" }],
        ["x_2", { tableRow: "plate" }],
        ["x_primary", { tableRow: "moss" }],
        ["x_secondary", { tableRow: "ash" }],
        ["x_3", { tableRow: "Moss" }],
        ["x_4", { tableRow: "ash", disablePrefixes: true }],
        ["x_5", { prefixes: ["old"], titles: ["b"] }],
      ],
    ],
    ["Damp", "TED_SHIELD", [["x_primary_secondary", { tableRow: "moss" }]]],
    ["Spinning Blade", "TOR_GRENADE_GADGET", [["x", { titles: ["blade", "b"] }]]],
    ["Bell", "TED_SHIELD", [["x", { titles: ["blade", "b"] }]]],
    [
      "Deft",
      "JAK_ENHANCEMENT",
      [
        ["part_core_a", { tableRow: "aim" }],
        ["x", { tableRow: "speed" }],
      ],
    ],
    ["Quick", "JAK_ENHANCEMENT", [["x", { tableRow: "speed" }]]],
    ["Alone", "JAK_ENHANCEMENT", [["part_core_a", { tableRow: "luck" }], ["part_core_a"]]],
    ["Paired", "JAK_ENHANCEMENT", [["part_core_a"], ["part_core_b"]]],
    [
      "Ashen",
      "classmod_dark_siren",
      [
        ["leg_body_01", { tableRow: "Body01", disablePrefixes: true }],
        ["x", { passives: ["ember", "vow", "ice"] }],
      ],
    ],
    ["", "classmod_siren", [["leg_body_01", { tableRow: "body01", passives: ["ember"] }]]],
  ];
  for (const [name, label, parts] of cases) assert.equal(nameOf(label, parts), name, JSON.stringify(parts));
});
