import assert from "node:assert/strict";
import { test } from "node:test";
import {
  type Arrangement,
  bringToFront,
  detach,
  hide,
  itemOf,
  itemWith,
  show,
  stackOnto,
} from "./arrangement.ts";
import { settle } from "./grid.ts";

/** One below the other, and one beside them. */
const start: Arrangement = {
  items: [
    itemOf("a", { x: 0, y: 0, w: 24, h: 10 }),
    itemOf("b", { x: 0, y: 10, w: 24, h: 10 }),
    itemOf("c", { x: 0, y: 20, w: 24, h: 10 }),
    itemOf("d", { x: 24, y: 0, w: 16, h: 10 }),
  ],
  hidden: [],
};

/** Panel, column, row and width of each place. */
const read = ({ items }: Arrangement) =>
  items.map(({ panels, x, y, w }) => [panels.join("+"), x, y, w].join()).sort();

test("a panel that was hidden comes back to where it was, and the others with it", () => {
  const without = hide(start, "b");
  assert.deepEqual(read(without), ["a,0,0,24", "c,0,10,24", "d,24,0,16"]);
  assert.deepEqual(read(show(without, "b", { w: 12, h: 4 })), read(start));
});

test("a panel that was hidden in a stack comes back to its place there", () => {
  const stacked = stackOnto(stackOnto(start, "b", "a"), "c", "a");
  const shown = show(hide(stacked, "b"), "b", { w: 12, h: 4 });
  assert.deepEqual(read(shown), read(stacked));
  assert.equal(itemWith(shown, "b")?.active, "b");
  const hidden = ["a", "c", "b"].reduce(hide, stacked);
  for (const order of [
    ["a", "b", "c"],
    ["c", "a", "b"],
  ]) {
    const back = order.reduce((now, panel) => show(now, panel, { w: 12, h: 4 }), hidden);
    assert.deepEqual(
      read(back).map((place) => place.split(",")[0]?.split("+").sort().join()),
      ["a,b,c", "d"],
    );
  }
  // One that was pulled out since has a place of its own.
  const apart = detach(hide(stacked, "a"), "b", { x: 24, y: 10 });
  assert.deepEqual(read(show(hide(apart, "b"), "b", { w: 12, h: 4 })), read(apart));
});

test("stacks are joined whole, and panels leave them one by one", () => {
  const stacked = stackOnto(stackOnto(start, "c", "b"), "b", "d");
  assert.deepEqual(read(stacked), ["a,0,0,24", "d+b+c,24,0,16"]);
  assert.equal(itemWith(stacked, "d")?.active, "b");
  assert.equal(stackOnto(stacked, "b", "d"), stacked);

  const freed = detach(detach(stacked, "b"), "c", { x: 0, y: 30 });
  assert.deepEqual(read(freed), ["a,0,0,24", "b,28,0,16", "c,0,30,16", "d,24,0,16"]);
  assert.equal(detach(freed, "d"), freed);
});

test("a panel that leaves its stack takes along the room that only it needed", () => {
  const rows: Readonly<Record<string, number>> = { a: 10, b: 30, c: 10 };
  const settled = (now: Arrangement): Arrangement => ({
    ...now,
    items: settle(now.items, ({ panels, ownHeight }) =>
      ownHeight ? ownHeight : Math.max(...panels.map((panel) => rows[panel] ?? 0)),
    ),
  });
  const below = (ownHeight?: number) => {
    const h = ownHeight ?? 30;
    const stack = {
      ...itemOf("a", { x: 32, y: 0, w: 16, h }),
      panels: ["a", "b"],
      ...(ownHeight && { ownHeight }),
    };
    const now = { items: [stack, itemOf("c", { x: 32, y: h + 2, w: 16, h: 10 })], hidden: [] };
    return (place?: { x: number; y: number }) => settled(detach(now, "b", place, settled));
  };
  assert.deepEqual(read(below()({ x: 32, y: 1 })), ["a,32,0,16", "b,32,1,16", "c,32,12,16"]);
  // As high as the player wanted the stack, it pushes nothing away either.
  const sized = below(20)();
  assert.deepEqual(read(sized), ["a,32,0,16", "b,32,3,16", "c,32,22,16"], "the stack's title is to be seen");
  assert.equal(itemWith(sized, "b")?.h, 20);
});

test("there is always a next panel in front", () => {
  let now = start;
  for (let turn = 0; turn < 2000; turn++) now = bringToFront(now, turn % 2 ? "a" : "b");
  const z = (panel: string) => itemWith(now, panel)?.z ?? 0;
  assert.ok(z("a") > z("b") && z("b") > z("c") && z("a") <= 900);
});
