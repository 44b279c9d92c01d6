import assert from "node:assert/strict";
import { test } from "node:test";
import { hoardPlanPayload, normalizeHoardHarvestedPoints, readHoardPlan } from "./hoard_plan.ts";
import { defaultHoardWave } from "./hoard_wave.ts";

test("a plan is read as it was stored, and always has a wave", () => {
  const point = { x: 1, y: 2, z: 3 };
  const empty = {
    waves: [defaultHoardWave()],
    selected_index: 0,
    arena_station: "here",
    harvested_points: [],
  };
  const waves = [{ actor_id: "A", count: 5 }, null];
  const cases: [stored: unknown, read: object][] = [
    [{}, {}],
    ["text", {}],
    [{ waves: [], selected_index: 3 }, {}],
    [
      { waves, selected_index: 7 },
      { waves: waves.map(defaultHoardWave), selected_index: 1 },
    ],
    [{ waves, selected_index: "0.7" }, { waves: waves.map(defaultHoardWave) }],
    [
      { arena_station: " Tower ", harvested_points: [point] },
      { arena_station: "Tower", harvested_points: [point] },
    ],
  ];
  for (const [stored, read] of cases) {
    assert.deepEqual(readHoardPlan(stored), { ...empty, ...read }, JSON.stringify(stored));
  }
});

test("the game gets as many enemies as it takes, and no size of 0", () => {
  const entries = Array.from({ length: 15 }, (_, at) => ({ actor_id: `A${at}`, count: at ? 10 : 1 }));
  const waves = [{ entries, spacing: 0, scale: 0, aggro: "berserk" }, {}].map(defaultHoardWave);
  const sent = hoardPlanPayload({ arena_station: "", harvested_points: [], waves });
  assert.equal(sent.arena_station, "here");
  assert.deepEqual(
    sent.waves[0]?.entries.map(({ count }) => count),
    [1, 10, 10, 10, 10, 10, 9],
  );
  assert.deepEqual(sent.waves[0], {
    ...defaultHoardWave({ aggro: "berserk" }),
    entries: sent.waves[0]?.entries,
  });
  assert.deepEqual(sent.waves[1], defaultHoardWave());
  assert.equal(waves[0]?.entries.length, 15, "the plan itself stays whole");
});

test("only whole points count, and the first eight of them", () => {
  const point = { x: 1.5, y: "-2", z: 0 };
  const read = { x: 1.5, y: -2, z: 0 };
  assert.deepEqual(normalizeHoardHarvestedPoints([{ x: 1, y: 2 }, null, { ...point, z: null }, point]), [
    read,
  ]);
  assert.deepEqual(normalizeHoardHarvestedPoints(Array(9).fill(point)), Array(8).fill(read));
  assert.deepEqual(normalizeHoardHarvestedPoints({ 0: point }), []);
});
