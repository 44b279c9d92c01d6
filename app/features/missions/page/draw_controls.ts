import { setLine } from "../../../page/controls/lines.ts";
import type { ControlState } from "./control_states.ts";

/** By the controls' ids. */
export function drawControls(states: Readonly<Record<string, ControlState>>): void {
  for (const [id, { disabled, hidden, label }] of Object.entries(states)) {
    const element = document.getElementById(id);
    if (!element) continue;
    if (hidden !== undefined) element.hidden = hidden;
    if (disabled !== undefined) element.toggleAttribute("disabled", disabled);
    if (label !== undefined) setLine(element, label);
  }
}
