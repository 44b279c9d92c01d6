import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { type Arrangement, itemOf } from "./arrangement.ts";
import {
  applySavedLayout,
  collectState,
  hideAgain,
  layoutViewportKey,
  loadState,
  removeState,
  saveState,
  storageKey,
} from "./saved_layout.ts";

const stored = new Map<string, string>();
Object.assign(globalThis, {
  window: { innerWidth: 1280 },
  localStorage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  },
});
beforeEach(() => stored.clear());

const PANELS = ["move-speed", "move-jump", "move-wall", "move-glide"];
const sizeOf = () => ({ w: 16, h: 5 });

const read = (tab = "player-movement", panels = PANELS): Arrangement | undefined => {
  const record = loadState(tab, panels);
  return record && applySavedLayout(record, panels, sizeOf);
};
const keep = (key: string, record: object) => stored.set(key, JSON.stringify(record));
const written = (arrangement: Arrangement) => collectState(arrangement, PANELS);
const speed = itemOf("move-speed", { x: 4, y: 3, w: 20, h: 9 });

test("an arrangement comes back as it was left, also in a window of another width", () => {
  const stack = {
    ...itemOf("move-jump", { x: 24, y: 0, w: 24, h: 10 }, 12),
    panels: ["move-jump", "move-wall"],
    active: "move-wall",
    ownHeight: 10,
  };
  const items = [{ ...speed, collapsed: true }, stack];
  saveState("player-movement", "wide", written({ items, hidden: [{ panel: "move-glide" }] }));
  const expected = { items, hidden: [{ panel: "move-glide" }] };
  assert.deepEqual(read(), expected);
  window.innerWidth = 1180;
  assert.equal(layoutViewportKey(), "compact");
  assert.deepEqual(read(), expected);
  saveState("player-movement", "compact", written({ items: [speed], hidden: [] }));
  window.innerWidth = 1181;
  assert.deepEqual(read(), expected);
});

test("what a newer version has arranged waits for it, and this one keeps its own", (context) => {
  context.mock.method(console, "warn", () => {});
  const key = storageKey("player-movement");
  keep(key, {
    version: 2,
    revision: 13,
    gridColumns: 48,
    cellHeight: 18,
    items: [{ type: "grid", id: "x" }],
  });
  const newer = stored.get(key);
  assert.equal(read(), undefined);
  saveState("player-movement", "wide", written({ items: [speed], hidden: [] }));
  assert.equal(read()?.items[0]?.w, 20);
  assert.equal(stored.get(key), newer);

  const bringBack = removeState("player-movement");
  assert.equal(stored.size, 0);
  bringBack();
  assert.equal(read()?.items[0]?.w, 20);
});

test("records of all ages are read in today's columns and rows, or left alone", (context) => {
  context.mock.method(console, "warn", () => {});
  const item = { type: "panel", id: "move-speed", x: 3, y: 2, w: 6, h: 5 };
  const essentials = { type: "panel", id: "boost-essentials", x: 0, y: 0, w: 32, h: 28 };
  const target = { type: "panel", id: "boost-target", x: 32, y: 0, w: 16, h: 28 };
  const fine = { gridColumns: 48, cellHeight: 18 };
  const cases: [tab: string, record: object, place?: string][] = [
    ["player-movement", { version: 2, items: [item] }, "12,8,24,20"],
    ["player-movement", { version: 2, items: [item], ...fine }, "3,2,12,8"],
    ["player-movement", { version: 1, items: [item] }],
    ["player-movement", { version: 2, items: [{ ...item, id: "gone" }] }],
    ["player-movement", { version: 2, items: [] }],
    ["combat-vehicle", { version: 2, revision: 5, items: [item] }],
    ["combat-vehicle", { version: 2, revision: 6, items: [item] }, "12,8,24,20"],
    ["boosting", { version: 2, items: [{ ...essentials, h: 27 }, target], ...fine }, "0,0,32,27"],
  ];
  for (const [tab, record, place] of cases) {
    stored.clear();
    keep(storageKey(tab), record);
    const first = read(tab, [...PANELS, "boost-essentials", "boost-target"])?.items[0];
    assert.equal(first && [first.x, first.y, first.w, first.ownHeight].join(), place, JSON.stringify(record));
  }
  // Nobody has arranged these: they were so before the tab had more panels. What was hidden stays so in their new places.
  keep(storageKey("boosting"), { version: 2, items: [essentials, target], hidden: ["move-speed"], ...fine });
  const record = loadState("boosting", PANELS);
  assert.ok(record?.isDefault);
  assert.equal(hideAgain({ items: [speed], hidden: [] }, record).hidden[0]?.panel, "move-speed");
});

test("panels that a record does not place find room below the others, and one that it places twice is there once", () => {
  const items = [
    {
      type: "stack",
      tabs: ["gone", "move-jump", "move-speed"],
      active: "gone",
      x: 0,
      y: 0,
      w: 48,
      h: 12,
      z: 5000,
    },
    { type: "panel", id: "move-speed", x: 0, y: 20, w: 12, h: 5 },
    // Between these two, there would be room for what is no higher than it seems.
    { type: "panel", id: "move-wall", x: 0, y: 18, w: 48, h: 5 },
  ];
  keep(storageKey("player-movement"), {
    version: 2,
    items,
    hidden: ["move-jump"],
    gridColumns: 48,
    cellHeight: 18,
  });
  const { items: [stack, ...others] = [], hidden } = read() ?? {};
  assert.deepEqual([stack?.panels, stack?.active, stack?.z], [["move-jump", "move-speed"], "move-jump", 900]);
  assert.deepEqual(
    others.map(({ panels, x, y }) => [panels.join(), x, y]),
    [
      ["move-wall", 0, 18],
      ["move-glide", 0, 23],
    ],
  );
  assert.deepEqual(hidden, []);
});
