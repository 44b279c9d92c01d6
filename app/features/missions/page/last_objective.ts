/** Beside the buttons that go back to what was done last: what that is. */

import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { titleOf } from "./catalog_rules.ts";
import { jobs } from "./jobs.ts";
import { missionTools } from "./panel_state.ts";

const { missionLastAdvanced, missionLastObjective } = elementGroup({
  missionLastAdvanced: "span",
  missionLastObjective: "span",
});

/** The game names the mission alone; the objective is known where it was chosen here. */
export function drawLastObjective(): void {
  const { id, mission, restart_supported, replay_supported } = jobs.objective.job;
  const { begun, missionCatalog } = missionTools;
  const name = textOf(mission);
  const title = titleOf(missionCatalog.find((entry) => entry.name === name) ?? { name });
  const objectives = id && id === begun.id ? begun.missions.map(titleOf) : [];
  setLine(missionLastAdvanced, restart_supported ? title : "");
  setLine(missionLastObjective, replay_supported ? [title, ...objectives].join(": ") : "");
  for (const line of [missionLastAdvanced, missionLastObjective]) line.hidden = !line.textContent;
}
