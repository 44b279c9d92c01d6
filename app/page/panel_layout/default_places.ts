/** How each tab is arranged until the player does it. */

import { type Arrangement, type DockItem, itemOf } from "./arrangement.ts";
import { COLS, freeRow, roomFor } from "./grid.ts";
import type { WidthClass } from "./saved_layout.ts";

/** Where it starts, how wide it is, and what stands in it from top to bottom: as high as each panel is by itself. */
type Column = readonly [x: number, w: number, ...panels: string[]];

const places: Readonly<Record<string, Readonly<Record<WidthClass, readonly Column[]>>>> = {
  boosting: {
    wide: [
      [0, 14, "boost-target", "boost-ground-loot", "boost-farm", "boost-combat-xp", "boost-debug"],
      [0, 14, "boost-inventory"],
      [14, 20, "boost-essentials", "boost-serial", "boost-uvh", "boost-cheats", "boost-late-join"],
      [34, 14, "boost-rarity", "boost-challenges", "boost-weapon-tests"],
      [0, 48, "boost-missions", "afk-lobby", "boost-result"],
    ],
    compact: [
      [0, 24, "boost-target", "boost-essentials", "boost-farm", "boost-debug", "boost-uvh"],
      [0, 24, "boost-combat-xp", "boost-cheats", "boost-late-join"],
      [24, 24, "boost-ground-loot", "boost-serial", "boost-rarity", "boost-weapon-tests"],
      [24, 24, "boost-challenges", "boost-inventory"],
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
    wide: [[0, 48, "serial-bookmarks", "serial-tools-main", "serial-validator"]],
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
      [0, 32, "dev-browser", "dev-actors", "dev-details"],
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
