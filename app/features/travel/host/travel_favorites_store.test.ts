import assert from "node:assert/strict";
import { mkdirSync, renameSync, rmdirSync } from "node:fs";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { TravelFavorites } from "../shared/travel_favorites.ts";
import {
  favoritesFilePath,
  normalizeFavoritesPayload,
  travelFavoritesHandlers,
} from "./travel_favorites_store.ts";

const profile = temporaryFolder();

const now = new Date("2026-12-23T01:02:03.004Z");
const time = now.toISOString();

test("a favorite stands under its own kind and id, whatever its key was", () => {
  const long = "x".repeat(240);
  const cases: [rawKey: string, value: unknown, key: string | undefined][] = [
    ["MAP:Foo", "My map", "map:Foo"],
    ["anything", { kind: " Station ", id: " Game.Path/To:Stop-1 " }, "station:Game.Path/To:Stop-1"],
    ["map:Old", { kind: "station", id: "New" }, "station:New"],
    ["map: a:b ", { kind: "moon", id: "not valid" }, "map:a:b"],
    [`map:${long}`, null, `map:${long}`],
    [`map:${long}x`, {}, undefined],
    ["map:two words", {}, undefined],
    ["moon:Foo", {}, undefined],
    ["Foo", { kind: "map" }, undefined],
    ["map:", {}, undefined],
  ];
  for (const [rawKey, value, key] of cases) {
    const favorites = { [rawKey]: value, "map:Other": {} };
    const { data, warnings } = normalizeFavoritesPayload({ favorites }, now);
    assert.deepEqual(Object.keys(data.favorites), key ? [key, "map:Other"] : ["map:Other"]);
    assert.deepEqual(warnings, key ? [] : [`Skipped invalid travel favorite: ${rawKey}`]);
  }
});

test("only a station has a world", () => {
  const world = ` ${"w".repeat(200)}`;
  const favorites = { "map:A": { world, label: "Home" }, "station:B": { world, created_at: "2020-02-03" } };
  const { data } = normalizeFavoritesPayload({ favorites }, now);
  const notes = { note: "", created_at: time, updated_at: time };
  assert.deepEqual(data.favorites, {
    "map:A": { kind: "map", id: "A", world: "", label: "Home", ...notes },
    "station:B": {
      kind: "station",
      id: "B",
      world: "w".repeat(160),
      label: "B",
      ...notes,
      created_at: "2020-02-03",
    },
  });
});

test("of many saves in a row the last one alone stays", async () => {
  const { loadTravelFavorites, saveTravelFavorites } = travelFavoritesHandlers(profile);
  const page = { sender: { id: "hurried" } };
  await loadTravelFavorites(page);
  const saves: unknown[] = [];
  for (let turn = 1; turn <= 20; turn++) {
    const favorites = { [`map:${turn}`]: {} } as TravelFavorites["favorites"];
    saves.push(saveTravelFavorites(page, { version: 1, favorites }));
    // The one before still waits when the next one comes.
    await saves.at(-2);
  }
  await Promise.all(saves);
  assert.deepEqual(Object.keys((await loadTravelFavorites(page)).data.favorites), ["map:20"]);
});

test("a save keeps the favorites that its sender has not seen, and deletes those that it has", async () => {
  const { loadTravelFavorites, saveTravelFavorites } = travelFavoritesHandlers(profile);
  const page = { sender: { id: 1 } };
  const phone = { sender: { id: "mobile:1" } };
  const save = async (caller: typeof page | typeof phone, ...keys: string[]) => {
    const favorites = Object.fromEntries(keys.map((key) => [key, {}])) as TravelFavorites["favorites"];
    const reply = await saveTravelFavorites(caller, { version: 1, favorites });
    return reply.ok && Object.keys(reply.data.favorites);
  };
  await loadTravelFavorites(page);
  await loadTravelFavorites(phone);
  await save(phone, "map:Phone");
  assert.deepEqual(await save(page, "map:Page"), ["map:Page", "map:Phone"]);
  assert.deepEqual(await save(page, "map:Phone"), ["map:Phone"]);

  // Another program holds the file while the page starts, which then shows no favorites.
  const path = favoritesFilePath(profile);
  renameSync(path, `${path}.aside`);
  mkdirSync(path);
  assert.equal((await loadTravelFavorites(page)).ok, false);
  rmdirSync(path);
  renameSync(`${path}.aside`, path);
  assert.deepEqual(await save(page, "map:New"), ["map:New", "map:Phone"]);

  const { favorites } = (await loadTravelFavorites(page)).data;
  const renamed = { ...favorites["map:New"], label: "Home" } as (typeof favorites)[string];
  await loadTravelFavorites(phone);
  await saveTravelFavorites(phone, { version: 1, favorites: { ...favorites, "map:New": renamed } });
  await saveTravelFavorites(page, { version: 1, favorites: { "map:New": favorites["map:New"] ?? renamed } });
  assert.equal((await loadTravelFavorites(page)).data.favorites["map:New"]?.label, "Home");
});
