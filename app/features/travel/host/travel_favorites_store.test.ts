import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeFavoritesPayload } from "./travel_favorites_store.ts";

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
      ...{ kind: "station", id: "B", world: "w".repeat(160), label: "B", ...notes },
      created_at: "2020-02-03",
    },
  });
});
