import { existsSync } from "node:fs";
import { join } from "node:path";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { ReadJson } from "./json_files.ts";

/** Below the application's resources. */
const TOOL_FOLDER = "external_app/v22_parts_codes_fixed";

/** Where the dumps of the game's tables lie. */
export const defaultLegitItems = (sourceRoot: string): string =>
  join(sourceRoot, TOOL_FOLDER, "tarv_editor/LegitItems");

/** Where each kind of data may lie, the preferred place first. */
export interface ResolverDataPaths {
  /** Of these two the first file that exists is read. */
  qebPartsMap: readonly string[];
  legitRules: readonly string[];
  /** Of these every one: the base game, then its content packs. */
  uiStat: readonly string[];
  inv: readonly string[];
  invNamePart: readonly string[];
  invNameStrategy: readonly string[];
  gbxTables: readonly string[];
}

const PACKS = [0, 4, 6];

export function defaultDataPaths(sourceRoot = process.cwd()): ResolverDataPaths {
  const below = (folder: string, file: string) => join(sourceRoot, folder, file);
  const dumps = (table: string) =>
    PACKS.map((pack) => join(defaultLegitItems(sourceRoot), `Nexus-Data-${table}${pack}.json`));
  // The mod's data has a folder of its own in an installed application, which goes before what has come with it.
  const folders = ["sdkmod_data", "mod_extracted/Plovrin", `${TOOL_FOLDER}/resources`];
  return {
    qebPartsMap: [...folders, "docs/data"].map((folder) => below(folder, "qeb_parts_map.json")),
    legitRules: folders.map((folder) => below(folder, "legit_rules_flat.json")),
    uiStat: dumps("ui_stat"),
    inv: dumps("inv"),
    invNamePart: dumps("inv_name_part"),
    invNameStrategy: dumps("inv_name_strategy"),
    gbxTables: dumps("gbx_ue_data_table"),
  };
}

export const isInvented = (data: unknown): boolean => recordOf(data).invented === true;

/** What the repository has invented stands back behind the game's own, wherever that lies. */
export function firstExisting(paths: readonly string[], read: ReadJson): string {
  const found = paths.filter((path) => path && existsSync(path));
  return found.find((path) => !isInvented(read(path))) ?? found[0] ?? "";
}
