import assert from "node:assert/strict";
import { basename, dirname } from "node:path";
import { test } from "node:test";
import { emptyPlaces, entryOf, put } from "../../../../test/catalog_files.ts";
import { whileScanned } from "../../../../test/while_scanned.ts";
import { KNOWN_FILES } from "./known_files.ts";
import { resolveCatalogFileMap } from "./local_copy.ts";
import { MANIFEST } from "./places.ts";

const NAME = KNOWN_FILES.item_pools;
const SHIPPED = '["shipped"]';
const DOWNLOADED = '["downloaded"]';

const cases: {
  name: string;
  /** The builds that the two manifests give; "none" for a manifest without the file. */
  builds: [shipped: string, downloaded: string];
  content?: string;
  source: "cache" | "bundled";
}[] = [
  { name: "no build: in any state", builds: ["", ""], content: "[]", source: "cache" },
  { name: "no build, and no manifest", builds: ["none", "none"], source: "cache" },
  { name: "an older build", builds: ["200", "100"], source: "bundled" },
  { name: "as new, though written otherwise", builds: ["0200", "200"], source: "cache" },
  { name: "newer by one, with 21 digits", builds: [`${"9".repeat(20)}8`, "9".repeat(21)], source: "cache" },
  { name: "altered", builds: ["100", "200"], content: "[]", source: "bundled" },
  { name: "in no manifest", builds: ["100", "none"], source: "bundled" },
];

for (const { name, builds, content = DOWNLOADED, source } of cases) {
  test(`a downloaded copy is in use or not: ${name}`, async () => {
    const places = emptyPlaces();
    const [shipped, downloaded] = builds;
    put(places.resourceDir, NAME, SHIPPED);
    put(places.cache, NAME, content);
    if (shipped !== "none") {
      put(places.docsDataDir, MANIFEST, { files: [entryOf(NAME, SHIPPED, { game_build: shipped })] });
    }
    if (downloaded !== "none") {
      put(places.cache, MANIFEST, { files: [entryOf(NAME, DOWNLOADED, { game_build: downloaded })] });
    }
    const { item_pools, travelmaps } = await whileScanned(() => resolveCatalogFileMap(places));
    assert.equal(item_pools.source, source);
    assert.deepEqual(travelmaps, { source: "missing" });
  });
}

test("what the code site has sent last goes before every copy of its list", async () => {
  const places = emptyPlaces();
  put(places.cache, KNOWN_FILES.qeb_codes, DOWNLOADED);
  put(dirname(places.codeSiteCache), basename(places.codeSiteCache), "[]");
  const { qeb_codes } = await resolveCatalogFileMap(places);
  assert.deepEqual(qeb_codes, { path: places.codeSiteCache, source: "qeb_live_cache" });
});
