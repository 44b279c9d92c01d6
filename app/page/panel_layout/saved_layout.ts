/**
 * The arrangements that the player has made, one for wide and one for narrow windows of each tab. All reading and
 * writing of them is here; nothing here touches the page's elements.
 */

import { numberOf, recordOf, recordsOf } from "../../shared/loose_values.ts";
import { isRecord } from "../../shared/plain_data.ts";
import { readStored, readStoredJson, removeStored, store } from "../kept/page_storage.ts";
import { type Arrangement, type DockItem, hide, itemOf, Z_BASE, Z_MAX } from "./arrangement.ts";
import { CELL_HEIGHT, COLS, fit, MIN_PANEL_ROWS, type Place, roomFor, type Size } from "./grid.ts";

const STORAGE_PREFIX = "zorv.panelLayout.v2.";
/** Written into each record; what a newer version has written is left alone. */
const LAYOUT_REVISION = 12;
/** Older records of these tabs know other panels. */
const TAB_LAYOUT_MIN_REVISION: Readonly<Record<string, number>> = { "combat-vehicle": 6 };

/** The first records had 12 columns and four times as high rows. */
const LEGACY_COLS = 12;
const LEGACY_CELL_HEIGHT = 72;

interface SavedPlace extends Place {
  z?: number;
  /** The rows that the player has given it. */
  ownHeight?: number;
  collapsed: boolean;
}

type SavedItem =
  | (SavedPlace & { type: "panel"; id: string })
  | (SavedPlace & { type: "stack"; tabs: string[]; active: string });

interface SavedPanelLayout {
  version: 2;
  revision: number;
  gridColumns: number;
  cellHeight: number;
  /** Of all panels that the tab had. */
  panelIds: string;
  items: SavedItem[];
  hidden: string[];
  /** Where each of these was. */
  hiddenFrom: Record<string, SavedItem>;
  /** The player has arranged nothing, or taken it back: each window has its own places for the panels. */
  isDefault?: boolean;
}

type Loose = Record<string, unknown>;

export type WidthClass = "wide" | "compact";

export const layoutViewportKey = (width = window.innerWidth): WidthClass =>
  width <= 1180 ? "compact" : "wide";

export const storageKey = (tab: string, width: WidthClass = layoutViewportKey()): string =>
  `${STORAGE_PREFIX}${tab}.${width}`;

const isNewer = (record: Loose): boolean => (numberOf(record.revision) ?? 0) > LAYOUT_REVISION;

/** Beside the record of a newer version, which is still there when that one is back. */
const besideNewer = (key: string): string => `${key}.r${LAYOUT_REVISION}`;

function readRecord(key: string): Loose | undefined {
  const record = readStoredJson(key);
  return isRecord(record) ? record : undefined;
}

/** In today's columns and rows. */
function migrateSavedGridResolution(record: Loose): Loose {
  const columns = Math.max(1, numberOf(record.gridColumns) || LEGACY_COLS);
  const rowHeight = Math.max(1, numberOf(record.cellHeight) || LEGACY_CELL_HEIGHT);
  if (columns === COLS && rowHeight === CELL_HEIGHT) return record;
  const scaled = (value: unknown, factor: number) => Math.round((numberOf(value) ?? 0) * factor);
  const [across, down] = [COLS / columns, rowHeight / CELL_HEIGHT];
  const items = recordsOf(record.items).map((item) => ({
    ...item,
    x: Math.max(0, scaled(item.x, across)),
    y: Math.max(0, scaled(item.y, down)),
    w: Math.min(COLS, Math.max(1, scaled(item.w, across))),
    h: Math.max(1, scaled(item.h, down)),
  }));
  return { ...record, items, gridColumns: COLS, cellHeight: CELL_HEIGHT };
}

const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((text) => typeof text === "string") : [];

const panelsOf = (item: Loose): string[] =>
  item.type === "stack" ? textsOf(item.tabs) : textsOf([item.type === "panel" && item.id]);

const savedPanelIds = (record: Loose): Set<string> =>
  new Set([
    ...(typeof record.panelIds === "string" ? record.panelIds.split(",").filter(Boolean) : []),
    ...recordsOf(record.items).flatMap(panelsOf),
    ...textsOf(record.hidden),
  ]);

/** The arrangement that "Boosting" had before its large panels were split; the player has moved nothing in it. */
function isEarlierDefault(record: Loose): boolean {
  const place = (panel: string) => recordOf(recordsOf(record.items).find(({ id }) => id === panel));
  const essentials = place("boost-essentials");
  const target = place("boost-target");
  return (
    !savedPanelIds(record).has("boost-ground-loot") &&
    [essentials.x, essentials.y, essentials.w, target.x, target.y, target.w].join() === "0,0,32,32,0,16" &&
    Number(essentials.h) >= 28
  );
}

function savedLayoutIsUsable(tab: string, panels: readonly string[], record: Loose): boolean {
  const known = savedPanelIds(record);
  return (
    record.version === 2 &&
    recordsOf(record.items).length > 0 &&
    !isNewer(record) &&
    (numberOf(record.revision) ?? 0) >= (TAB_LAYOUT_MIN_REVISION[tab] ?? 0) &&
    panels.some((panel) => known.has(panel))
  );
}

