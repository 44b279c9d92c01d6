import assert from "node:assert/strict";
import { test } from "node:test";
import { emptyPlaces, put } from "../../../../test/catalog_files.ts";
import { dataFileHandlers } from "./data_files.ts";

const CALL = { sender: { id: 1 } };

test("the page reads the data files that it is meant to read, and falls back to what ships", async () => {
  const places = emptyPlaces();
  const { readResourceJson, readDevSpawnerCatalog } = dataFileHandlers(places);
  const read = async (name: string) => {
    const { ok, data, source, message } = await readResourceJson(CALL, name);
    return ok ? [data, source] : message;
  };
  put(places.resourceDir, "item_pools.json", ["shipped"]);
  put(places.resourceDir, "version_info.json", { game_build: "1" });
  put(places.appDir, "dev_spawner_catalog.json", ["actors"]);
  put(places.cache, "version_info.json", "never read");

  assert.deepEqual(await read("../other/item_pools.json"), [["shipped"], "bundled"]);
  assert.deepEqual(await read("version_info.json"), [{ game_build: "1" }, "bundled"]);
  assert.equal(
    await read("Plovrin_lootlemon_codes.json"),
    "Resource is not allowlisted: Plovrin_lootlemon_codes.json",
  );
  assert.match(String(await read("travelstations.json")), /ENOENT/);

  put(places.cache, "item_pools.json", ["downloaded"]);
  assert.deepEqual(await read("item_pools.json"), [["downloaded"], "cache"]);
  put(places.cache, "item_pools.json", '["cut o');
  put(places.cache, "dev_spawner_catalog.json", '["cut o');
  assert.deepEqual(await read("item_pools.json"), [["shipped"], "bundled"]);
  assert.deepEqual((await readDevSpawnerCatalog(CALL)).data, ["actors"]);
});

test("the words of the tours come from the copy with the highest revision, and only in the known kind", async () => {
  const places = emptyPlaces();
  const { getTutorialCopy } = dataFileHandlers(places);
  const NAME = "tutorial_copy.json";
  assert.deepEqual(await getTutorialCopy(CALL), {
    ok: false,
    source: "missing",
    message: "tutorial_copy.json not found.",
  });

  put(places.cache, NAME, { layout_revision: 2, layout: "Classic", tours: { main: [] } });
  const downloaded = await getTutorialCopy(CALL);
  assert.equal(downloaded.source, "cache");
  assert.deepEqual(downloaded.data, {
    schema_version: 1,
    kind: "json_copy",
    min_app_version: "",
    layout: "",
    layout_revision: 2,
    notes: "",
    tours: { main: [] },
  });

  put(places.resourceDir, NAME, { layout_revision: 3, kind: "script" });
  const newer = await getTutorialCopy(CALL);
  assert.equal(newer.source, "bundled");
  assert.equal(newer.message, "Unsupported tutorial copy kind: script");
  put(places.resourceDir, NAME, { layout_revision: 1 });
  assert.equal((await getTutorialCopy(CALL)).source, "cache");
});
