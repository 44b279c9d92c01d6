import assert from "node:assert/strict";
import { test } from "node:test";
import { placeBeside } from "./placement.ts";

test("the card stands beside what it is about, and covers none of it", () => {
  const card = { width: 440, height: 300 };
  const wide = { width: 1280, height: 800 };
  const small = { width: 900, height: 650 };
  type Numbers = [left: number, top: number, width: number, height: number];
  const cases: [target: Numbers, view: typeof wide, card: string, frame?: string][] = [
    // Below, above, to the right, to the left.
    [[100, 100, 200, 40], wide, "100,156"],
    [[100, 700, 200, 40], wide, "100,384"],
    [[16, 50, 300, 700], wide, "332,50"],
    [[900, 50, 380, 700], wide, "444,50"],
    // At the right edge it moves into the window.
    [[860, 10, 30, 30], small, "444,56"],
    // Of what fills the window, the upper part is seen.
    [[200, 100, 684, 900], small, "216,334", "200,100,684,218"],
    [[200, -300, 684, 500], small, "200,216", "200,0,684,200"],
  ];
  for (const [[left, top, width, height], view, place, frame] of cases) {
    const placed = placeBeside({ left, top, width, height }, card, view);
    assert.equal(`${placed?.card.left},${placed?.card.top}`, place);
    if (frame) assert.equal(Object.values({ left, top, width, height, ...placed?.frame }).join(), frame);
  }
  assert.equal(
    placeBeside({ left: 0, top: 0, width: 400, height: 400 }, card, { width: 400, height: 400 }),
    undefined,
  );
});
