/** Panels are dragged by their titles, sized by their edges, and pulled out of a stack by their tabs. */

import { detach, uncover } from "./arrangement.ts";
import { CELL_HEIGHT, type Point } from "./grid.ts";
import { colWidth, type Edge, type Held, holdEdge, holdPanel } from "./held_panel.ts";
import type { TabLayout } from "./tab_layout.ts";

/** Nobody clicks without moving at all. */
const DRAG_PX = 8;
/** That close to the edge of the page, it scrolls. */
const SCROLL_PX = 48;

export interface PanelAt {
  layout: TabLayout;
  panel: string;
}

/** Gives nothing when what is pressed can't be held. */
type Grab = () => Held | undefined;

/** In columns and rows. */
function pointOf(layout: TabLayout, { clientX, clientY }: PointerEvent): Point {
  const { left, top } = layout.root.getBoundingClientRect();
  return { x: (clientX - left) / colWidth(layout), y: (clientY - top) / CELL_HEIGHT };
}

function pullOut(layout: TabLayout, panel: string, press: PointerEvent): Held | undefined {
  if (!layout.isPlaced()) {
    // Where the pointer is says nothing of its place in a wider window.
    layout.change((seen, settled) => detach(seen, panel, {}, settled));
    return undefined;
  }
  const takeBack = layout.remember();
  const { x, y } = pointOf(layout, press);
  // So that its title is under the pointer.
  const place = { x: Math.floor(x) - 1, y: Math.floor(y) - 1 };
  layout.change((seen, settled) => detach(seen, panel, place, settled));
  const held = holdPanel(layout, panel, takeBack);
  if (!held) return undefined;
  const cancel = () => {
    held.cancel();
    takeBack();
  };
  return { ...held, cancel };
}

function grabAt({ layout, panel }: PanelAt, press: PointerEvent): Grab | undefined {
  const at = (selector: string) => (press.target as Element).closest<HTMLElement>(selector);
  const tab = at(".zorv-stack-tab")?.dataset.panelId;
  if (tab) return () => pullOut(layout, tab, press);
  if (!layout.isMovable()) return undefined;
  const edge = at("[data-edge]")?.dataset.edge as Edge | undefined;
  if (edge) return () => holdEdge(layout, panel, edge);
  return at(".zorv-panel-handle") ? () => holdPanel(layout, panel) : undefined;
}

function follow(layout: TabLayout, press: PointerEvent, grab: Grab): void {
  const page = layout.root.closest(".tab-shell") ?? document.documentElement;
  const { top, bottom } = page.getBoundingClientRect();
  const start = pointOf(layout, press);
  const end = new AbortController();
  const { signal } = end;
  let held: Held | undefined;
  let last = press;

  function move(event: PointerEvent): void {
    last = event;
    const way = Math.abs(event.clientX - press.clientX) + Math.abs(event.clientY - press.clientY);
    if (!held && way < DRAG_PX) return;
    if (!held) {
      // Frames that it passes would keep the pointer to themselves, and what comes to stand under it would be clicked.
      layout.root.setPointerCapture(press.pointerId);
      held = grab();
      if (!held) {
        end.abort();
        return;
      }
      scroll();
    }
    const at = pointOf(layout, event);
    held.move(at.x - start.x, at.y - start.y, at);
  }
  function scroll(): void {
    if (signal.aborted) return;
    const above = Math.min(0, last.clientY - top - SCROLL_PX);
    const below = Math.max(0, last.clientY - bottom + SCROLL_PX);
    if (above || below) {
      page.scrollBy(0, (above + below) / 4);
      move(last);
    }
    requestAnimationFrame(scroll);
  }
  const letGo = (how: "drop" | "cancel") => {
    end.abort();
    held?.[how]();
  };
  window.addEventListener("pointermove", move, { signal });
  window.addEventListener("pointerup", () => letGo("drop"), { signal });
  window.addEventListener("pointercancel", () => letGo("cancel"), { signal });
  const takeBack = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    // Whatever else is open, such as a tour, stays so.
    event.stopPropagation();
    letGo("cancel");
  };
  window.addEventListener("keydown", takeBack, { signal, capture: true });
}

export function carryByPointer(panelAt: (element: Element) => PanelAt | undefined): void {
  document.addEventListener("pointerdown", (event) => {
    const { target } = event;
    const pressed = event.button === 0 && target instanceof Element && panelAt(target);
    if (!pressed) return;
    const { layout, panel } = pressed;
    if (!target.closest(".zorv-panel-actions, [data-edge]")) layout.change((seen) => uncover(seen, panel));
    // By all the rest, a finger scrolls.
    if (event.pointerType === "touch" && !target.closest(".zorv-panel-grip, [data-edge='se']")) return;
    const grab = grabAt(pressed, event);
    if (grab) follow(layout, event, grab);
  });
}
