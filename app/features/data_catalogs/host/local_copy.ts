/** Which copy of a file is in use: the one that was downloaded, or the one that ships. */

import { basename, join } from "node:path";
import { messageOf } from "../../../shared/errors.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import type { CatalogFileReply, CatalogSource, DataCatalogManifest } from "../shared/data_catalogs.ts";
import { digestOf, isFile, readJson } from "./files.ts";
import { KNOWN_FILES, type KnownFile } from "./known_files.ts";
import { entryFor, hasGameBuild, isOlderGameBuild, normalizeManifest } from "./manifest.ts";
import { type CatalogPlaces, cachedFile, cachedManifestFile, MANIFEST } from "./places.ts";

export const TUTORIAL_COPY = "tutorial_copy.json";

export interface LocalCopy {
  path?: string;
  source: CatalogSource;
}

/** Missing when the file is, or when it is of no use. */
const manifestIn = async (path: string, address?: string): Promise<DataCatalogManifest | undefined> => {
  try {
    return normalizeManifest(await readJson(path), address);
  } catch {
    return undefined;
  }
};

export const loadCachedManifest = (places: CatalogPlaces) => manifestIn(cachedManifestFile(places));

/** The manifest that ships; `address` is where its files are published. */
export const loadBundledManifest = ({ docsDataDir }: CatalogPlaces, address?: string) =>
  manifestIn(join(docsDataDir, MANIFEST), address);

export async function resolveLocalCatalogPath(places: CatalogPlaces, name: string): Promise<LocalCopy> {
  const shipped = places.shipped.map((folder) => join(folder, basename(name)));
  const cached = cachedFile(places, name);
  if (await isFile(cached)) {
    const newer = basename(name) === TUTORIAL_COPY && (await newerTutorialCopy(cached, shipped));
    if (newer) return { path: newer, source: "bundled" };
    if (await isCurrent(places, cached)) return { path: cached, source: "cache" };
  }
  for (const path of shipped) if (await isFile(path)) return { path, source: "bundled" };
  return { source: "missing" };
}

/** Data of the game counts while it is whole and as new as what ships; all other data always does. */
async function isCurrent(places: CatalogPlaces, cached: string): Promise<boolean> {
  const name = basename(cached);
  const ships = entryFor(await loadBundledManifest(places), name);
  const downloaded = entryFor(await loadCachedManifest(places), name);
  if (!hasGameBuild(ships) && !hasGameBuild(downloaded)) return true;
  if (!downloaded || isOlderGameBuild(downloaded, ships)) return false;
  return (await digestOf(cached)) === downloaded.sha256;
}

async function newerTutorialCopy(cached: string, shipped: readonly string[]): Promise<string | undefined> {
  const revision = await tutorialRevision(cached);
  for (const path of shipped) if ((await tutorialRevision(path)) > revision) return path;
  return undefined;
}

/** Of texts for different states of the tours, those with the higher revision are right. */
export const layoutRevision = (copy: unknown): number => numberOf(recordOf(copy).layout_revision) ?? 0;

export const tutorialRevision = (path: string): Promise<number> =>
  readJson(path).then(layoutRevision, () => 0);

export type CatalogFileMap = Record<KnownFile, LocalCopy>;

/** For all known files. What the code site has sent last goes before any other copy of its list. */
export async function resolveCatalogFileMap(places: CatalogPlaces): Promise<CatalogFileMap> {
  const copies = await Promise.all(
    Object.entries(KNOWN_FILES).map(async ([id, name]) => [id, await resolveLocalCatalogPath(places, name)]),
  );
  const files: CatalogFileMap = Object.fromEntries(copies);
  if (await isFile(places.codeSiteCache)) {
    files.qeb_codes = { path: places.codeSiteCache, source: "qeb_live_cache" };
  }
  return files;
}

export async function readCatalogJson(places: CatalogPlaces, fileName: string): Promise<CatalogFileReply> {
  const name = basename(fileName);
  const { path, source } = await resolveLocalCatalogPath(places, name);
  if (!path) return { ok: false, source, message: `${name} not found in cache or bundled seeds.` };
  try {
    return { ok: true, name, data: await readJson(path), source, path };
  } catch (error) {
    return { ok: false, source, path, message: messageOf(error) };
  }
}
