import assert from "node:assert/strict";
import { existsSync, readFileSync } from "node:fs";
import { after, beforeEach, test } from "node:test";
import { pathToFileURL } from "node:url";
import { isDeepStrictEqual } from "node:util";
import { startDownloadServer } from "../../../../practice/services/download_server.ts";
import { emptyPlaces, entryOf, put } from "../../../../test/catalog_files.ts";
import { until } from "../../../../test/until.ts";
import type { DataCatalogProgressEvent, DataCatalogRefreshResult } from "../shared/data_catalogs.ts";
import { createDataCatalogs, manifestUrls } from "./data_catalogs.ts";
import { readCatalogJson, resolveCatalogFileMap } from "./local_copy.ts";
import { type CatalogPlaces, cachedFile, cachedManifestFile, MANIFEST, refreshStateFile } from "./places.ts";

const CALL = { sender: { id: 1 } };
const OLD = '["old"]\n';
const NEW = '["new"]\n';

const server = await startDownloadServer(new Map());
after(server.stop);

let places: CatalogPlaces;
let events: DataCatalogProgressEvent[];
let results: DataCatalogRefreshResult[];

const catalogs = (
  urls = manifestUrls(places, server.address, { packaged: true, chosen: false }),
  patienceMs?: number,
) =>
  createDataCatalogs({
    places,
    manifestUrls: urls,
    progress: (event) => events.push(event),
    refreshed: (result) => results.push(result),
    othersDone: async () => {},
    cleared: () => {},
    ...(patienceMs && { patienceMs }),
  });

const refresh = (options = {}) => catalogs().handlers.refreshDataCatalogs(CALL, options);
const cached = (name: string) => readFileSync(cachedFile(places, name), "utf8");

beforeEach(() => {
  places = emptyPlaces();
  events = [];
  results = [];
  server.answers.clear();
  server.files.clear();
  server.files.set("shiny_serials.json", OLD).set("custom_bl4_codes.json", OLD);
});

test("a refresh takes what has changed, and tells of each step", async () => {
  const { ok, soft, message, updated } = await refresh({ quiet: true });
  assert.deepEqual([ok, soft, updated], [true, false, ["shiny_serials", "custom_bl4_codes"]]);
  assert.equal(message, "Data catalogs data-v1.0.0: updated 2.");

  server.files.set("shiny_serials.json", NEW);
  events = [];
  assert.equal((await refresh()).message, "Data catalogs data-v1.0.0: updated 1, unchanged 1.");
  assert.equal(cached("shiny_serials.json"), NEW);
  assert.deepEqual(
    events.map(({ phase, id, message }) => [phase, id, message].join()),
    [
      "manifest,,Fetching catalog manifest...",
      "file,shiny_serials,Checking shiny_serials (1/2)...",
      "download,shiny_serials,",
      "saved,shiny_serials,Updated shiny_serials",
      "file,custom_bl4_codes,Checking custom_bl4_codes (2/2)...",
    ],
  );
  assert.equal(results.length, 2);
  const { quiet, updatedCount } = JSON.parse(readFileSync(refreshStateFile(places), "utf8"));
  assert.deepEqual([quiet, updatedCount], [false, 1]);
});

test("a file that is not what the manifest says is asked for three times, and the old copy stays", async () => {
  await refresh();
  const before = readFileSync(cachedManifestFile(places), "utf8");
  server.files.set("shiny_serials.json", NEW);
  server.answers.set("shiny_serials.json", "falsified");
  events = [];
  const { ok, soft, failed, skipped } = await refresh();
  assert.deepEqual([ok, soft, skipped], [true, true, ["custom_bl4_codes"]]);
  assert.match(
    failed?.[0]?.message ?? "",
    /^sha256 mismatch for shiny_serials: expected \w{12}… got \w{12}…$/,
  );
  assert.deepEqual(
    events
      .filter(({ phase }) => phase === "download")
      .map(({ attempt, attemptHint }) => [attempt, attemptHint]),
    [
      [1, 1],
      [2, 2],
      [3, 3],
    ],
  );
  assert.equal(cached("shiny_serials.json"), OLD);
  assert.equal(readFileSync(cachedManifestFile(places), "utf8"), before);
});

test("a download that hangs holds up no other, and what has come meanwhile is in use", async () => {
  const NAME = "item_pools.json";
  server.files.set(NAME, OLD);
  await refresh();
  server.files.set(NAME, NEW).set("shiny_serials.json", NEW);
  server.answers.set("shiny_serials.json", "silent");
  const refreshing = catalogs(undefined, 50).handlers.refreshDataCatalogs(CALL);
  await until("the new pools are read", async () => {
    const reply = await readCatalogJson(places, NAME);
    return reply.ok && isDeepStrictEqual(reply.data, JSON.parse(NEW));
  });
  server.answers.clear();
  server.hangUp();
  assert.deepEqual((await refreshing).updated, ["item_pools", "shiny_serials"]);
});

