/** What the player has in his hand: a panel on its way to another place, or one of its edges. */

import {
  type Arrangement,
  bringToFront,
  changeItem,
  type DockItem,
  itemWith,
  stackOnto,
} from "./arrangement.ts";
import {
  aimOf,
  besideOthers,
  CELL_HEIGHT,
  COLS,
  fit,
  MIN_PANEL_COLS,
  MIN_PANEL_ROWS,
  type Point,
} from "./grid.ts";
import { GAP } from "./surface.ts";
import type { TabLayout } from "./tab_layout.ts";
import { showLayoutToast } from "./toast.ts";

export interface Held {
  from: DockItem;
  /** That far from where it was; the pointer says what it is aimed at. */
  move(cols: number, rows: number, pointer: Point): void;
  drop(): void;
  cancel(): void;
}

export const colWidth = ({ root }: TabLayout): number => (root.clientWidth + GAP) / COLS;

/** `takeBack` is for the player who undoes it. */
export function holdPanel(layout: TabLayout, panel: string, takeBack = layout.remember()): Held | undefined {
  const seen = layout.seen();
  const from = itemWith(seen, panel);
  const holder = from && layout.holderOf(from.active);
  if (!holder) return undefined;
  const others = seen.items.filter((item) => item !== from && item.h > 0);
  const col = colWidth(layout);
  const page = layout.root.closest(".tab-shell");
  let place = from;
  let target: DockItem | undefined;
  const sign = document.createElement("p");
  sign.className = "zorv-stack-target";
  sign.textContent = "Stack here";

  const aimAt = (next?: DockItem): void => {
    if (next === target) return;
    target = next;
    sign.remove();
    if (next) layout.holderOf(next.active)?.append(sign);
  };
  const letGo = (): void => {
    aimAt();
    holder.style.translate = "";
    holder.classList.remove("zorv-held");
    page?.classList.remove("zorv-carrying");
    layout.root.classList.remove("zorv-grid-snap-visible");
  };

  holder.classList.add("zorv-held");
  page?.classList.add("zorv-carrying");
  layout.root.classList.add("zorv-grid-snap-visible");
  return {
    from,
    move(cols, rows, pointer) {
      holder.style.translate = `${cols * col}px ${rows * CELL_HEIGHT}px`;
      place = fit({ ...from, x: from.x + cols, y: from.y + rows });
      aimAt(aimOf(others, place, pointer));
    },
    drop() {
      const joined = target;
      layout.change((now) => {
        if (joined) return stackOnto(now, panel, joined.active);
        const { x, y } = besideOthers(place, others);
        if (x === from.x && y === from.y) return now;
        // Over the edge of another one, it would else lie beneath that.
        return bringToFront(
          changeItem(now, panel, (item) => ({ ...item, x, y })),
          panel,
        );
      });
      letGo();
      if (joined) {
        showLayoutToast("These panels share one place now. Click a name to see its panel.", takeBack);
      }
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
      const h = higher ? Math.max(from.h + higher, MIN_PANEL_ROWS) : from.h;
      // Folded up, its height says nothing.
      const size = from.collapsed ? { w } : { w, h, ownHeight: h };
      // Over another one, it would else lie beneath that.
      resize = (now) =>
        wider || higher
          ? bringToFront(
              changeItem(now, panel, (item) => ({ ...item, ...size })),
              panel,
            )
          : now;
      layout.preview(resize(seen));
    },
    drop() {
      letGo();
      layout.change(resize);
    },
    cancel: letGo,
  };
}
