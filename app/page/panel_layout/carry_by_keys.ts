/** With the focus on its grip, the arrow keys move a panel, and with Shift they size it. */

import type { PanelAt } from "./carry_by_pointer.ts";
import { COLS } from "./grid.ts";
import { type Held, holdEdge, holdPanel } from "./held_panel.ts";
import { showLayoutToast } from "./toast.ts";

const STEPS: Readonly<Record<string, readonly [cols: number, rows: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

const ENDS: Readonly<Record<string, "drop" | "cancel">> = { Enter: "drop", " ": "drop", Escape: "cancel" };

export function carryByKeys(panelAt: (element: Element) => PanelAt | undefined): void {
  let held: Held | undefined;
  let cols = 0;
  let rows = 0;

  function letGo(how: "drop" | "cancel"): void {
    const was = held;
    held = undefined;
    was?.[how]();
  }

  function move({ layout, panel }: PanelAt, [right, down]: readonly [number, number]): void {
    if (!held) {
      held = holdPanel(layout, panel);
      cols = 0;
      rows = 0;
      showLayoutToast(
        "Arrow keys move the panel, with Shift they size it. Enter puts it down, Escape takes it back.",
      );
    }
    if (!held) return;
    const { x, y, w } = held.from;
    cols = Math.min(Math.max(cols + right, -x), COLS - w - x);
    rows = Math.max(rows + down, -y);
    // As if the pointer were on its title.
    held.move(cols, rows, { x: x + cols + 1, y: y + rows + 1 });
  }

  document.addEventListener("keydown", (event) => {
    const grip = event.target instanceof Element ? event.target.closest(".zorv-panel-grip") : null;
    const focused = grip ? panelAt(grip) : undefined;
    if (!grip || !focused?.layout.isMovable()) return;
    const step = STEPS[event.key];
    const end = held && ENDS[event.key];
    if (!step && !end) return;
    event.preventDefault();
    if (end) letGo(end);
    if (!step) return;
    if (event.shiftKey) {
      letGo("drop");
      const edge = holdEdge(focused.layout, focused.panel, "se");
      edge?.move(...step, { x: 0, y: 0 });
      edge?.drop();
    } else {
      move(focused, step);
    }
    grip.scrollIntoView({ block: "nearest" });
  });
  document.addEventListener("focusout", () => letGo("drop"));
}
