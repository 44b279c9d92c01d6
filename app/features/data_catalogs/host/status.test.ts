import assert from "node:assert/strict";
import { test } from "node:test";
import { emptyPlaces, entryOf, put } from "../../../../test/catalog_files.ts";
import type { DataCatalogRefreshSummary } from "../shared/data_catalogs.ts";
import { MANIFEST } from "./places.ts";
import { formatDataCatalogStatusLine } from "./refresh_state.ts";
import { getDataCatalogStatus } from "./status.ts";

test("the status tells of each file, and in a line of all", async () => {
  const places = emptyPlaces();
  const nothing = await getDataCatalogStatus(places);
  assert.equal(
    nothing.statusLine,
    "unknown · updated 0, unchanged 0, failed 0 — No data catalog manifest found yet.",
  );
  assert.deepEqual([nothing.lastRefresh, nothing.bundledManifest, nothing.knownFileCount], [null, null, 10]);

  put(places.docsDataDir, MANIFEST, { data_version: "3", files: [entryOf("a.json", "")] });
  put(places.resourceDir, "item_pools.json", "[1]");
  put(places.cache, "item_pools.json", "[1, 2]");
  const { statusLine, files } = await getDataCatalogStatus(places);
  assert.equal(statusLine, "Local data-v3 available (1 cached file(s)).");
  const { cached, bytes, resolvedSource } = files.item_pools ?? {};
  assert.deepEqual([cached, bytes, resolvedSource], [true, 6, "cache"]);
});

const lines: [Partial<DataCatalogRefreshSummary> | null, string][] = [
  [null, "Data catalogs not checked yet."],
  [
    { dataVersion: "v3", message: "Data catalogs v3: updated 1.", quiet: true, checkedAt: "now" },
    "Data catalogs v3: updated 1. (startup) · last check now",
  ],
  [
    {
      dataVersion: "v3",
      message: "No server.",
      quiet: true,
      offline: true,
      skippedCount: 2,
      checkedAt: "now",
    },
    "v3 · updated 0, unchanged 2, failed 0 (offline/cached) · last check now — No server.",
  ],
];

test("the last refresh in a line", () => {
  for (const [summary, line] of lines) assert.equal(formatDataCatalogStatusLine(summary), line);
});
