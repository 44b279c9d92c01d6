/**
 * Stands in for the game's own item data, in the same files: whoever has that puts it in their place and gets the
 * real names and numbers.
 */

import * as texts from "./card_texts.ts";
import { ITEMS } from "./items.ts";
import * as names from "./names.ts";
import { dump, type Row, rows } from "./notation.ts";
import * as numbers from "./numbers.ts";
import { readableJson } from "./readable_json.ts";

const itemEntries: Row[] = ITEMS.map(({ label, root, parts }) => ({
  [label]: root,
  __dep_entries: parts.map(({ key, row }) => ({ [key]: row })),
}));

const DUMPS: Record<string, Record<string, Row[]>> = {
  inv: { inv: [...rows(numbers.baseItems), ...itemEntries] },
  inv_name_part: { inv_name_part: rows(names.nameParts) },
  inv_name_strategy: { inv_name_strategy: rows(names.nameStrategies) },
  inv_stat: { inv_stat: rows(numbers.stats) },
  gbx_ue_data_table: { gbx_ue_data_table: rows({ ...names.nameTables, ...numbers.numberTables }) },
  ui_stat: { ui_stat: rows(texts.cardTexts) },
  attribute: { attribute: rows(numbers.attributes) },
  Resident: { globals: rows(numbers.globals), inv_aspect: rows(numbers.aspects) },
  Rarity: { rarity: rows(numbers.rarities) },
  progress_graph: { progress_graph: rows(texts.progressGraphs) },
  skilltrees_data: { skilltrees_data: rows(texts.skillTrees) },
};

const MOD_DATA = "mod_extracted/Plovrin";
const GAME_DATA = "external_app/v22_parts_codes_fixed/tarv_editor/LegitItems";

const contents: Record<string, Row> = {
  [`${MOD_DATA}/qeb_parts_map.json`]: names.partsMap,
  [`${MOD_DATA}/legit_rules_flat.json`]: names.partRules,
  ...Object.fromEntries(
    Object.entries(DUMPS).map(([name, tables]) => [`${GAME_DATA}/Nexus-Data-${name}0.json`, dump(tables)]),
  ),
  [`${GAME_DATA}/native_table_row_defaults.json`]: numbers.rowDefaults,
  [`${GAME_DATA}/native_behavior_rules.json`]: numbers.behaviorRules,
  [`${GAME_DATA}/native_equipment_defaults.json`]: numbers.equipmentDefaults,
};

/** By the path below the application's resources. The mark keeps them from passing for the game's own. */
export const itemDataFiles: ReadonlyMap<string, string> = new Map(
  Object.entries(contents).map(([path, content]) => [
    path,
    `${readableJson({ invented: true, ...content })}\n`,
  ]),
);
