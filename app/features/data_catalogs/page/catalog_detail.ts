import type { DataCatalogStatus } from "../shared/data_catalogs.ts";

/** How the data is, in a line. */
export function catalogDetail({
  lastRefresh,
  cachedManifest,
  bundledManifest,
  cachedCount,
  knownFileCount,
}: DataCatalogStatus): string {
  // Without the server, what the player wants to know is which data he has.
  if (lastRefresh?.offline) return lastRefresh.message;
  const { dataVersion, checkedAt, updatedCount = 0, skippedCount = 0, failedCount = 0 } = lastRefresh ?? {};
  const manifest = cachedManifest ?? bundledManifest;
  return [
    `Version ${dataVersion || manifest?.data_version_label || "unknown"}`,
    checkedAt && `last check ${new Date(checkedAt).toLocaleString()}`,
    `updated ${updatedCount}`,
    `unchanged ${skippedCount}`,
    `failed ${failedCount}`,
    `cache ${cachedCount}/${knownFileCount}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
