/*
 * Checks the way of a window's place from the saved file back to the screen, and the writing of
 * that file. Most cases write a file, read it with readSavedWindow and fit the result to made-up
 * displays with restoreWindow. The last test saves to a real folder, first with success and then
 * against a path that can't be written.
 */
import assert from "node:assert/strict";
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import type { Display, Rectangle } from "../../desktop/geometry.ts";
import {
  centredOn,
  clampWindowOpacity,
  defaultWindowSizeForDisplay,
  readSavedWindow,
  restoreWindow,
  saveWindowState,
} from "./window_state.ts";

const folder = temporaryFolder();

/**
 * The system's bar takes the lowest 40 pixels, so bounds and work area differ and a test can tell
 * which of them counts.
 */
const display = (x: number, y: number, width: number, height: number, primary = false): Display => ({
  bounds: { x, y, width, height },
  workArea: { x, y, width, height: height - 40 },
  primary,
});
const left = display(-2560, 0, 2560, 1440);
const main = display(0, 0, 1920, 1080, true);

/**
 * Text is written as it stands, so that a case can also hold broken JSON.
 */
const restored = async (saved: unknown, displays = [left, main]) => {
  const path = join(folder, "restored.json");
  writeFileSync(path, typeof saved === "string" ? saved : JSON.stringify(saved));
  return restoreWindow(await readSavedWindow(path), displays);
};

test("the default size leaves room on small displays", () => {
  // Width is 72% and height 85% of the work area, rounded down, then held between 360 and 1280 ×
  // 820. 1280 × 680 gives 921.6 and 578; 480 × 400 gives 345 and 340, both raised to 360. An area
  // of 0 × 0 is taken as 1280 × 820, hence 921 × 697.
  const sizes: [work: [number, number], size: [number, number]][] = [
    [
      [1920, 1040],
      [1280, 820],
    ],
    [
      [1280, 680],
      [921, 578],
    ],
    [
      [480, 400],
      [360, 360],
    ],
    [
      [0, 0],
      [921, 697],
    ],
  ];
  for (const [[workWidth, workHeight], [width, height]] of sizes) {
    // The 40 pixels make up for the bar, so the work area is exactly the size in the case.
    const only = display(0, 0, workWidth, workHeight + 40, true);
    assert.deepEqual(defaultWindowSizeForDisplay([left, only]), { width, height }, `${workWidth}`);
  }
});

test("a window comes back where it was, as far as the displays allow", async () => {
  const usual = { width: 1280, height: 820 };
  // A place without x and y means that the position was dropped. The snapped window is 1047 high,
  // more than the work area's 1040 but within the display's 1080, so it keeps its height. At y
  // 1040 a window still overlaps the display, but not its work area, and loses its position.
  const cases: [what: string, bounds: object, place: Partial<Rectangle>, maximized?: boolean][] = [
    ["as it was", { x: 10, y: 20, width: 900, height: 700 }, { x: 10, y: 20, width: 900, height: 700 }],
    [
      "snapped, with borders beyond the work area",
      { x: -7, y: 0, width: 974, height: 1047 },
      { x: -7, y: 0, width: 974, height: 1047 },
    ],
    ["too small", { x: 0, y: 0, width: 200, height: 900 }, { x: 0, y: 0, ...usual }],
    [
      "small but maximised",
      { x: 0, y: 0, width: 200, height: 900 },
      { x: 0, y: 0, width: 360, height: 900 },
      true,
    ],
    [
      "wider than its display, which is not the primary one",
      { x: -2560, y: 0, width: 5000, height: 900 },
      { x: -2560, y: 0, width: 2560, height: 900 },
    ],
    ["on a display that has gone", { x: 4000, y: 0, width: 900, height: 700 }, { width: 900, height: 700 }],
    ["beside the display", { x: 1920, y: 0, width: 900, height: 700 }, { width: 900, height: 700 }],
    [
      "one pixel on it",
      { x: 1919, y: 0, width: 900, height: 700 },
      { x: 1919, y: 0, width: 900, height: 700 },
    ],
    ["behind the system's bar", { x: 0, y: 1040, width: 900, height: 700 }, { width: 900, height: 700 }],
    ["half a position", { x: 10, width: 900, height: 700 }, { width: 900, height: 700 }],
    ["a position in words", { x: "10", y: 20, width: 900, height: 700 }, { width: 900, height: 700 }],
    ["no size", { x: 10, y: 20 }, { x: 10, y: 20, ...usual }],
  ];
  for (const [what, bounds, place, maximized = false] of cases) {
    // The strict comparison also fails on an x or y that is present but undefined, so a dropped
    // position must leave no key behind.
    assert.deepEqual(
      await restored({ bounds, maximized, opacity: 0.5 }),
      { ...place, maximized, opacity: 0.5 },
      what,
    );
  }
});

