/** One tab whose panels the player arranges: what he has done with them, and how that is kept. */

import { type Arrangement, type DockItem, itemOf, itemWith, keptAfter } from "./arrangement.ts";
import { defaultArrangement, defaultCols, inFixedPlaces } from "./default_places.ts";
import { type Size, settle } from "./grid.ts";
import {
  applySavedLayout,
  collectState,
  hideAgain,
  layoutViewportKey,
  loadState,
  removeState,
  saveState,
} from "./saved_layout.ts";
import { createSurface } from "./surface.ts";
import {
  isLayoutLocked,
  type LayoutMode,
  setLayoutLocked,
  storedLayoutMode,
  storeLayoutMode,
} from "./tab_choices.ts";
import { hideLayoutToast } from "./toast.ts";

/** Of a panel that is folded up to its title. */
const COLLAPSED_ROWS = 4;

export type TabLayout = ReturnType<typeof createTabLayout>;

/** `onChange` hears of each change, whoever makes it. */
export function createTabLayout(id: string, tab: HTMLElement, onChange: () => void) {
  const surface = createSurface(tab, draw);
  const { panels, root, titleOf, holderOf } = surface;
  let mode = storedLayoutMode(id);
  let isLocked = isLayoutLocked(id);
  let width = layoutViewportKey();
  let arrangement: Arrangement = { items: [], hidden: [] };
  /** Until the player arranges it himself. */
  let isDefault = false;
  /** What the player would get if he let go now. */
  let previewed: Arrangement | undefined;

  const rowsOf = ({ collapsed, ownHeight, panels, h }: DockItem): number => {
    if (collapsed) return COLLAPSED_ROWS;
    // As high as the highest of a stack: nothing moves when the player looks at another one.
    return ownHeight ?? Math.max(...panels.map((panel) => surface.rowsOf(panel) ?? h));
  };
  /** A panel that shows nothing for now, such as a result, does not hide the others of its stack. */
  const withActive = (item: DockItem): DockItem => {
    const showing = item.panels.filter(surface.holdsSomething);
    return { ...item, active: showing.find((panel) => panel === item.active) ?? showing[0] ?? item.active };
  };
  /** What is kept says how the panels stand to each other: how high they are changes with what they hold. */
  const settled = (now: Arrangement): Arrangement => ({
    ...now,
    items: settle(now.items, rowsOf).map(withActive),
  });

  function draw(): void {
    root.classList.toggle("zorv-layout-locked", isLocked);
    root.classList.toggle("zorv-static-root", mode === "fixed");
    surface.draw(settled(previewed ?? arrangement));
  }

  /** Whoever is led to a panel next finds it where it stays. */
  function drawWhole(): void {
    draw();
    surface.measure();
  }

  const colsOf = (panel: string): number => defaultCols(surface.spanOf(panel), width);
  const sizeOf = (panel: string): Size => ({ w: colsOf(panel), h: surface.rowsOf(panel) ?? 1 });

  function takeWidth(): void {
    width = layoutViewportKey();
    root.dataset.zorvWidth = width;
  }

  const fixed = ({ items, hidden }: Arrangement): Arrangement => ({
    items: inFixedPlaces(items, panels, colsOf),
    hidden,
  });

  function load(): void {
    // What it offers to take back belongs to the arrangement that goes.
    hideLayoutToast();
    takeWidth();
    const saved = mode === "fixed" ? undefined : loadState(id, panels);
    isDefault = !saved || saved.isDefault === true;
    if (mode === "fixed") {
      const items = panels.map((panel) => itemOf(panel, { x: 0, y: 0, w: 0, h: 0 }));
      arrangement = fixed({ items, hidden: [] });
    } else if (saved && !isDefault) arrangement = applySavedLayout(saved, panels, sizeOf);
    else arrangement = hideAgain(defaultArrangement(id, width, panels, colsOf), saved);
    drawWhole();
    onChange();
  }

  function take(next: Arrangement, wasDefault = false): void {
    // To take back what was before would take this back as well.
    hideLayoutToast();
    arrangement = mode === "fixed" ? fixed(next) : next;
    isDefault = wasDefault;
    surface.glide();
    drawWhole();
    // In a set arrangement, what the player folds or hides is back the next time.
    if (mode === "panels") saveState(id, width, { ...collectState(arrangement, panels), isDefault });
    onChange();
  }

  load();

  return {
    id,
    root,
    panels,
    titleOf,
    holderOf,
    sizeOf,
    mode: () => mode,
    setMode(next: LayoutMode): void {
      if (next === mode) return;
      mode = next;
      storeLayoutMode(id, next);
      load();
    },
    /** As the player sees it. */
    seen: () => settled(arrangement),
    shows: (panel: string) => itemWith(arrangement, panel) !== undefined,
    change(next: (seen: Arrangement, settle: typeof settled) => Arrangement): void {
      const seen = settled(arrangement);
      const after = next(seen, settled);
      if (after !== seen) take(keptAfter(after, seen, arrangement));
    },
    /** What it gives brings everything back to how it is now. */
    remember(): () => void {
      const [before, wasDefault] = [arrangement, isDefault];
      return () => take(before, wasDefault);
    },
    /** While the player holds something; without an arrangement, everything goes back to its place. */
    preview(next?: Arrangement): void {
      previewed = next;
      draw();
    },
    isLocked: () => isLocked,
    setLocked(next: boolean): void {
      isLocked = next;
      setLayoutLocked(id, next);
      draw();
      onChange();
    },
    /** Not in a set arrangement, nor where the window has room for one column alone. */
    isPlaced: surface.isPlaced,
    isMovable: () => !isLocked && surface.isPlaced(),
    /** Windows of another width have an arrangement of their own. */
    fitWindow(): void {
      if (layoutViewportKey() === width) return;
      if (mode === "panels") {
        load();
        return;
      }
      takeWidth();
      arrangement = fixed(arrangement);
      drawWhole();
    },
    /** What it gives takes that back. */
    reset(): () => void {
      const bringBack = removeState(id);
      load();
      return () => {
        bringBack();
        load();
      };
    },
  };
}
