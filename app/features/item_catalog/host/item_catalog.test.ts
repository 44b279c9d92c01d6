import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { after, test } from "node:test";
import { gunzipSync } from "node:zlib";
import { startCodeSite } from "../../../../practice/services/code_site.ts";
import { startLoopbackServer } from "../../../../practice/services/loopback_server.ts";
import { startRollSite } from "../../../../practice/services/roll_site.ts";
import { emptyPlaces, entryOf, put } from "../../../../test/catalog_files.ts";
import { whileScanned } from "../../../../test/while_scanned.ts";
import { PackedReply } from "../../../shared/packed_reply.ts";
import { rollSiteCacheFile } from "../../data_catalogs/host/index.ts";
import type { CodeCatalogReply } from "../shared/code_catalog.ts";
import { catalogJobs, type RunCatalogJob } from "./catalog_jobs.ts";
import { createItemCatalog } from "./item_catalog.ts";

const page = { sender: { id: 1 } };
const QEB = "Plovrin_qeb_codes.json";

/** Without a thread for each. */
const runJob: RunCatalogJob = async (name, ...args) =>
  (await (catalogJobs[name] as (...args: unknown[]) => unknown)(...args)) as never;

const unpack = (reply: unknown): CodeCatalogReply =>
  reply instanceof PackedReply
    ? JSON.parse(gunzipSync(Buffer.from(reply.packed, "base64")).toString())
    : (reply as CodeCatalogReply);

const published = '[{"code":"@Upublished"}]';

/** The code site, a place where a copy of its list is published, and the catalog that asks them. */
async function start() {
  const site = await startCodeSite();
  after(site.stop);
  const copies = await startLoopbackServer((_request, response) => response.end(published));
  after(copies.stop);
  const rolls = await startRollSite();
  after(rolls.stop);
  const places = emptyPlaces();
  let changes = 0;
  const { handlers, publishedImages, catalogNames, settleRolls, forget } = createItemCatalog({
    places,
    publishedManifest: `${copies.address}/manifest.json`,
    sites: {
      codeSite: site.address,
      rollSite: rolls.address,
      communityLibrary: "https://library.test",
    },
    runJob,
    pythonTools: { runExternalPythonJson: () => Promise.reject(new Error("Not here.")) },
    changed: () => changes++,
  });
  return {
    site,
    rolls,
    copies,
    places,
    publishedImages,
    settleRolls,
    forget,
    changes: () => changes,
    publish: (others: object, published_at = "") =>
      put(places.docsDataDir, "catalog_manifest.json", {
        published_at,
        files: [entryOf(QEB, published, { id: "qeb_codes", ...others })],
      }),
    refresh: async () => unpack(await whileScanned(() => handlers.refreshQebCatalog(page))),
    refreshRolls: async () => unpack(await whileScanned(() => handlers.refreshVazaridedCatalog(page))),
    namesOf: catalogNames,
    load: async () => unpack(await handlers.loadBl4Catalog(page)),
  };
}

test("the code site's codes are kept, and join the catalog at once", async () => {
  const { site, places, changes, refresh, load } = await start();
  const [first, second] = await Promise.all([refresh(), refresh()]);
  assert.ok(first.ok && second.ok);
  assert.deepEqual([first.refreshed, first.entries.length, changes()], [29, 29, 1]);
  assert.equal(first.cachePath, places.codeSiteCache);
  assert.deepEqual(first.entries, second.entries);

  for (const answer of ["error page", "empty"] as const) {
    const kept = readFileSync(places.codeSiteCache, "utf8");
    void site.answerNext("GET", answer);
    const refused = await refresh();
    assert.equal(refused.ok, false, answer);
    assert.equal(readFileSync(places.codeSiteCache, "utf8"), kept);
  }
  void site.answerNext("GET", "list after a warning");
  const garbled = await refresh();
  assert.ok(garbled.ok);
  assert.deepEqual(garbled.entries, first.entries, "what is known of the codes stays");
  assert.match(garbled.warnings.at(-1) ?? "", /^QEB has sent codes, but not what they are\./);

  const loaded = await load();
  assert.ok(loaded.ok);
  assert.deepEqual([loaded.counts.qeb, loaded.catalogSources?.qeb_codes], [29, "qeb_live_cache"]);
});

test("the code site's own picture of a code counts before the one that another list names", async () => {
  const { site, places, publishedImages, refreshRolls } = await start();
  const shownIn = async () => {
    const { screenshots } = await publishedImages();
    return Array.from(screenshots, ([serial, { image }]) => [serial, basename(image)]);
  };
  const at = (name: string) => `${site.address}/QEB/${name}`;
  put(places.resourceDir, "custom_bl4_codes.json", [
    { serial: "@U1", image: at("a.png") },
    { serial: "@U2", image: "https://elsewhere.test/QEB/a.png" },
    { serial: "@U3" },
  ]);
  assert.deepEqual(await shownIn(), [["@U1", "a.png"]]);

  const [folder, name] = [dirname(places.codeSiteCache), basename(places.codeSiteCache)];
  put(folder, name, { entries: [{ base85: "@U1", image: at("b.png") }, null] });
  assert.deepEqual(await shownIn(), [["@U1", "b.png"]]);
  put(folder, name, "[");
  await assert.rejects(shownIn());

  assert.ok((await refreshRolls()).ok);
  put(folder, name, "[]");
  const [[, card] = []] = (await publishedImages()).drawn;
  assert.deepEqual(
    [card?.source, card?.image.startsWith("https://rolls.zorv.localhost/")],
    ["Vazarided", true],
  );
});

