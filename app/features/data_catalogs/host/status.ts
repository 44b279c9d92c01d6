import { stat } from "node:fs/promises";
import type {
  CatalogFileStatus,
  DataCatalogManifest,
  DataCatalogRefreshSummary,
  DataCatalogStatus,
  ManifestSummary,
} from "../shared/data_catalogs.ts";
import { digestOf, isFile } from "./files.ts";
import { KNOWN_FILES, type KnownFile } from "./known_files.ts";
import {
  type LocalCopy,
  loadBundledManifest,
  loadCachedManifest,
  resolveCatalogFileMap,
} from "./local_copy.ts";
import { type CatalogPlaces, cachedFile } from "./places.ts";
import { formatDataCatalogStatusLine, loadRefreshState } from "./refresh_state.ts";

export async function getDataCatalogStatus(places: CatalogPlaces): Promise<DataCatalogStatus> {
  const cachedManifest = await loadCachedManifest(places);
  const bundledManifest = await loadBundledManifest(places);
  const lastRefresh = await loadRefreshState(places);
  const copies = await resolveCatalogFileMap(places);
  const files: Record<string, CatalogFileStatus> = {};
  for (const [id, name] of Object.entries(KNOWN_FILES)) {
    files[id] = await fileStatus(places, name, copies[id as KnownFile]);
  }
  const cachedCount = Object.values(files).filter(({ cached }) => cached).length;
  const summary = lastRefresh ?? neverRefreshed(cachedCount, cachedManifest ?? bundledManifest);
  return {
    ok: true,
    cacheDir: places.cache,
    cachedCount,
    knownFileCount: Object.keys(KNOWN_FILES).length,
    lastRefresh,
    statusLine: formatDataCatalogStatusLine(summary),
    cachedManifest: inShort(cachedManifest),
    bundledManifest: inShort(bundledManifest),
    files,
  };
}

async function fileStatus(
  places: CatalogPlaces,
  fileName: string,
  { path: resolvedPath, source }: LocalCopy,
): Promise<CatalogFileStatus> {
  const path = cachedFile(places, fileName);
  const cached = await isFile(path);
  return {
    fileName,
    cached,
    resolvedSource: source,
    resolvedPath: resolvedPath ?? null,
    path: cached ? path : null,
    bytes: await stat(path).then(
      ({ size }) => size,
      () => 0,
    ),
    sha256: await digestOf(path),
  };
}

const neverRefreshed = (
  cachedCount: number,
  manifest?: DataCatalogManifest,
): Partial<DataCatalogRefreshSummary> => ({
  dataVersion: manifest?.data_version_label ?? "",
  message: manifest
    ? `Local ${manifest.data_version_label} available (${cachedCount} cached file(s)).`
    : "No data catalog manifest found yet.",
});

const inShort = (manifest: DataCatalogManifest | undefined): ManifestSummary | null =>
  manifest
    ? {
        data_version: manifest.data_version,
        data_version_label: manifest.data_version_label,
        published_at: manifest.published_at,
        file_count: manifest.files.length,
      }
    : null;
