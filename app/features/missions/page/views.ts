/** The panel has three views, of which it shows one. */

import { markChosen } from "../../../page/controls/buttons.ts";
import type { MissionView } from "./control_states.ts";
import { drawPanel } from "./draw_panel.ts";
import { refreshFullProgress } from "./full_progress/index.ts";
import { filterNames, listEls } from "./mission_list.ts";
import { missionEls, missionTools } from "./panel_state.ts";
import { refresh } from "./refresh.ts";
import { forgetResult } from "./report_view.ts";
import { showSelection } from "./selection_view.ts";

const panel = missionEls.missionToolViews?.closest<HTMLElement>("[data-zorv-panel]");

let hasReplayFilters = false;

export function showView(view: MissionView): void {
  if (view !== missionTools.missionView) {
    forgetResult();
    panel?.querySelector(".mission")?.scrollTo(0, 0);
  }
  if (panel) panel.dataset.missionShows = view;
  missionTools.missionView = view;
  markChosen("data-mission-view", view);
  if (view === "practice") prepareReplay();
  filterNames();
  drawPanel();
  void (view === "full" ? refreshFullProgress() : refresh());
}

/** One mission of a campaign is what most players want to play again. */
function prepareReplay(): void {
  // They also change the save.
  void zorv.prepareItemTools();
  const { chosenMissions } = missionTools;
  for (const name of [...chosenMissions].slice(1)) chosenMissions.delete(name);
  missionEls.missionScope.value = "named";
  // What the other view has worked on would take up room here, until the game answers.
  missionTools.missionPreview = undefined;
  showSelection();
  if (hasReplayFilters) return;
  hasReplayFilters = true;
  listEls.missionCampaignFilter.value = "story";
  listEls.missionTypeFilter.value = "all";
  listEls.missionStateFilter.value = "all";
}

/** The finder leads to what may be in another view. */
export function turnTo({ target }: Event): void {
  if (!(target instanceof Element)) return;
  const views = target.closest<HTMLElement>("[data-mission-views]")?.dataset.missionViews?.split(" ") ?? [];
  const [view] = views;
  if (view && !views.includes(missionTools.missionView)) showView(view as MissionView);
}
