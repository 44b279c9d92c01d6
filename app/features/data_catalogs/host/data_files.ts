/** The data files that the page and the phone may read. */

import { basename, join } from "node:path";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { type CatalogFileReply, dataFileOperations } from "../shared/data_catalogs.ts";
import { readJson } from "./files.ts";
import { KNOWN_FILES } from "./known_files.ts";
import { readCatalogJson } from "./local_copy.ts";
import type { CatalogPlaces } from "./places.ts";
import { loadTutorialCopy } from "./tutorial_copy.ts";

const VERSION_INFO = "version_info.json";

/** Not the lists of item codes: the code catalog gives these in one. */
const READABLE: readonly string[] = [
  KNOWN_FILES.item_pools,
  KNOWN_FILES.travelmaps,
  KNOWN_FILES.travelstations,
  KNOWN_FILES.qeb_parts_map,
  KNOWN_FILES.shiny_serials,
  KNOWN_FILES.challenge_catalog,
  KNOWN_FILES.dev_spawner_catalog,
  VERSION_INFO,
];

async function readResourceJson(places: CatalogPlaces, asked: unknown): Promise<CatalogFileReply> {
  const name = basename(textOf(asked));
  if (!READABLE.includes(name)) return { ok: false, message: `Resource is not allowlisted: ${name}` };
  const shipped = join(places.resourceDir, name);
  if (name === VERSION_INFO) return readShipped(shipped);
  const found = await readCatalogJson(places, name);
  return found.ok ? found : readShipped(shipped);
}

async function readDevSpawnerCatalog(places: CatalogPlaces): Promise<CatalogFileReply> {
  const found = await readCatalogJson(places, KNOWN_FILES.dev_spawner_catalog);
  if (found.ok) return found;
  const path = join(places.appDir, KNOWN_FILES.dev_spawner_catalog);
  return { ...(await readShipped(path)), path };
}

/** What is left when a downloaded copy can't be read. */
async function readShipped(path: string): Promise<CatalogFileReply> {
  const name = basename(path);
  try {
    return { ok: true, name, data: await readJson(path), source: "bundled" };
  } catch (error) {
    return { ok: false, name, message: messageOf(error) };
  }
}

export const dataFileHandlers = (places: CatalogPlaces) =>
  handlersOf(dataFileOperations, {
    readResourceJson: (_context, name) => readResourceJson(places, name),
    readDevSpawnerCatalog: () => readDevSpawnerCatalog(places),
    getTutorialCopy: () => loadTutorialCopy(places),
  });
