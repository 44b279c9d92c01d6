/** What is kept of the last refresh, and how it is told in a line. */

import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { DataCatalogRefreshResult, DataCatalogRefreshSummary } from "../shared/data_catalogs.ts";
import { readJson } from "./files.ts";
import { type CatalogPlaces, refreshStateFile } from "./places.ts";

const summarizeRefreshResult = ({
  ok,
  soft = false,
  offline = false,
  quiet,
  message,
  dataVersion = "",
  publishedAt = "",
  manifestUrl = "",
  updated = [],
  skipped = [],
  failed = [],
  warnings = [],
  checkedAt,
  cacheDir = "",
}: DataCatalogRefreshResult): DataCatalogRefreshSummary => ({
  ok,
  soft,
  offline,
  quiet,
  message,
  dataVersion,
  publishedAt,
  manifestUrl,
  updatedCount: updated.length,
  skippedCount: skipped.length,
  failedCount: failed.length,
  updated,
  skipped,
  failed,
  warnings,
  checkedAt,
  cacheDir,
});

export const writeRefreshState = (places: CatalogPlaces, result: DataCatalogRefreshResult): Promise<void> =>
  writeFileWhole(refreshStateFile(places), `${JSON.stringify(summarizeRefreshResult(result), null, 2)}\n`);

export async function loadRefreshState(places: CatalogPlaces): Promise<DataCatalogRefreshSummary | null> {
  const state = await readJson(refreshStateFile(places)).catch(() => null);
  return isRecord(state) ? (state as unknown as DataCatalogRefreshSummary) : null;
}

/** Another version may have written the summary, so that anything may be missing. */
export function formatDataCatalogStatusLine(summary: Partial<DataCatalogRefreshSummary> | null): string {
  if (!summary) return "Data catalogs not checked yet.";
  const { dataVersion, checkedAt, message = "", offline, quiet } = summary;
  const { updatedCount = 0, skippedCount = 0, failedCount = 0 } = summary;
  const version = dataVersion || "unknown";
  const when = checkedAt ? ` · last check ${checkedAt}` : "";
  const startup = quiet ? " (startup)" : "";
  const mode = offline ? " (offline/cached)" : startup;
  if (message.includes(version)) return `${message}${mode}${when}`;
  const counts = ` · updated ${updatedCount}, unchanged ${skippedCount}, failed ${failedCount}`;
  return `${version}${counts}${mode}${when}${message && ` — ${message}`}`;
}
