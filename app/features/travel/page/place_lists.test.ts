import assert from "node:assert/strict";
import { test } from "node:test";
import { findMaps, findStations } from "./place_lists.ts";

const dock = { station: "A_P.Dock", world: "A_P", category: "Fast Travel", display_name: "Mirror Dock" };
const boss = { station: "A_P.Boss", world: "A_P", category: "Boss", station_name: "Old Brine" };
const far = { station: "B_P.Dock", world: "B_P", station_key: "b_p_dock" };
const stations = [dock, boss, far];

test("places are found by all that is known of them, stations also by their map", () => {
  const cases: [map: string, search: string, found: unknown[]][] = [
    ["", "", stations],
    ["A_P", "", [dock, boss]],
    ["", "DOCK", [dock, far]],
    ["A_P", "dock", [dock]],
    ["", "b_p", [far]],
    ["", "boss a_p.boss old br", [boss]],
    ["", "dock mirror", []],
    ["C_P", "", []],
  ];
  for (const [map, search, found] of cases) {
    assert.deepEqual(findStations(stations, map, search), found, `${map}: ${search}`);
  }
  const maps = [{ map: "A_P", mappath: "/Game/Raid/A_P" }, { display_name: "Raiders' Rest" }, {}];
  assert.deepEqual(findMaps(maps, "raid"), maps.slice(0, 2));
});
