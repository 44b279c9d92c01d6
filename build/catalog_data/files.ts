/**
 * Stands in for the data catalogs that are made from the game and from code sites, in the same files. A new one is a
 * row in `contents`.
 */

import { KNOWN_FILES } from "../../app/features/data_catalogs/host/known_files.ts";
import { challengeCatalog } from "../../practice/features/challenges.ts";
import { inventedItems } from "../../practice/services/invented_items.ts";
import { itemDataFiles } from "../item_data/files.ts";
import { readableJson } from "../item_data/readable_json.ts";
import { actorCatalog } from "./actors.ts";
import { customCodes, legitCodes, sharedCodes } from "./code_lists.ts";
import { itemPools } from "./item_pools.ts";
import { catalogManifest, GAME_BUILD } from "./manifest.ts";
import { travelMaps, travelStations } from "./places.ts";

/** The words of the tours as they are: a later copy may correct them. */
const tutorialCopy = {
  schema_version: 1,
  kind: "json_copy",
  layout: "workspace",
  layout_revision: 2,
  notes: "Titles and texts for steps of the tours, by the step's index.",
  tours: { main: [], layout: [] },
};

const SHINY = ["Thornwick", "Sunspill"];

const shinySerials = inventedItems
  .filter(({ name }) => SHINY.includes(name))
  .map(({ name, serial }) => ({ name, serial }));

const RESOURCES = "external_app/v22_parts_codes_fixed/resources";
const MOD_DATA = "mod_extracted/Plovrin";
const DOCS = "docs/data";

/** By their names; each ships once, in `RESOURCES` if `FOLDERS` doesn't say otherwise. */
const contents: Record<string, unknown> = {
  [KNOWN_FILES.lootlemon]: { codes: legitCodes },
  [KNOWN_FILES.custom_bl4_codes]: { codes: customCodes },
  [KNOWN_FILES.qeb_codes]: { entries: sharedCodes },
  [KNOWN_FILES.travelstations]: { stations: travelStations },
  [KNOWN_FILES.travelmaps]: { maps: travelMaps },
  [KNOWN_FILES.item_pools]: itemPools,
  [KNOWN_FILES.shiny_serials]: shinySerials,
  [KNOWN_FILES.challenge_catalog]: challengeCatalog,
  [KNOWN_FILES.dev_spawner_catalog]: actorCatalog(),
  "tutorial_copy.json": tutorialCopy,
};

const FOLDERS: Record<string, string> = {
  [KNOWN_FILES.dev_spawner_catalog]: ".",
  "tutorial_copy.json": DOCS,
};

const written = new Map(
  Object.entries(contents).map(([name, content]) => [name, `${readableJson(content)}\n`] as const),
);

/** What a manifest describes, by name. The item data has the parts map already. */
export const publishedFiles: ReadonlyMap<string, string> = new Map([
  ...written,
  [KNOWN_FILES.qeb_parts_map, itemDataFiles.get(`${MOD_DATA}/${KNOWN_FILES.qeb_parts_map}`) ?? ""],
]);

/** By the path below the application's resources. */
export const catalogDataFiles: ReadonlyMap<string, string> = new Map([
  ...[...written].map(([name, text]) => [`${FOLDERS[name] ?? RESOURCES}/${name}`, text] as const),
  [`${RESOURCES}/version_info.json`, `${readableJson({ game_build: GAME_BUILD })}\n`],
  [`${DOCS}/catalog_manifest.json`, `${readableJson(catalogManifest(publishedFiles))}\n`],
]);
