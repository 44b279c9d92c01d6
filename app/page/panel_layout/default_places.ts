/** How each tab is arranged until the player does it. */

import { type Arrangement, type DockItem, itemOf } from "./arrangement.ts";
import { COLS, freeRow, roomFor } from "./grid.ts";
import type { WidthClass } from "./saved_layout.ts";

/** Panels that share a place, so many rows high in a low window. What is longer scrolls in it. */
type Stack = readonly [rows: number, ...panels: string[]];

/** Where it starts, how wide it is, and what stands in it from top to bottom: a single panel is as high as it needs. */
type Column = readonly [x: number, w: number, ...items: (string | Stack)[]];

/** What a window of 1280 × 800 has room for. In a higher one, stacks are as much higher. */
const WINDOW_ROWS = 38;

const places: Readonly<Record<string, Readonly<Record<WidthClass, readonly Column[]>>>> = {
  boosting: {
    wide: [
      [0, 14, [20, "boost-target", "boost-combat-xp"], [18, "boost-ground-loot", "boost-weapon-tests"]],
      [14, 20, [15, "boost-essentials", "boost-late-join", "boost-cheats", "boost-uvh"]],
      [14, 20, [23, "boost-serial", "boost-missions", "afk-lobby"]],
      [
        34,
        14,
        [20, "boost-rarity", "boost-challenges"],
        [18, "boost-farm", "boost-debug", "boost-inventory"],
      ],
      [0, 48, "boost-result"],
    ],
    compact: [
      [0, 24, "boost-target", "boost-essentials", [18, "boost-farm", "boost-debug", "boost-uvh"]],
      [0, 24, [24, "boost-cheats", "boost-late-join"]],
      [24, 24, "boost-ground-loot", "boost-serial", [24, "boost-rarity", "boost-weapon-tests"]],
      [24, 24, [24, "boost-challenges", "boost-combat-xp", "boost-inventory"]],
      [0, 48, "boost-missions", "afk-lobby", "boost-result"],
    ],
  },
  "quick-menu": {
    wide: [
      [0, 32, "qm-slots"],
      [32, 16, "qm-slot-editor", "qm-pin", "qm-modules"],
    ],
    compact: [
      [0, 24, "qm-slots"],
      [24, 24, "qm-slot-editor", "qm-pin", "qm-modules"],
    ],
  },
  "serial-tools": {
    // Each needs a whole window.
    wide: [[0, 48, [38, "serial-bookmarks", "serial-tools-main", "serial-validator"]]],
    compact: [[0, 48, "serial-bookmarks", "serial-tools-main", "serial-validator"]],
  },
  "map-travel": {
    wide: [
      [0, 32, "travel-main"],
      [32, 16, "travel-xyz"],
      [0, 48, "travel-favorites"],
    ],
    compact: [[0, 48, "travel-main", "travel-favorites", "travel-xyz"]],
  },
  "player-movement": {
    wide: [
      [0, 32, "move-presets"],
      [0, 16, "move-speed", "move-wall", "move-infjump"],
      [16, 16, "move-jump", "move-glide"],
      [32, 16, "move-world", "move-teleport"],
    ],
    compact: [
      [0, 48, "move-presets"],
      [0, 24, "move-speed", "move-jump", "move-infjump", "move-wall"],
      [24, 24, "move-glide", "move-world"],
      [0, 48, "move-teleport"],
    ],
  },
  "combat-vehicle": {
    wide: [
      [0, 16, "dev-target", "combat-skill-tests"],
      [16, 16, "streamer-chaos", "combat-tuning"],
      [32, 16, "vehicle-tuning"],
    ],
    compact: [
      [0, 24, "dev-target", "combat-skill-tests"],
      [24, 24, "streamer-chaos", "combat-tuning"],
      [0, 48, "vehicle-tuning"],
    ],
  },
  "dev-spawner": {
    wide: [
      [0, 32, [7, "dev-browser"], [28, "dev-actors", "dev-details"]],
      [32, 16, "dev-spawn", "dev-setup"],
      [0, 16, "dev-boss", "dev-barrel"],
      [16, 16, "dev-favorites"],
      [0, 48, "dev-result"],
    ],
    compact: [
      [0, 48, "dev-browser"],
      [0, 24, "dev-actors", "dev-details", "dev-boss", "dev-favorites", "dev-barrel"],
      [24, 24, "dev-spawn", "dev-setup"],
      [0, 48, "dev-result"],
    ],
  },
};

/** Its width by itself, in a window of this kind. */
export function defaultCols(twelfths: number, width: WidthClass): number {
  if (width === "compact") return twelfths > 4 ? COLS : COLS / 2;
  return twelfths * (COLS / 12);
}

/** Each is one row high here: as soon as they are drawn, the lower ones make room. */
const ROW = 1;

export function defaultArrangement(
  tab: string,
  width: WidthClass,
  panels: readonly string[],
  colsOf: (panel: string) => number,
  windowRows: number,
): Arrangement {
  const items: DockItem[] = [];
  const inWindow = (rows: number) => Math.round(rows * Math.max(1, windowRows / WINDOW_ROWS));
  for (const [x, w, ...column] of places[tab]?.[width] ?? []) {
    let above = 0;
    for (const entry of column) {
      const [rows, ...names] = typeof entry === "string" ? [0, entry] : entry;
      const [first, ...others] = names.filter((panel) => panels.includes(panel));
      if (!first) continue;
      // Rounded from the top, all columns end in the same row.
      const h = inWindow(above + rows) - inWindow(above);
      above += rows;
      const place = { x, y: 0, w, h: h || ROW };
      const item = itemOf(first, { ...place, y: freeRow(items, place) });
      items.push({ ...item, panels: [first, ...others], ...(h && { ownHeight: h }) });
    }
  }
  const placed = new Set(items.flatMap(({ panels }) => panels));
  for (const panel of panels) {
    if (!placed.has(panel)) items.push(itemOf(panel, roomFor(items, { w: colsOf(panel), h: ROW })));
  }
  return { items, hidden: [] };
}

/** One after the other, each as wide as it is by itself, whichever of them are hidden. */
export const inFixedPlaces = (
  items: readonly DockItem[],
  panels: readonly string[],
  colsOf: (panel: string) => number,
): readonly DockItem[] =>
  items.map((item) => {
    const { active } = item;
    return { ...item, x: 0, y: panels.indexOf(active), w: colsOf(active), h: ROW };
  });