/** The newest that can be used: of windows like this one, or else of the others. */
export function loadState(tab: string, panels: readonly string[]): Loose | undefined {
  const width = layoutViewportKey();
  const keys = [storageKey(tab, width), storageKey(tab, width === "wide" ? "compact" : "wide")];
  for (const key of [...keys.flatMap((key) => [key, besideNewer(key)]), STORAGE_PREFIX + tab]) {
    const found = readRecord(key);
    const record = found && migrateSavedGridResolution(found);
    if (record && savedLayoutIsUsable(tab, panels, record)) {
      return tab === "boosting" && isEarlierDefault(record) ? { ...record, isDefault: true } : record;
    }
    if (record) console.warn(`[ZORV] ignoring incompatible saved layout for ${tab}`);
  }
  return undefined;
}

export function saveState(tab: string, width: WidthClass, layout: SavedPanelLayout): void {
  const key = storageKey(tab, width);
  const there = readRecord(key);
  store(there && isNewer(there) ? besideNewer(key) : key, JSON.stringify(layout));
}

/** Forgets all arrangements of the tab. What it gives brings them back. */
export function removeState(tab: string): () => void {
  const keys = [storageKey(tab, "wide"), storageKey(tab, "compact")];
  const kept = [...keys, ...keys.map(besideNewer), STORAGE_PREFIX + tab].map((key) => ({
    key,
    text: readStored(key),
  }));
  for (const { key } of kept) removeStored(key);
  return () => {
    for (const { key, text } of kept) if (text !== null) store(key, text);
  };
}

const savedItem = ({ panels: [id = "", ...others], active, ...place }: DockItem): SavedItem =>
  others.length
    ? { type: "stack", tabs: [id, ...others], active, ...place }
    : { type: "panel", id, ...place };

export const collectState = (
  { items, hidden }: Arrangement,
  panels: readonly string[],
): SavedPanelLayout => ({
  version: 2,
  revision: LAYOUT_REVISION,
  gridColumns: COLS,
  cellHeight: CELL_HEIGHT,
  panelIds: [...panels].sort().join(),
  items: items.map(savedItem),
  hidden: hidden.map(({ panel }) => panel),
  hiddenFrom: Object.fromEntries(
    hidden.flatMap(({ panel, from }) => (from ? [[panel, savedItem(from)]] : [])),
  ),
});

function readItem(item: Loose, isFree: (panel: string) => boolean): DockItem[] {
  const panels = [...new Set(panelsOf(item))].filter(isFree);
  if (!panels[0]) return [];
  const [x = 0, y = 0, w = COLS / 2, h = 0] = [item.x, item.y, item.w, item.h].map((value) =>
    numberOf(value),
  );
  const place = fit({ x, y, w: w || COLS / 2, h: Math.max(0, Math.round(h)) });
  const ownHeight = numberOf(item.ownHeight);
  return [
    {
      ...itemOf(panels[0], place, Math.min(Math.max(numberOf(item.z) || Z_BASE, Z_BASE), Z_MAX)),
      panels,
      active: panels.find((panel) => panel === item.active) ?? panels[0],
      collapsed: item.collapsed === true,
      ...(ownHeight && { ownHeight }),
    },
  ];
}

/** A record that does not say which heights are the player's own: all of them are. */
function withOwnHeight(item: Loose): Loose {
  const h = numberOf(item.h);
  return h && item.collapsed !== true ? { ownHeight: Math.max(h, MIN_PANEL_ROWS), ...item } : item;
}

/** Where the player has only put panels away. */
export const hideAgain = (arrangement: Arrangement, record: Loose = {}): Arrangement =>
  textsOf(record.hidden).reduce(hide, arrangement);

/** Panels that the record does not know, or gives no place, find room below the others. */
export function applySavedLayout(
  record: Loose,
  panels: readonly string[],
  sizeOf: (panel: string) => Size,
): Arrangement {
  const placed = new Set<string>();
  const stacked = new Set(
    recordsOf(record.items).flatMap((item) => (item.type === "stack" ? panelsOf(item) : [])),
  );
  const hidden = textsOf(record.hidden).filter((panel) => panels.includes(panel) && !stacked.has(panel));
  const saved = recordsOf(record.items);
  const items = (record.hiddenFrom ? saved : saved.map(withOwnHeight)).flatMap((item) => {
    const read = readItem(
      item,
      (panel) => panels.includes(panel) && !placed.has(panel) && !hidden.includes(panel),
    );
    for (const panel of read.flatMap(({ panels }) => panels)) placed.add(panel);
    return read;
  });
  for (const panel of panels) {
    if (placed.has(panel) || hidden.includes(panel)) continue;
    const size = sizeOf(panel);
    // Nobody has seen it yet, and so its height may not be known: in a gap, it would push apart what stands there.
    items.push(itemOf(panel, { ...roomFor(items, { ...size, h: Infinity }), h: size.h }));
  }
  const places = recordOf(record.hiddenFrom);
  return {
    items,
    hidden: hidden.map((panel) => {
      const [from] = readItem(recordOf(places[panel]), (other) => panels.includes(other));
      return { panel, ...(from && { from }) };
    }),
  };
}
