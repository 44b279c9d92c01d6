/** Reads from the game what the panel shows: how the jobs stand, and what can be done with the choice. */

import { newestAnswers } from "../../../page/newest_answer.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { MissionJob, MissionPreview, ObjectivePreview, PracticePreview } from "../shared/index.ts";
import { drawPanel } from "./draw_panel.ts";
import { refreshFullProgress } from "./full_progress/index.ts";
import { askGame } from "./jobs.ts";
import { showCatalog } from "./mission_list.ts";
import { missionEls, missionTools, noteUnheard } from "./panel_state.ts";
import { forgetResult } from "./report_view.ts";
import { missionsIn } from "./selection_rules.ts";
import { renderPracticeChoices, showObjectives, showSelection } from "./selection_view.ts";
import { syncStatuses } from "./statuses.ts";

/** Only the newest reading is shown, and ends the waiting for it. */
const answers = newestAnswers();

async function ask<Reply extends Pick<MissionJob, "unanswered">>(
  action: string,
  payload: Record<string, unknown>,
): Promise<Reply | undefined> {
  const reply = await answers.wait(askGame<Reply>(action, payload));
  if (reply) noteUnheard(reply);
  return reply;
}

async function read(run: () => Promise<void>): Promise<void> {
  missionTools.isMissionRefreshing = true;
  missionTools.isMissionBehind = false;
  drawPanel();
  await run().catch((error) => show({}, `Could not connect to the mission action: ${messageOf(error)}`));
}

interface Previews {
  preview?: MissionPreview;
  objectives?: ObjectivePreview | undefined;
  practice?: PracticePreview | undefined;
}

function show({ preview, objectives, practice }: Previews, problem = ""): void {
  Object.assign(missionTools, {
    isMissionRefreshing: false,
    missionPreview: preview,
    objectivePreview: objectives,
    practicePreview: practice,
  });
  showSelection(problem);
  showObjectives();
  renderPracticeChoices();
  drawPanel();
}

const isOneOf = (scope: string, ...scopes: string[]): boolean => scopes.includes(scope);

/** What the page looks at by itself. */
export const review = (): Promise<void> =>
  read(async () => {
    // A full run has its own view, but a replay has to wait for it.
    const statuses = Promise.all([syncStatuses(), refreshFullProgress()]);
    if ((await answers.wait(statuses)) === undefined) return;
    if (missionEls.missionScope.value === "named") {
      const catalog = await ask<MissionPreview>("mission_preview", { scope: "all" });
      if (!catalog) return;
      if (catalog.ok !== true) return show({}, textOf(catalog.message) || NO_PREVIEW);
      showCatalog(recordsOf(catalog.missions));
    }
    await readChoice();
  });

/** For the player, who wants to go on from what he reads then. */
export function refresh(): Promise<void> {
  missionTools.missionRunOver = "";
  return review();
}

/** After another choice: the catalog is as it was. */
export function refreshChoice(): Promise<void> {
  missionTools.missionRunOver = "";
  forgetResult();
  return read(readChoice);
}

const NO_PREVIEW = "Mission preview unavailable.";

async function readChoice(): Promise<void> {
  const scope = missionEls.missionScope.value;
  const missions = [...missionTools.chosenMissions];
  if (scope === "named" && !missions.length) {
    answers.drop();
    return show({});
  }
  const preview = await ask<MissionPreview>("mission_preview", { scope, missions });
  if (!preview) return;
  if (preview.ok !== true) return show({}, textOf(preview.message) || NO_PREVIEW);

  const [mission, ...others] = missionsIn(preview);
  const isOne = mission !== undefined && !others.length;
  const chosen = scope === "named" ? { scope, missions } : { scope };
  const previews: Previews = { preview };
  if (missionTools.missionView === "practice") {
    if (isOne && isOneOf(scope, "named", "current")) {
      previews.practice = await ask<PracticePreview>("mission_practice_preview", chosen);
      if (!previews.practice) return;
    }
  } else if (isOne && mission.state === "active" && isOneOf(scope, "named", "current", "bounty")) {
    previews.objectives = await ask<ObjectivePreview>("mission_objective_preview", chosen);
    if (!previews.objectives) return;
  }
  show(previews);
}
