import assert from "node:assert/strict";
import { basename, dirname } from "node:path";
import { test } from "node:test";
import { emptyPlaces, put } from "../../../../test/catalog_files.ts";
import { resolveCatalogFileMap } from "../../data_catalogs/host/index.ts";
import { loadBl4Catalog } from "./load_catalog.ts";

const page = "https://codes.test/QEB/Borderlands4/Codes.html";

/** Loads the lists that have these contents; a text stands for a broken file. */
async function load(
  shipped: Record<string, unknown>,
  downloaded: Record<string, unknown> = {},
  live?: string,
) {
  const places = emptyPlaces();
  for (const [name, content] of Object.entries(shipped)) put(places.resourceDir, name, content);
  for (const [name, content] of Object.entries(downloaded)) put(places.cache, name, content);
  if (live) put(dirname(places.codeSiteCache), basename(places.codeSiteCache), live);
  return loadBl4Catalog(
    { places, copies: await resolveCatalogFileMap(places), rollSite: "https://rolls.test" },
    page,
  );
}

const LOOTLEMON = "Plovrin_lootlemon_codes.json";
const QEB = "Plovrin_qeb_codes.json";
const CUSTOM = "custom_bl4_codes.json";

test("without any list the catalog is empty, and says why", async () => {
  const { ok, entries, counts, warnings } = await load({});
  assert.deepEqual([ok, entries, counts.merged], [true, [], 0]);
  assert.deepEqual(warnings, [`${LOOTLEMON} is not bundled.`, `${CUSTOM} is not bundled.`]);
});

test("lists of every form are read, and the next copy where one is broken", async () => {
  const { entries, counts, warnings } = await load(
    {
      [LOOTLEMON]: { one: { serial: "@U1" }, two: { serial: "@U2" }, note: "two codes" },
      [QEB]: [{ serial: "@U3" }, { serial: "no code" }],
      [CUSTOM]: { codes: [{ serial: "@U4" }] },
    },
    { [LOOTLEMON]: "null" },
    "[",
  );
  assert.deepEqual(
    entries.map(({ serial, source }) => [serial, source]),
    [
      ["@U1", "Lootlemon"],
      ["@U2", "Lootlemon"],
      ["@U3", "QEB"],
      ["@U4", "Custom Static"],
    ],
  );
  assert.deepEqual([counts.lootlemon, counts.qeb, counts.custom], [2, 2, 1]);
  assert.deepEqual(
    warnings.map((warning) => warning.replace(/:.*/, "")),
    ["qeb catalog could not be read", "cached QEB catalog could not be read"],
  );
});

test("a code of several lists is one entry, with what all of them say", async () => {
  const { entries, counts, filters } = await load({
    [LOOTLEMON]: [{ serial: "@U1", name: "First", tags: "a", rarity: "epic", url: "https://one.test/" }],
    [QEB]: [
      { serial: "@U1", name: "Second", tags: "b", listing: "Modded", votes: 7, brevane: "fail", level: 50 },
      { serial: "@u1", name: "No code" },
      { serial: "@U2", level: 5 },
    ],
    [CUSTOM]: [{ serial: "@U2", name: "Named here", url: "https://two.test/", level: 10 }],
  });
  assert.deepEqual([counts.merged, counts.duplicatesCollapsed, counts.multiSource], [2, 2, 2]);
  const [first, second] = entries;
  assert.deepEqual(
    [first?.name, first?.rarity, first?.listing, first?.classification, first?.brevane_validator],
    ["First", "Epic", "Lootlemon", "Modded", "FAIL"],
  );
  assert.deepEqual(first?.tags, ["a", "b", "lootlemon", "Modded", "qeb"]);
  assert.deepEqual(first?.catalog_parameters, { votes: 7 });
  assert.deepEqual(
    [first?.sources, first?.source_urls],
    [["Lootlemon", "QEB"], { Lootlemon: "https://one.test/" }],
  );
  assert.deepEqual([second?.name, second?.url, second?.item_level], ["Named here", "https://two.test/", 5]);
  assert.deepEqual([filters.levels, filters.rarities], [["5", "50"], ["Epic"]]);
});

test("two codes never share an id", async () => {
  const rows = [
    { id: "Item-1", serial: "@U1" },
    { id: "item 1", serial: "@U2" },
    { id: "item 2", serial: "@U3" },
  ];
  const { entries } = await load({ [LOOTLEMON]: rows, [CUSTOM]: [] });
  const ids = entries.map(({ id }) => id);
  assert.equal(new Set(ids).size, 3);
  assert.equal(ids[2], "lootlemon:item_2");
  const again = await load({ [LOOTLEMON]: rows.toReversed(), [CUSTOM]: [] });
  assert.deepEqual(again.entries.map(({ id }) => id).reverse(), ids);
});
