/** The panels of one tab as the player sees them, each drawn in its place. */

import { render } from "lit-html";
import type { Arrangement, DockItem } from "./arrangement.ts";
import { bottomOf, CELL_HEIGHT } from "./grid.ts";
import { fitLists } from "./list_room.ts";
import { panelHeader } from "./panel_header.ts";

/** Between panels, in pixels. */
export const GAP = 16;
const BORDER = 1;

/** A little longer than the style sheet says. */
const GLIDE_MS = 250;

/** Its panels that hold something; of the spawner's two sets, the one that is made to be arranged. */
const PANELS = ':scope > [data-zorv-panel]:has(> h2 + *):not([data-dev-shell="fixed"])';

interface Holder {
  holder: HTMLElement;
  header: HTMLElement;
  panel: HTMLElement;
}

/** The player sizes it by these. */
const EDGES = ["e", "s", "se"];

function hold(panel: HTMLElement): Holder {
  const holder = document.createElement("div");
  // Where it was, another panel may come: whoever clicks twice means this one.
  holder.dataset.zorvItem = panel.dataset.zorvPanel;
  const header = document.createElement("header");
  header.className = "zorv-panel-chrome";
  panel.classList.add("zorv-dock-panel");
  const edges = EDGES.map((edge) => {
    const element = document.createElement("span");
    element.dataset.edge = edge;
    return element;
  });
  holder.append(header, panel, ...edges);
  return { holder, header, panel };
}

/** Tells when a panel has become higher or lower by itself. */
export function createSurface(tab: HTMLElement, onHeights: () => void) {
  const root = document.createElement("div");
  root.dataset.zorvLayoutRoot = "";
  /**
   * What holds each panel, in the order of the page. Afterwards nothing moves there, whatever the player does: frames
   * would load anew, and lists would lose their place.
   */
  const holders = new Map<string, Holder>();
  /** As high as each panel is by itself. */
  const rows = new Map<string, number>();
  /** Others come when they have something to say. */
  const holdsSomething = (panel: string): boolean => rows.get(panel) !== 0;

  const sizes = new ResizeObserver((changed) => {
    const panels = new Set(changed.map(({ target }) => target.closest<HTMLElement>(".zorv-dock-panel")));
    for (const panel of panels) {
      if (panel) fitLists(panel, panel.parentElement?.matches(".zorv-own-height") === true);
    }
    measure();
  });
  for (const panel of tab.querySelectorAll<HTMLElement>(PANELS)) {
    const held = hold(panel);
    root.append(held.holder);
    holders.set(panel.dataset.zorvPanel ?? "", held);
    // What it holds may need more or less, while the panel is as high as the player wants it.
    for (const part of [panel, ...panel.children]) sizes.observe(part);
  }
  const allHidden = document.createElement("p");
  allHidden.className = "quiet";
  allHidden.textContent = "You have hidden all panels of this tab. View → Panels brings them back.";
  tab.append(root, allHidden);

  function measure(): void {
    // Another tab is open.
    if (!root.offsetWidth) return;
    let isNews = false;
    for (const [name, { holder, panel }] of holders) {
      const height = panel.hidden ? 0 : panel.offsetTop + panel.offsetHeight + BORDER + GAP;
      const taken = Math.ceil(height / CELL_HEIGHT);
      // They say nothing about the panel itself, but whether it holds something.
      const isOther = holder.matches(".zorv-panel-hidden, .zorv-panel-collapsed, .zorv-own-height");
      if (isOther && holdsSomething(name) === taken > 0) continue;
      isNews ||= rows.get(name) !== taken;
      rows.set(name, taken);
    }
    if (isNews) onHeights();
  }

  const titleOf = (panel: string): string => holders.get(panel)?.panel.dataset.zorvTitle ?? panel;

  function drawItem(item: DockItem, order: number): void {
    for (const panel of item.panels) {
      const held = holders.get(panel);
      if (!held) continue;
      const { classList, style } = held.holder;
      for (const side of ["x", "y", "w", "h"] as const) style.setProperty(`--${side}`, `${item[side]}`);
      style.zIndex = `${item.z}`;
      style.order = `${order}`;
      classList.remove("zorv-panel-hidden");
      classList.toggle("zorv-stack", item.panels.length > 1);
      classList.toggle("zorv-stack-active", panel === item.active);
      classList.toggle("zorv-panel-collapsed", item.collapsed);
      classList.toggle("zorv-own-height", item.ownHeight !== undefined);
      const panels = item.panels.filter(holdsSomething);
      render(panelHeader({ ...item, panels }, panel, titleOf), held.header);
    }
  }

  return {
    root,
    measure,
    /** What changes next, the player sees on its way; but not what he has just put into its place. */
    glide(): void {
      const others = [...holders.values()].filter(({ holder }) => !holder.matches(".zorv-held"));
      const mark = (isGliding: boolean) => {
        for (const { holder } of others) holder.classList.toggle("zorv-gliding", isGliding);
      };
      mark(true);
      setTimeout(mark, GLIDE_MS, false);
    },
    panels: [...holders.keys()] as readonly string[],
    titleOf,
    holdsSomething,
    /** Its width by itself, in twelfths of the tab. */
    spanOf: (panel: string) => Number(holders.get(panel)?.panel.dataset.zorvSpan) || 6,
    holderOf: (panel: string) => holders.get(panel)?.holder,
    /** Unknown until it has been seen. */
    rowsOf: (panel: string) => rows.get(panel),
    /** Where there is room for one column alone, and in a set arrangement, they stand one after the other. */
    isPlaced: () => getComputedStyle(root).display === "block",
    draw({ items, hidden }: Arrangement): void {
      for (const { panel } of hidden) holders.get(panel)?.holder.classList.add("zorv-panel-hidden");
      const downwards = [...items].sort((one, other) => one.y - other.y || one.x - other.x);
      downwards.forEach(drawItem);
      allHidden.hidden = items.some(({ h }) => h > 0);
      root.style.setProperty("--rows", `${Math.max(0, ...items.map(bottomOf))}`);
    },
  };
}
