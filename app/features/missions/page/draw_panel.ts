/** Draws what the player can do, after any change. */

import { elementGroup } from "../../../page/elements.ts";
import { setLine } from "../../../page/lines.ts";
import { actionHint, type ControlState, controlStates } from "./control_states.ts";
import { panelState } from "./panel_state.ts";
import { drawReplayNote } from "./selection_view.ts";

const { missionActionHint } = elementGroup({ missionActionHint: "p" });

export function drawPanel(): void {
  const state = panelState();
  for (const [id, control] of Object.entries<ControlState>(controlStates(state))) {
    const element = document.getElementById(id);
    if (!element) continue;
    const { disabled, hidden, label } = control;
    if (hidden !== undefined) element.hidden = hidden;
    if (disabled !== undefined) element.toggleAttribute("disabled", disabled);
    if (label !== undefined) setLine(element, label);
  }
  setLine(missionActionHint, actionHint(state));
  drawReplayNote();
}
