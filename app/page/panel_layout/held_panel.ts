/** What the player has in his hand: a panel on its way to another place, or one of its edges. */

import { type Arrangement, changeItem, type DockItem, itemWith, stackOnto } from "./arrangement.ts";
import { besideOthers, CELL_HEIGHT, COLS, fit, MIN_PANEL_COLS, type Point, stackTarget } from "./grid.ts";
import { GAP } from "./surface.ts";
import type { TabLayout } from "./tab_layout.ts";

const MIN_PANEL_ROWS = 8;

export interface Held {
  from: DockItem;
  /** That far from where it was; the pointer says what it is aimed at. */
  move(cols: number, rows: number, pointer?: Point): void;
  drop(): void;
  cancel(): void;
}

export const colWidth = ({ root }: TabLayout): number => (root.clientWidth + GAP) / COLS;

export function holdPanel(layout: TabLayout, panel: string): Held | undefined {
  const seen = layout.seen();
  const from = itemWith(seen, panel);
  const holder = from && layout.holderOf(from.active);
  if (!holder) return undefined;
  const others = seen.items.filter((item) => item !== from && item.h > 0);
  const col = colWidth(layout);
  let place = from;
  let target: DockItem | undefined;

  const sign = document.createElement("p");
  sign.className = "zorv-stack-target";
  sign.textContent = "Stack here";

  const aimAt = (next?: DockItem): void => {
    if (next === target) return;
    target = next;
    if (next) layout.holderOf(next.active)?.append(sign);
    else sign.remove();
  };
  const letGo = (): void => {
    aimAt();
    holder.style.translate = "";
    holder.classList.remove("zorv-held");
    layout.root.classList.remove("zorv-grid-snap-visible");
  };

  holder.classList.add("zorv-held");
  layout.root.classList.add("zorv-grid-snap-visible");
  return {
    from,
    move(cols, rows, pointer) {
      holder.style.translate = `${cols * col}px ${rows * CELL_HEIGHT}px`;
      place = fit({ ...from, x: from.x + cols, y: from.y + rows });
      aimAt(stackTarget(others, place, pointer));
    },
    drop() {
      const onto = target?.active;
      letGo();
      layout.change((now) => {
        if (onto) return stackOnto(now, from.active, onto);
        const { x, y } = besideOthers(place, others);
        return x === from.x && y === from.y ? now : changeItem(now, panel, (item) => ({ ...item, x, y }));
      });
    },
    cancel: letGo,
  };
}

export type Edge = "e" | "s" | "se";

export function holdEdge(layout: TabLayout, panel: string, edge: Edge): Held | undefined {
  const seen = layout.seen();
  const from = itemWith(seen, panel);
  if (!from) return undefined;
  let resize = (now: Arrangement): Arrangement => now;
  const letGo = (): void => {
    layout.root.classList.remove("zorv-grid-snap-visible");
    layout.preview();
  };
  layout.root.classList.add("zorv-grid-snap-visible");
  return {
    from,
    move(cols, rows) {
      const wider = edge === "s" ? 0 : Math.round(cols);
      const higher = edge === "e" ? 0 : Math.round(rows);
      const w = Math.min(Math.max(from.w + wider, MIN_PANEL_COLS), COLS - from.x);
      const h = Math.max(from.h + higher, MIN_PANEL_ROWS);
      // Whoever only makes it wider lets it grow and shrink with what it holds.
      const size = higher ? { w, h, ownHeight: h } : { w };
      resize = (now) => (wider || higher ? changeItem(now, panel, (item) => ({ ...item, ...size })) : now);
      layout.preview(resize(seen));
    },
    drop() {
      letGo();
      layout.change(resize);
    },
    cancel: letGo,
  };
}
