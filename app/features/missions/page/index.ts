/** Missions, objectives and discoveries that the game completes for the lobby, or lets be played again. */

import { onClick } from "../../../page/controls/clicks.ts";
import type { StatusView } from "../../../page/game/status_views.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { JobName, MissionView } from "./control_states.ts";
import { drawPanel } from "./draw_panel.ts";
import { flows } from "./flow_table.ts";
import { continueRun, lookAtRun, recoverRun, startFlow, stopRun } from "./flows.ts";
import { forgetLobby, refreshFullProgress, wireFullProgress } from "./full_progress/index.ts";
import { jobs, onJobTold } from "./jobs.ts";
import { chooseMission, filterNames, listEls, renderNames, wireMissionList } from "./mission_list.ts";
import { missionEls, missionTools, replayMethod } from "./panel_state.ts";
import { refresh, refreshChoice, review } from "./refresh.ts";
import { forgetResult, showJob } from "./report_view.ts";
import { startSaveReplay, wireSaveReplay } from "./save_replay/index.ts";
import { renderPracticeChoices } from "./selection_view.ts";
import {
  askDialogueSkip,
  checkAccess,
  readStatus,
  reviewDialogueSkip,
  statusButtons,
} from "./small_requests.ts";
import { syncStatuses } from "./statuses.ts";
import { showView, turnTo } from "./views.ts";

const isSeen = (): boolean => !document.hidden && missionEls.missionToolViews.checkVisibility();

const isFree = (): boolean => !missionTools.missionOperation && !missionTools.isMissionRefreshing;

/** Whoever opens the page wants to know how his missions stand now. */
function lookWhenSeen(look = refresh): void {
  if (!isSeen() || !isFree()) return;
  void (missionTools.missionView === "full" ? refreshFullProgress() : look());
  void reviewDialogueSkip();
}

const FOLLOW_MS = 1500;

/** A job that runs without this page is followed for as long as somebody looks. */
const followJobs = sharedRun(async () => {
  const isRunning = Object.values(jobs).some(({ job }) => job.id && job.state === "running");
  if (isRunning && isFree() && isSeen() && (await syncStatuses())) await refresh();
});

function start(button: HTMLElement, { detail }: MouseEvent) {
  // Whoever clicks on and on still means the last run.
  if (detail > 1 && missionTools.missionRunOver) return;
  // The one button for a replay serves both ways.
  const isBySave = button.id === "missionPracticeBtn" && replayMethod() === "save";
  return isBySave ? startSaveReplay(button) : startFlow(button);
}

const clicks: Readonly<Record<string, (button: HTMLElement, event: MouseEvent) => unknown>> = {
  "[data-mission-view]": ({ dataset }) => showView(dataset.missionView as MissionView),
  "#missionPreviewBtn": refresh,
  "[data-mission]"({ dataset }) {
    chooseMission(dataset.mission ?? "");
    renderNames();
    return refreshChoice();
  },
  "#missionClearSelection"() {
    missionTools.chosenMissions.clear();
    renderNames();
    return refreshChoice();
  },
  [Object.keys(flows)
    .map((id) => `#${id}`)
    .join()]: start,
  "#missionResumeBtn": continueRun,
  "#missionRecoverBtn": () => recoverRun("continue"),
  "#missionCloseBtn": () => recoverRun("close"),
  "#missionCancelBtn": stopRun,
  "[data-mission-run]": ({ dataset }) => lookAtRun(dataset.missionRun as JobName),
  [statusButtons]: readStatus,
  "#missionDlcBtn": checkAccess,
  "#dialogueSkipToggle": () => askDialogueSkip("dialogue_skip_toggle"),
  "#dialogueSkipStatus": () => askDialogueSkip("dialogue_skip_status"),
};

function wire(): void {
  wireFullProgress();
  wireMissionList();
  for (const [buttons, run] of Object.entries(clicks)) onClick(buttons, run);
  const { missionScope, missionResetCompleted, missionSharedAck } = missionEls;
  missionScope.addEventListener("change", () => {
    forgetResult();
    return refresh();
  });
  for (const control of [
    missionResetCompleted,
    missionSharedAck,
    missionEls.missionObjectiveSelect,
    missionEls.missionPracticeSelect,
  ]) {
    control.addEventListener("change", drawPanel);
  }
  const filters = [listEls.missionStateFilter, listEls.missionTypeFilter, listEls.missionCampaignFilter];
  const filter = () => filterNames() && refreshChoice();
  for (const control of [...filters, listEls.missionSort]) control.addEventListener("change", filter);
  listEls.missionNameSearch.addEventListener("input", filter);
  missionEls.missionToolViews.closest("[data-zorv-panel]")?.addEventListener("zorv-reveal", turnTo);

  onJobTold(({ name, job }) => {
    showJob(name, job);
    drawPanel();
  });
  window.addEventListener("zorv-targets-changed", drawPanel);
  // The page is arranged by then.
  onTabShown(() => requestAnimationFrame(() => lookWhenSeen()));
  setInterval(followJobs, FOLLOW_MS);
  wireSaveReplay();
  renderPracticeChoices();
  drawPanel();
}

const gameView: StatusView = {
  name: "missions",
  // Each time that the game comes, not with each status. One that is still loading may know of none yet.
  part: ({ snapshot_ready }) => snapshot_ready !== false,
  isBehind: () => missionTools.isMissionBehind,
  show() {
    // What is being read was asked for before that, and whoever is away looks later.
    missionTools.isMissionBehind ||= !isSeen() || !isFree();
    lookWhenSeen(review);
  },
  // Another lobby may come with it.
  clear: forgetLobby,
};

export const missions: PageFeature = { name: "missions", wire, statusViews: [gameView] };
