import assert from "node:assert/strict";
import { test } from "node:test";
import { placeBeside, popoutWidth } from "./card_popout.ts";

test("a popout stands beside its picture, and all of it in the window", () => {
  const wide = { width: 1280, height: 820 };
  const narrow = { width: 700, height: 650 };
  type Case = [left: number, top: number, height: number, window: typeof wide, place: [number, number]];
  const cases: Case[] = [
    [100, 200, 500, wide, [342, 200]],
    [900, 200.4, 500, wide, [308, 200]],
    [500, 600, 500, wide, [350, 308]],
    [100, -50, 900, wide, [342, 12]],
    [300, 100, 500, narrow, [60, 100]],
    [0, 100, 500, { width: 400, height: 650 }, [12, 100]],
  ];
  for (const [left, top, height, window, place] of cases) {
    const found = placeBeside({ left, right: left + 230, top }, height, window);
    assert.deepEqual([found.left, found.top], place, `${left}, ${top}`);
  }
  assert.equal(popoutWidth({ width: 400, height: 650 }), 376);
});