test("a window opens whatever the file holds, and on displays that nobody knows", async () => {
  const fresh = { width: 1280, height: 820, maximized: false, opacity: 1 };
  // The first two fail to parse and null can't be taken apart; the others parse, but hold no
  // usable field.
  for (const text of ["", "{", "null", "7", "[]", '{"bounds":null}', '{"bounds":"wide"}']) {
    assert.deepEqual(await restored(text), fresh, text);
  }
  assert.deepEqual(restoreWindow(await readSavedWindow(join(folder, "missing.json")), [main]), fresh);
  // Without displays the limit is 1280 × 820: the width is cut, the height of 500 stays, and the
  // position goes because no work area can hold it.
  assert.deepEqual(await restored({ bounds: { x: 1, y: 1, width: 5000, height: 500 } }, []), {
    ...fresh,
    height: 500,
  });
});

test("opacity stays where the window can still be seen", () => {
  const cases: [unknown, number][] = [
    [0.1, 0.35],
    [2, 1],
    ["0.5", 0.5],
    [undefined, 1],
    [null, 1],
    [Number.NaN, 1],
    ["dim", 1],
  ];
  for (const [value, opacity] of cases) assert.equal(clampWindowOpacity(value), opacity, String(value));
});

test("a centred window keeps its title bar on the display", () => {
  // Half of 1400 − 821 is 289.5, which rounds to 290.
  assert.deepEqual(centredOn(left.workArea, { width: 1280, height: 821 }), {
    x: -1920,
    y: 290,
    width: 1280,
    height: 821,
  });
  // The window is 40 pixels higher than the work area; without the floor of 0 it would start at y
  // −20.
  assert.deepEqual(centredOn(main.workArea, main.bounds), main.bounds);
});

test("the file is replaced whole, and a failure is only told", async () => {
  const profile = join(folder, "new", "profile");
  const path = join(profile, "window-state.json");
  const warnings: string[] = [];
  const save = (width: number) =>
    saveWindowState(
      path,
      { opacity: 0.2, maximized: true, bounds: { height: 700, width, y: 20.4, x: -7 } },
      (text) => warnings.push(text),
    );
  // Not awaited, so that two saves are under way at once; the file must end with the later one.
  save(800);
  await save(900);
  assert.equal(
    readFileSync(path, "utf8"),
    `{
  "bounds": {
    "x": -7,
    "y": 20,
    "width": 900,
    "height": 700
  },
  "maximized": true,
  "opacity": 0.35
}`,
  );
  assert.deepEqual(warnings, []);

  rmSync(path);
  // A folder in the file's place makes the write fail.
  mkdirSync(path);
  await Promise.all([700, 750, 800].map(save));
  // Each would have told of its failure.
  assert.match(
    warnings.join("\n"),
    /^Could not save window state: .+$/,
    "of those that wait, one is written",
  );
  assert.deepEqual(readdirSync(profile), ["window-state.json"], "nothing temporary is left");
});
