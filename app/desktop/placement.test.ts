/*
 * Checks placementEvents against a table of window states before and after, without any browser.
 * Each row is compared with deepEqual, so the order of the events counts as much as their
 * presence: changes of mode, then "resize", then "move".
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WindowEvent, WindowMode } from "./desktop_window.ts";
import { placementEvents } from "./placement.ts";

const small = { x: 10, y: 10, width: 800, height: 600 };
const moved = { ...small, x: 20 };
const full = { x: 0, y: 0, width: 1920, height: 1080 };

/**
 * Mode and bounds before, the same after, then the events. Minimizing has no event of its own, so
 * with equal bounds its list is empty.
 */
const cases: [WindowMode, typeof small, WindowMode, typeof small, WindowEvent[]][] = [
  ["normal", small, "normal", small, []],
  ["normal", small, "normal", moved, ["move"]],
  ["normal", small, "maximized", full, ["maximize", "resize", "move"]],
  ["maximized", full, "normal", small, ["unmaximize", "resize", "move"]],
  ["maximized", full, "fullscreen", full, ["enter-fullscreen"]],
  ["fullscreen", full, "maximized", full, ["leave-fullscreen", "maximize"]],
  ["fullscreen", full, "normal", small, ["leave-fullscreen", "resize", "move"]],
  ["normal", small, "minimized", small, []],
];

test("two looks at a window tell what happened in between", () => {
  for (const [mode, bounds, nextMode, nextBounds, expected] of cases) {
    const events = placementEvents({ mode, bounds }, { mode: nextMode, bounds: nextBounds });
    assert.deepEqual(events, expected, `${mode} to ${nextMode}`);
  }
});
