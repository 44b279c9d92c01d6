/** Reads the lists of item codes from this computer and makes one catalog of them. */

import { join } from "node:path";
import { readWholeText } from "../../../host/files/held_files.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import {
  type CatalogFileMap,
  type CatalogPlaces,
  KNOWN_FILES,
  type KnownFile,
  rollSiteCacheFile,
} from "../../data_catalogs/host/index.ts";
import { rowManufacturer } from "../shared/catalog_filters.ts";
import type { CatalogFilters, CodeCatalogEntry, CodeCatalogResult } from "../shared/code_catalog.ts";
import { rowDlcPacks } from "../shared/content_packs.ts";
import { type CodeList, normalizeCodeEntry, serialOf } from "./code_entry.ts";
import { readVazaridedCatalog } from "./kept_rolls.ts";
import { sortedUnique } from "./loose_fields.ts";
import { mergeBySerial, withCardPicture } from "./merge_codes.ts";

export interface CatalogFiles {
  places: CatalogPlaces;
  /** The copy in use of each list. */
  copies: CatalogFileMap;
  /** The address of the site whose rolls lie among them. */
  rollSite: string;
}

interface ShippedList extends Omit<CodeList, "file"> {
  key: "lootlemon" | "qeb" | "custom";
  /** Among the data catalogs. */
  id: KnownFile;
  /** Not everybody has it. */
  optional: boolean;
}

/** The most trusted one first. */
const LISTS: readonly ShippedList[] = [
  { key: "lootlemon", id: "lootlemon", source: "Lootlemon", optional: false },
  { key: "qeb", id: "qeb_codes", source: "QEB", optional: true },
  { key: "custom", id: "custom_bl4_codes", source: "Custom Static", optional: false },
];

/**
 * It always loads what is readable. `page` is the code site's page, where relative addresses begin. Whoever wants to
 * know of a few codes has them much sooner than all.
 */
export async function loadBl4Catalog(
  files: CatalogFiles,
  page: string,
  wanted?: ReadonlySet<string>,
): Promise<CodeCatalogResult> {
  const warnings: string[] = [];
  const entriesOf: ReadRows = (rows, list) =>
    rows
      .filter((row) => !wanted || (isRecord(row) && wanted.has(serialOf(row).serial)))
      .flatMap((row) => normalizeCodeEntry(row, list, page) ?? []);
  const found = await rollsIn(files, entriesOf, warnings);
  const counts = { vazarided: found.length, lootlemon: 0, qeb: 0, custom: 0 };
  for (const list of LISTS) {
    const rows = entriesFromJson(await documentOf(list, files, warnings));
    counts[list.key] = rows.length;
    found.push(...entriesOf(rows, { ...list, file: KNOWN_FILES[list.id] }));
  }

  const entries = mergeBySerial(found);
  return {
    ok: true,
    entries,
    counts: {
      ...counts,
      merged: entries.length,
      duplicatesCollapsed: found.length - entries.length,
      multiSource: entries.filter(({ sources }) => sources.length > 1).length,
    },
    filters: filterValues(entries),
    warnings,
  };
}

/** What the catalog's filters can be set to. */
function filterValues(entries: readonly CodeCatalogEntry[]): CatalogFilters {
  const all = (valuesOf: (entry: CodeCatalogEntry) => string | readonly string[]) =>
    sortedUnique(new Set(entries.flatMap(valuesOf)));
  const levels = new Set(entries.flatMap(({ item_level }) => item_level ?? []));
  return {
    sources: all(({ sources }) => sources),
    listings: all(({ listing, classification }) => [listing, classification]),
    types: all(({ type }) => type),
    manufacturers: all((entry) => rowManufacturer(entry) || entry.manufacturer),
    rarities: all(({ rarity }) => rarity),
    creators: all(({ creator }) => creator),
    dlcs: all(rowDlcPacks),
    levels: [...levels].sort((one, other) => one - other).map(String),
    brevaneResults: ["All", "Legit", "Modded", "Error", "Unchecked"],
  };
}

type ReadRows = (rows: readonly unknown[], list: CodeList) => CodeCatalogEntry[];

/** What the roll site has sent last. */
async function rollsIn(
  { places, rollSite }: CatalogFiles,
  entriesOf: ReadRows,
  warnings: string[],
): Promise<CodeCatalogEntry[]> {
  const file = rollSiteCacheFile(places);
  const rolls = await readVazaridedCatalog({ site: rollSite, file }).catch((error) => {
    warnings.push(`Cached Vazarided catalog could not be read: ${messageOf(error)}`);
    return undefined;
  });
  const list = { key: "vazarided", source: "Vazarided", file };
  return entriesOf(rolls?.entries ?? [], list).map((entry) =>
    withCardPicture({ ...entry, tags: sortedUnique([...entry.tags, entry.name]) }),
  );
}

/** The first copy that holds anything. */
async function documentOf(
  { key, id, optional }: ShippedList,
  { places, copies }: CatalogFiles,
  warnings: string[],
): Promise<unknown> {
  const name = KNOWN_FILES[id];
  const inOrder = [
    { path: copies[id].path, label: `${key} catalog` },
    { path: key === "qeb" && places.codeSiteCache, label: "cached QEB catalog" },
    { path: join(places.resourceDir, name), label: name },
  ];
  for (const { path, label } of inOrder) {
    const document = path && (await readJsonFileOptional(path, warnings, label, optional));
    if (document) return document;
  }
  return undefined;
}

async function readJsonFileOptional(
  path: string,
  warnings: string[],
  label: string,
  optional: boolean,
): Promise<unknown> {
  try {
    return JSON.parse(await readWholeText(path));
  } catch (error) {
    if (codeOf(error) !== "ENOENT") warnings.push(`${label} could not be read: ${messageOf(error)}`);
    else if (!optional) warnings.push(`${label} is not bundled.`);
    return undefined;
  }
}

/** A list is one, or is in a record, under a name of its own or row by row. */
export function entriesFromJson(document: unknown): unknown[] {
  if (Array.isArray(document)) return document;
  if (!isRecord(document)) return [];
  const { entries, codes } = document;
  return [entries, codes].find(Array.isArray) ?? Object.values(document).filter(isRecord);
}
