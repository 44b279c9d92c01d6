/** Draws what the player can do, after any change. */

import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { actionHint, controlStates } from "./control_states.ts";
import { drawControls } from "./draw_controls.ts";
import { drawFate } from "./fate.ts";
import { drawLastObjective } from "./last_objective.ts";
import { drawOpenRuns } from "./open_runs.ts";
import { missionEls, panelState } from "./panel_state.ts";
import { drawSaveReplay, saveReplayState } from "./save_replay/panel.ts";
import { saveReplayControls } from "./save_replay/replay_controls.ts";
import { drawReplayNote } from "./selection_view.ts";

const { missionActionHint } = elementGroup({ missionActionHint: "p" });

export function drawPanel(): void {
  const state = panelState();
  const replay = saveReplayState(state);
  drawControls({ ...controlStates(state), ...saveReplayControls(replay) });
  drawScope(missionEls.missionScope, state.scope === "named");
  drawFate(state);
  drawOpenRuns(state);
  drawLastObjective();
  setLine(missionActionHint, actionHint(state));
  if (!replay.isSaveMethod) drawReplayNote(state);
  drawSaveReplay(replay);
}

/** Where single missions are chosen, their list needs the room. A size of 0 would still be one to the style sheets. */
function drawScope(list: HTMLSelectElement, isFolded: boolean): void {
  if (isFolded) list.removeAttribute("size");
  else list.size = list.length;
}
