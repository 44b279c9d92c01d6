/** What the player has done with the panels of a tab, as plain data: each change gives a new arrangement. */

import { COLS, compact, coveredPart, fit, type Place, roomFor, type Size } from "./grid.ts";

export interface DockItem extends Place {
  /** One, or several in the same place: a stack. */
  panels: readonly string[];
  /** The one of them that shows. */
  active: string;
  /** Which one is in front where two overlap. */
  z: number;
  collapsed: boolean;
  /** The rows that the player wants it to take; without, it is as high as what it holds. */
  ownHeight?: number;
}

interface HiddenPanel {
  panel: string;
  /** Where it was, and with which others, if that is still known. */
  from?: DockItem;
}

export interface Arrangement {
  items: readonly DockItem[];
  hidden: readonly HiddenPanel[];
}

export const Z_BASE = 10;
export const Z_MAX = 900;

export const itemOf = (panel: string, place: Place, z = Z_BASE): DockItem => ({
  ...place,
  panels: [panel],
  active: panel,
  z,
  collapsed: false,
});

export const itemWith = ({ items }: Arrangement, panel: string): DockItem | undefined =>
  items.find(({ panels }) => panels.includes(panel));

const isOf = (item: DockItem, other: DockItem | undefined): boolean => item.panels[0] === other?.panels[0];

const replace = (items: readonly DockItem[], old: DockItem, ...by: DockItem[]): readonly DockItem[] =>
  items.flatMap((item) => (isOf(item, old) ? by : [item]));

/** Changes one place; a panel that has none leaves everything as it is. */
export function changeItem(
  arrangement: Arrangement,
  panel: string,
  change: (item: DockItem) => DockItem,
): Arrangement {
  const item = itemWith(arrangement, panel);
  if (!item) return arrangement;
  return { ...arrangement, items: replace(arrangement.items, item, change(item)) };
}

/**
 * What is kept of a change to what the player sees. When it moves nothing, everything keeps its place: a panel that is
 * folded up does not show how far it reaches over its neighbour.
 */
export function keptAfter(after: Arrangement, seen: Arrangement, kept: Arrangement): Arrangement {
  const stays = (item: DockItem, at: number): boolean => {
    const before = seen.items[at];
    const isAt = (side: "x" | "y" | "w" | "h") => before?.[side] === item[side];
    return before?.panels === item.panels && isAt("x") && isAt("y") && isAt("w") && isAt("h");
  };
  if (after.items.length !== seen.items.length || !after.items.every(stays)) return after;
  const items = after.items.map((item, at) => {
    const { x, y, w, h } = kept.items[at] ?? item;
    return { ...item, x, y, w, h };
  });
  return { ...after, items };
}

/** Numbers everything anew, so that there is always a next one in front. */
export function bringToFront(arrangement: Arrangement, panel: string): Arrangement {
  const front = itemWith(arrangement, panel);
  const order = arrangement.items
    .filter((item) => !isOf(item, front))
    .sort((one, other) => one.z - other.z)
    .concat(front ?? []);
  const items = arrangement.items.map((item) => ({
    ...item,
    z: Math.min(Z_BASE + order.findIndex((one) => isOf(one, item)), Z_MAX),
  }));
  return { ...arrangement, items };
}

/** To the front, if anything covers it. */
export function uncover(arrangement: Arrangement, panel: string): Arrangement {
  const item = itemWith(arrangement, panel);
  const covers = (other: DockItem) =>
    item && other !== item && other.z >= item.z && coveredPart(other, item) > 0;
  return arrangement.items.some(covers) ? bringToFront(arrangement, panel) : arrangement;
}

/** What is left of a place without the panel: of a stack, the first one shows. */
function leave(item: DockItem, panel: string): DockItem[] {
  const panels = item.panels.filter((other) => other !== panel);
  return panels[0] ? [{ ...item, panels, active: panels[0] }] : [];
}

export function hide(arrangement: Arrangement, panel: string): Arrangement {
  const { items, hidden } = arrangement;
  const item = itemWith(arrangement, panel);
  if (!item) return arrangement;
  const shown = (one: DockItem) => String(one.panels.filter((id) => itemWith(arrangement, id)).sort());
  // Those that were hidden there before still belong to its stack, unless the player has changed that since: they may come
  // back in any order.
  const stacks = hidden.flatMap(({ from }) => (from && shown(from) === shown(item) ? [from.panels] : []));
  const panels = [...new Set([...stacks, item.panels].flat())];
  return {
    items: compact(replace(items, item, ...leave(item, panel))),
    hidden: [...hidden, { panel, from: { ...item, panels } }],
  };
}

/** Back into its stack, or where it was, and the others make room there; or else wherever there is some. */
export function show(arrangement: Arrangement, panel: string, size: Size): Arrangement {
  if (itemWith(arrangement, panel)) return arrangement;
  const { items, hidden } = arrangement;
  const from = hidden.find((one) => one.panel === panel)?.from ?? itemOf(panel, roomFor(items, size));
  const left = { items, hidden: hidden.filter((one) => one.panel !== panel) };
  const stack = items.find((item) => item.panels.some((other) => from.panels.includes(other)));
  const shown = stack
    ? changeItem(left, stack.active, (item) => ({
        ...item,
        panels: item.panels.toSpliced(from.panels.indexOf(panel), 0, panel),
        active: panel,
      }))
    : { ...left, items: compact([{ ...from, panels: [panel], active: panel }, ...items]) };
  return bringToFront(shown, panel);
}

/** Puts the panel, with all that are stacked with it, onto another one, whose place they take. */
export function stackOnto(arrangement: Arrangement, source: string, target: string): Arrangement {
  const from = itemWith(arrangement, source);
  const to = itemWith(arrangement, target);
  if (!from || !to || from === to) return arrangement;
  const stack = { ...to, panels: [...to.panels, ...from.panels], active: source };
  return { ...arrangement, items: replace(replace(arrangement.items, from), to, stack) };
}

/** So much of the stack is still to be seen at its left, or else at its top. */
const POP_COLS = 4;
const POP_ROWS = 3;

/**
 * Takes a panel out of its stack, into a place of its own, as high as the player wanted the stack. `settled` gives
 * everything its height: what stands below the stack goes by that alone, wherever the panel is put next.
 */
export function detach(
  arrangement: Arrangement,
  panel: string,
  place?: Partial<Place>,
  settled = (now: Arrangement): Arrangement => now,
): Arrangement {
  const stack = itemWith(arrangement, panel);
  if (!stack || stack.panels.length < 2) return arrangement;
  const { x, y, w, h, ownHeight } = stack;
  const beside = x + w + POP_COLS <= COLS ? { x: x + POP_COLS, y } : { x, y: y + POP_ROWS };
  const alone = { ...fit(itemOf(panel, { ...beside, w, h, ...place })), ...(ownHeight && { ownHeight }) };
  const left = settled({ ...arrangement, items: replace(arrangement.items, stack, ...leave(stack, panel)) });
  const items = [...left.items, ...settled({ items: [alone], hidden: [] }).items];
  return bringToFront({ ...left, items }, panel);
}