test("whoever clears the lists waits for what the roll site sends, and for no silent code site", async () => {
  const { site, places, refresh, refreshRolls, settleRolls } = await start();
  const isAsked = site.answerNext("GET", "silence");
  const refreshed = refresh();
  await isAsked;
  const rollsRefreshed = refreshRolls();
  await settleRolls();
  assert.ok(existsSync(rollSiteCacheFile(places)), "it would be written after all was deleted");
  rmSync(rollSiteCacheFile(places));
  const given = await rollsRefreshed;
  assert.equal(given.ok && given.counts.vazarided, 16, "whoever has asked for them gets them");
  site.hangUp();
  assert.equal((await refreshed).ok, false);
});

test("codes are called what a list calls them, and nothing where none has a name for them", async () => {
  const { places, namesOf } = await start();
  const codes = [{ serial: "@U1", name: "Jam" }, { serial: "@U2" }, { serial: "@U3", name: "QEB Serial" }];
  put(places.resourceDir, "custom_bl4_codes.json", codes);
  assert.deepEqual(await namesOf(["@U1", "@U2", "@U3", "@U4"]), { "@U1": "Jam" });
  assert.deepEqual(await namesOf(7 as unknown as string[]), {});
});

test("a published copy stands in for the site, once it is what it should be, and never for newer codes", async () => {
  const { site, copies, places, publish, refresh } = await start();
  const refusal = `QEB refresh failed: HTTP 502 from ${site.address}/QEB/Borderlands4/codes/api.php?action=catalog`;
  const refreshWithoutSite = () => {
    void site.answerNext("GET", "error page");
    return refresh();
  };
  assert.deepEqual(await refreshWithoutSite(), { ok: false, message: refusal });
  publish({ sha256: createHash("sha256").update("another").digest("hex") });
  assert.match(
    (await refreshWithoutSite()).message ?? "",
    /^QEB snapshot size or SHA-256 verification failed\.$/,
  );
  assert.equal(existsSync(places.codeSiteCache), false);

  publish({});
  put(places.cache, QEB, [{ serial: "@Unewer" }]);
  assert.deepEqual(await refreshWithoutSite(), { ok: false, message: refusal });
  rmSync(join(places.cache, QEB));
  const copy = await refreshWithoutSite();
  assert.ok(copy.ok);
  assert.deepEqual([copy.refreshed, copy.source], [1, `${copies.address}/${QEB}`]);
  assert.deepEqual(copy.warnings.slice(-2), ["These codes are from a published copy.", refusal]);

  assert.ok((await refresh()).ok);
  assert.deepEqual(await refreshWithoutSite(), { ok: false, message: refusal });
  publish({}, "2999-01-01T00:00:00Z");
  assert.equal((await refreshWithoutSite()).ok, true, "it is the newer one by now");
});

test("the roll site's codes come first, and are sent only when they have changed", async () => {
  const { places, rolls, changes, load, refreshRolls } = await start();
  const [first] = await Promise.all([refreshRolls(), load()]);
  assert.ok(first.ok);
  assert.deepEqual([first.refreshed, first.unchanged, first.counts.vazarided, changes()], [16, false, 16, 1]);
  const drawn = first.entries.find(({ vazarided_card_url }) => vazarided_card_url);
  assert.ok(drawn);
  assert.equal(drawn.image_serial_hash, createHash("sha256").update(drawn.serial).digest("hex"));
  const picture = await fetch(drawn.image_url);
  assert.equal(picture.headers.get("Content-Type"), "image/jpeg");

  const again = await refreshRolls();
  assert.ok(again.ok);
  assert.deepEqual([again.refreshed, again.unchanged, changes(), rolls.copies.length], [16, true, 1, 2]);

  const kept = readFileSync(rollSiteCacheFile(places), "utf8");
  rolls.publish((catalog) => ({ ...catalog, counts: { ...catalog.counts, cards: 0 } }));
  assert.deepEqual(await refreshRolls(), { ok: false, message: "Incomplete Vazarided catalog snapshot." });
  assert.equal(readFileSync(rollSiteCacheFile(places), "utf8"), kept);

  writeFileSync(rollSiteCacheFile(places), "[");
  rolls.publish((catalog) => catalog);
  assert.ok((await refreshRolls()).ok);
  assert.equal(rolls.copies.at(-1), "");
});

test("the roll site is asked once in five minutes, and left alone when it wants to be", async (t) => {
  const { places, rolls, load, refreshRolls, forget } = await start();
  t.mock.timers.enable({ apis: ["Date"], now: Date.UTC(2025, 0, 1, 12) });
  rolls.refuse(429, "600");
  const loaded = await load();
  assert.ok(loaded.ok);
  assert.equal(loaded.warnings.at(-1), "Vazarided refresh failed: Vazarided refresh returned HTTP 429.");
  await load();

  t.mock.timers.tick(300_000);
  rolls.publish((catalog) => catalog);
  const paused = "Vazarided requested a pause until 2025-01-01T12:10:00.000Z.";
  assert.deepEqual(await refreshRolls(), { ok: false, message: paused });
  assert.equal(rolls.copies.length, 1);

  t.mock.timers.tick(300_000);
  const later = await load();
  assert.ok(later.ok);
  assert.deepEqual([later.counts.vazarided, rolls.copies.length], [16, 2]);

  // Whoever has cleared the lists gets them again at once.
  rmSync(rollSiteCacheFile(places));
  forget();
  const again = await load();
  assert.ok(again.ok);
  assert.equal(again.counts.vazarided, 16);
});
