/** How each tab is arranged until the player does it. */

import { type Arrangement, type DockItem, itemOf } from "./arrangement.ts";
import { COLS, freeRow, roomFor } from "./grid.ts";
import type { WidthClass } from "./saved_layout.ts";

/** Where it starts, how wide it is, and what stands in it from top to bottom: as high as each panel is by itself. */
type Column = readonly [x: number, w: number, ...panels: string[]];

const places: Readonly<Record<string, Readonly<Record<WidthClass, readonly Column[]>>>> = {
  boosting: {
    wide: [
      [0, 14, "boost-target", "boost-ground-loot", "boost-farm", "boost-combat-xp", "boost-inventory"],
      [14, 20, "boost-essentials", "boost-serial", "boost-uvh", "boost-debug"],
      [34, 14, "boost-rarity", "boost-weapon-tests"],
    ],
    compact: [
      [0, 24, "boost-target", "boost-essentials", "boost-farm"],
      [24, 24, "boost-ground-loot", "boost-serial"],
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
): Arrangement {
  const items: DockItem[] = [];
  for (const [x, w, ...column] of places[tab]?.[width] ?? []) {
    for (const panel of column) {
      const place = { x, y: 0, w, h: ROW };
      if (panels.includes(panel)) items.push(itemOf(panel, { ...place, y: freeRow(items, place) }));
    }
  }
  const placed = new Set(items.flatMap(({ panels }) => panels));
  for (const panel of panels) {
    if (!placed.has(panel)) items.push(itemOf(panel, roomFor(items, { w: colsOf(panel), h: ROW })));
  }
  return { items, hidden: [] };
}

/** One after the other, each as wide as it is by itself. */
export const fixedArrangement = (
  panels: readonly string[],
  colsOf: (panel: string) => number,
): Arrangement => ({
  items: panels.map((panel, y) => itemOf(panel, { x: 0, y, w: colsOf(panel), h: ROW })),
  hidden: [],
});
