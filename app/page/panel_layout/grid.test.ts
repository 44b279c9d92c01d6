import assert from "node:assert/strict";
import { test } from "node:test";
import { aimOf, besideOthers, compact, type Place, roomFor, settle } from "./grid.ts";

/** Side by side at the top, and a wide one below both. */
const place = (name: string, x: number, y: number, w: number, h: number) => ({ name, x, y, w, h, z: 10 });
const left = place("left", 0, 0, 24, 10);
const right = place("right", 24, 0, 24, 8);
const below = place("below", 0, 12, 48, 5);

const rowsAre =
  (rows: Record<string, number>) =>
  ({ name, h }: Place & { name: string }) =>
    rows[name] ?? h;
const places = (items: readonly Place[]) => items.map(({ x, y, w, h }) => [x, y, w, h].join());

test("what stands below a panel keeps its distance when that one grows or shrinks", () => {
  const cases: [rows: Record<string, number>, y: number][] = [
    [{}, 12],
    [{ left: 20 }, 22],
    [{ left: 4 }, 8],
    // The other one is in the way then.
    [{ right: 30 }, 30],
  ];
  for (const [rows, y] of cases) {
    const settled = settle([below, left, right], rowsAre(rows));
    assert.equal(settled[0]?.y, y, JSON.stringify(rows));
  }
});

test("what overlaps does so on purpose, and stays where it is", () => {
  const onTop = place("top", 4, 6, 20, 10);
  assert.equal(settle([left, onTop], rowsAre({ left: 40 }))[1]?.y, 6);
});

test("a panel that showed nothing appears below whatever has come into its place", () => {
  const result = place("result", 0, 14, 48, 0);
  assert.equal(settle([result, below], rowsAre({ result: 6 }))[0]?.y, 17);
});

test("compacted, nothing overlaps, nothing floats, and everything keeps its columns", () => {
  const onTop = place("top", 4, 6, 20, 10);
  assert.deepEqual(places(compact([below, onTop, left, right])), [
    "0,20,48,5",
    "4,10,20,10",
    "0,0,24,10",
    "24,0,24,8",
  ]);
});

test("a new panel finds the highest free place that is wide enough", () => {
  const cases: [w: number, place: string][] = [
    [24, "24,8,24,4"],
    [12, "24,8,12,4"],
    [48, "0,17,48,4"],
  ];
  for (const [w, expected] of cases) {
    assert.deepEqual(places([roomFor([left, right, below], { w, h: 4 })]), [expected]);
  }
});

test("a panel joins what it is aimed at or covers nearly half of", () => {
  const others = [left, { ...right, z: 11 }];
  const cases: [dragged: [number, number, number, number], pointer: [number, number], aim?: string][] = [
    [[30, 30, 12, 8], [12, 5], "left"],
    // At the lower edge of one, and away from both.
    [
      [30, 30, 12, 8],
      [1, 9],
    ],
    [[20, 0, 12, 8], [1, 9], "right"],
    [[16, 0, 12, 8], [1, 9], "left"],
    [
      [18, 7, 12, 8],
      [20, 9],
    ],
  ];
  for (const [[x, y, w, h], [px, py], aim] of cases) {
    const found = aimOf(others, { x, y, w, h }, { x: px, y: py });
    assert.equal(found?.name, aim, JSON.stringify([x, y, px, py]));
  }
});

test("dropped onto the edge of another one, a panel comes to stand beside it", () => {
  const cases: [dropped: string, stands: string][] = [
    ["0,9,24,6", "0,10,24,6"],
    ["22,20,20,4", "22,20,20,4"],
    // Far enough to be meant.
    ["0,5,24,6", "0,5,24,6"],
  ];
  for (const [dropped, stands] of cases) {
    const [x = 0, y = 0, w = 0, h = 0] = dropped.split(",").map(Number);
    assert.deepEqual(places([besideOthers({ x, y, w, h }, [left])]), [stands]);
  }
});
