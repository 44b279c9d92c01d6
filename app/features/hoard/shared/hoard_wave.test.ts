import assert from "node:assert/strict";
import { test } from "node:test";
import {
  addActorToHoardWave,
  bumpHoardEntryCount,
  defaultHoardWave,
  type HoardWave,
  nextHoardWave,
} from "./hoard_wave.ts";

const newWave: HoardWave = {
  entries: [],
  distance: 900,
  spacing: 125,
  scale: 1,
  aggro: "passive",
  spawn_points: 6,
  burst: 2,
  stagger: 0.45,
  cleanup_loot: false,
};

test("whatever was stored reads as a wave", () => {
  const cases: [stored: unknown, read: Partial<HoardWave>][] = [
    [undefined, {}],
    [null, {}],
    [
      { distance: 300, stagger: "9", burst: "many" },
      { distance: 600, stagger: 5 },
    ],
    [{ distance: null }, { distance: 600 }],
    [
      { spacing: 0, scale: 99 },
      { spacing: 0, scale: 99 },
    ],
    [
      { aggro: " berserk ", cleanup_loot: true },
      { aggro: "berserk", cleanup_loot: true },
    ],
    [{ cleanup_loot: "true" }, {}],
    [
      { entries: [null, { actor_id: " A ", count: 0 }, { actor_id: "" }, { actor_id: "B", count: 99 }] },
      {
        entries: [
          { actor_id: "A", count: 1 },
          { actor_id: "B", count: 60 },
        ],
      },
    ],
    [{ actor_id: "A", count: 5 }, { entries: [{ actor_id: "A", count: 5 }] }],
  ];
  for (const [stored, read] of cases) {
    assert.deepEqual(defaultHoardWave(stored), { ...newWave, ...read }, JSON.stringify(stored));
  }
});

test("a new wave takes over the options of the one before, but not how far away it appears", () => {
  const before = defaultHoardWave({ actor_id: "A", distance: 2000, burst: 4, aggro: "attack_me" });
  assert.deepEqual(nextHoardWave(before), { ...newWave, burst: 4, aggro: "attack_me" });
});

/** "A5 B60" */
const waveOf = (text: string): HoardWave =>
  defaultHoardWave({
    entries: text.split(" ").map((entry) => ({ actor_id: entry[0], count: Number(entry.slice(1)) })),
  });
const textOf = ({ entries }: HoardWave): string =>
  entries.map(({ actor_id, count }) => actor_id + count).join(" ");

test("a wave takes 60 enemies of 12 kinds", () => {
  const twelve = "A1 B1 C1 D1 E1 F1 G1 H1 I1 J1 K1 L1";
  const cases: [before: string, actor: string, count: number, isTaken: boolean, after: string][] = [
    ["A55", "B", 10, true, "A55 B5"],
    ["A60", "B", 1, false, "A60"],
    ["A50 B10", "A", 5, true, "A50 B10"],
    ["A50 B5", "A", 20, true, "A55 B5"],
    ["A60 B5", "B", 5, false, "A60 B5"],
    [twelve, "M", 1, false, twelve],
    [twelve, "A", 1, true, twelve.replace("A1", "A2")],
    ["A1", "", 1, false, "A1"],
  ];
  for (const [before, actor, count, isTaken, after] of cases) {
    const wave = waveOf(before);
    const name = `${count} of "${actor}" to "${before}"`;
    assert.equal(addActorToHoardWave(wave, actor, count), isTaken, name);
    assert.equal(textOf(wave), after, name);
  }
});

test("an entry grows and shrinks by one, within the wave's room", () => {
  const cases: [before: string, change: 1 | -1, after: string][] = [
    ["A1 B1", 1, "A2 B1"],
    ["A1 B1", -1, "A1 B1"],
    ["A50 B10", 1, "A50 B10"],
    // Stored by hand: too many, but they can be made fewer.
    ["A50 B50", -1, "A49 B50"],
    ["A50 B50", 1, "A50 B50"],
  ];
  for (const [before, change, after] of cases) {
    const wave = waveOf(before);
    bumpHoardEntryCount(wave, "A", change);
    assert.equal(textOf(wave), after, `${change} to ${before}`);
  }
});
