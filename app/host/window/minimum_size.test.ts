/*
 * Plays both the user and the window system for keepMinimumSize: each resize stores new bounds and
 * calls the registered listener, a mocked clock moves the time, and requests for a size are only
 * recorded.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WindowPlacement } from "../../desktop/desktop_window.ts";
import type { Rectangle } from "../../desktop/geometry.ts";
import { keepMinimumSize } from "./minimum_size.ts";

const place = (width: number, height: number): Rectangle => ({ x: 5, y: 5, width, height });

test("a window that is left too small gets its least size, but not against the window system", ({ mock }) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const asked: Rectangle[] = [];
  let bounds = place(900, 600);
  let resized = () => {};
  const resize = (width: number, height: number) => {
    bounds = place(width, height);
    resized();
  };
  keepMinimumSize({
    isOpen: () => true,
    mode: () => "normal",
    bounds: () => bounds,
    setBounds: async (least: Rectangle) => void asked.push(least),
    on(_event: string, listener: () => void) {
      resized = listener;
      return () => {};
    },
  } as unknown as WindowPlacement);

  // Each resize restarts the 1000 ms wait, so 900 ms pass three times without a request.
  for (const width of [400, 300, 200]) {
    resize(width, 300);
    mock.timers.tick(900);
  }
  assert.deepEqual(asked, [], "still in the user's hands");
  mock.timers.tick(100);
  assert.deepEqual(asked, [place(360, 360)]);

  // The window system would not have it.
  resize(200, 300);
  mock.timers.tick(1000);
  // The bounds are still those it last asked about, so it doesn't ask again.
  assert.equal(asked.length, 1);
  // The user had only paused.
  resize(900, 100);
  mock.timers.tick(1000);
  // 900 × 100 is a new size: the width stays, the height rises to 360.
  assert.deepEqual(asked.slice(1), [place(900, 360)]);
});
