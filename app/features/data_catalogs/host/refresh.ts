/** Brings the cache up to date. Whatever fails, what was good before stays in use. */

import { mkdir } from "node:fs/promises";
import { messageOf } from "../../../shared/errors.ts";
import type { DataCatalogManifest, DataCatalogRefreshResult } from "../shared/data_catalogs.ts";
import { type Download, type FetchedManifest, fetchRemoteManifest } from "./download.ts";
import { loadBundledManifest, loadCachedManifest } from "./local_copy.ts";
import type { CatalogPlaces } from "./places.ts";
import { writeRefreshState } from "./refresh_state.ts";
import { updateFiles } from "./update_files.ts";

interface Refresh extends Download {
  /** In the order in which they are tried. */
  manifestUrls: readonly string[];
  /** Nobody has asked for it. */
  quiet: boolean;
}

type Outcome = Omit<DataCatalogRefreshResult, "quiet" | "checkedAt"> & { warnings: string[] };

export async function refreshRemoteDataCatalogs(refresh: Refresh): Promise<DataCatalogRefreshResult> {
  const { places, quiet, manifestUrls, progress } = refresh;
  const checkedAt = new Date().toISOString();
  await mkdir(places.cache, { recursive: true });
  progress({ phase: "manifest", message: "Fetching catalog manifest..." });
  const outcome = await fetchRemoteManifest(manifestUrls, refresh).then(
    (fetched) => withServer(fetched, refresh),
    (error) => withoutServer(places, messageOf(error)),
  );
  const result = { ...outcome, quiet, cacheDir: places.cache, checkedAt };
  await writeRefreshState(places, result).catch((error) => {
    if (!result.offline) result.warnings.push(`Could not write refresh state: ${messageOf(error)}`);
  });
  return result;
}

async function withServer({ manifest, address }: FetchedManifest, download: Download): Promise<Outcome> {
  const { updated, skipped, failed, warnings } = await updateFiles(manifest, download);
  const counts = Object.entries({ updated, unchanged: skipped, failed })
    .filter(([, files]) => files.length)
    .map(([name, files]) => `${name} ${files.length}`);
  return {
    ...versionOf(manifest),
    ok: failed.length === 0 || updated.length + skipped.length > 0,
    offline: false,
    soft: failed.length > 0,
    message: `Data catalogs ${manifest.data_version_label}: ${counts.join(", ") || "no files"}.`,
    manifestUrl: address,
    updated,
    skipped,
    failed,
    warnings,
  };
}

async function withoutServer(places: CatalogPlaces, reason: string): Promise<Outcome> {
  const cached = await loadCachedManifest(places);
  const manifest = cached ?? (await loadBundledManifest(places));
  const none = { offline: true, updated: [], failed: [] };
  if (!manifest) {
    const message = `Catalog refresh failed and no local manifest is available: ${reason}`;
    return { ...none, ok: false, message, skipped: [], warnings: [] };
  }
  const message = `Remote manifest unreachable (${reason.replace(/\.$/, "")}). Using ${cached ? "cached" : "bundled"} manifest.`;
  return {
    ...none,
    ...versionOf(manifest),
    ok: true,
    soft: true,
    message,
    manifestUrl: cached ? "cache" : "bundled",
    skipped: manifest.files.map(({ id }) => id),
    warnings: [message],
  };
}

const versionOf = (manifest: DataCatalogManifest) => ({
  manifest,
  dataVersion: manifest.data_version_label,
  publishedAt: manifest.published_at,
});