test("what ships is not downloaded", async () => {
  put(places.appDir, "shiny_serials.json", OLD);
  const asked = server.asked.length;
  await refresh();
  assert.deepEqual(server.asked.slice(asked), [MANIFEST, "custom_bl4_codes.json"]);
  assert.equal(cached("shiny_serials.json"), OLD);
});

test("data from an older build of the game replaces nothing", async () => {
  const NAME = "item_pools.json";
  server.files.set(NAME, NEW);
  put(places.docsDataDir, MANIFEST, { files: [entryOf(NAME, OLD, { game_build: "99999999999999999999" })] });
  const { skipped, warnings } = await refresh();
  assert.deepEqual(skipped, ["item_pools"]);
  assert.match(warnings?.[0] ?? "", /^item_pools: remote game build 1000001 is older than/);
  assert.equal(existsSync(cachedFile(places, NAME)), false);
});

test("words for an older state of the tours replace nothing", async () => {
  const NAME = "tutorial_copy.json";
  put(places.docsDataDir, NAME, { layout_revision: 2 });
  server.files.set(NAME, '{"layout_revision":1}');
  assert.ok((await refresh()).skipped?.includes("tutorial_copy"));
  server.files.set(NAME, '{"layout_revision":3}');
  assert.ok((await refresh()).updated?.includes("tutorial_copy"));
});

test("without a server, the data at hand stays in use", async () => {
  server.answers.set(MANIFEST, 500);
  const outcome = async () => {
    const { ok, offline, message, manifestUrl, skipped } = await refresh({ retries: 0 });
    return [ok, offline, message.replace(server.address, ""), manifestUrl, skipped];
  };
  const reason = `HTTP 500 from /zorv-data/${MANIFEST}`;
  assert.deepEqual(await outcome(), [
    false,
    true,
    `Catalog refresh failed and no local manifest is available: ${reason}`,
    undefined,
    [],
  ]);
  put(places.docsDataDir, MANIFEST, { files: [entryOf("a.json", OLD)] });
  const unreachable = `Remote manifest unreachable (${reason}).`;
  assert.deepEqual(await outcome(), [true, true, `${unreachable} Using bundled manifest.`, "bundled", ["a"]]);
  put(places.cache, MANIFEST, { files: [entryOf("b.json", OLD)] });
  assert.deepEqual(await outcome(), [true, true, `${unreachable} Using cached manifest.`, "cache", ["b"]]);

  put(places.cache, "login.html", "<!doctype html>");
  const page = pathToFileURL(cachedFile(places, "login.html")).href;
  const { message } = await catalogs([page]).handlers.refreshDataCatalogs(CALL);
  assert.match(message, /^Remote manifest unreachable \(something else has answered, such as /);
});

test("a run from source has its own manifest, and hears a server that was named", async () => {
  put(places.docsDataDir, MANIFEST, { files: [entryOf("own.json", OLD)] });
  put(places.docsDataDir, "own.json", OLD);
  const refreshFromSource = (chosen: boolean) =>
    catalogs(manifestUrls(places, server.address, { packaged: false, chosen })).handlers.refreshDataCatalogs(
      CALL,
      { retries: 0 },
    );
  assert.ok((await refreshFromSource(true)).manifestUrl?.startsWith(server.address));
  assert.ok((await refreshFromSource(false)).manifestUrl?.startsWith("file:"));
  assert.equal(cached("own.json"), OLD);

  server.answers.set(MANIFEST, 500);
  const { offline, message } = await refreshFromSource(true);
  assert.equal(offline, true);
  assert.match(message, /^Remote manifest unreachable/);
});

test("clearing waits for a refresh, and leaves nothing but what ships", async () => {
  put(places.resourceDir, "shiny_serials.json", NEW);
  const { handlers } = catalogs();
  const refreshing = handlers.refreshDataCatalogs(CALL);
  const { ok, fileCount, message } = await handlers.clearDataCatalogCache(CALL);
  assert.equal((await refreshing).updated?.length, 2);
  assert.deepEqual([ok, fileCount], [true, 0]);
  assert.equal(message, "Downloaded catalog cache cleared. Saved settings were not changed.");
  assert.equal((await resolveCatalogFileMap(places)).shiny_serials.source, "bundled");
});

test("clearing does not wait for a server that has fallen silent", async () => {
  for (const silent of [MANIFEST, "shiny_serials.json"]) {
    server.answers.clear();
    server.answers.set(silent, "silent");
    const { handlers } = catalogs(undefined, 50);
    const asked = server.asked.length;
    const refreshing = handlers.refreshDataCatalogs(CALL);
    while (!server.asked.slice(asked).includes(silent)) await new Promise(setImmediate);
    assert.equal((await handlers.clearDataCatalogCache(CALL)).fileCount, 0);
    const { message, failed } = await refreshing;
    assert.match(message + JSON.stringify(failed), /The catalog cache was cleared meanwhile/);
    assert.equal(server.asked.slice(asked).filter((name) => name === silent).length, 1);
  }
});
