/** Which of the panel's controls can be used, as one table over all that the panel knows. */

import { recordOf, recordsOf } from "../../../shared/loose_values.ts";
import type {
  MissionJob,
  MissionPreview,
  ObjectivePreview,
  PracticeChoice,
  PracticePreview,
} from "../shared/index.ts";
import { MAP_SCOPES, missionsIn, mostIn, runnableIn, splitCoverage } from "./selection_rules.ts";
import type { ReplayMethod } from "./starting_points.ts";

export type MissionView = "complete" | "practice" | "full";

/** Of the three jobs, the one that the page has started or moves on. */
export type Operation = "" | "mission" | "objective" | "practice";

export interface PanelState {
  view: MissionView;
  /** What the player works on. */
  scope: string;
  operation: Operation;
  isRefreshing: boolean;
  isStopping: boolean;
  /** A character's save is being prepared for a replay: nothing else may change the missions. */
  isReplayLocked: boolean;
  job: MissionJob;
  objective: MissionJob;
  practice: MissionJob;
  preview: MissionPreview | undefined;
  objectivePreview: ObjectivePreview | undefined;
  practicePreview: PracticePreview | undefined;
  /** The player agrees that the whole lobby's progress changes. */
  isAcknowledged: boolean;
  includesCompleted: boolean;
  chosenObjective: string;
  /** How a mission is replayed; it decides about the starting points. */
  method: ReplayMethod;
  startingPoint: PracticeChoice | undefined;
}

export interface ControlState {
  disabled?: boolean;
  hidden?: boolean;
  label?: string;
}

const isOneOf = (job: MissionJob, ...states: string[]): boolean =>
  Boolean(job.id) && states.includes(job.state ?? "");

/** It has to be finished, stopped or closed before anything else begins. */
export const isObjectiveOpen = ({ objective }: PanelState): boolean =>
  objective.coordinated === true && isOneOf(objective, "running", "uncertain", "stopped", "interrupted");

export const isSetupOpen = ({ operation, practice }: PanelState): boolean =>
  operation === "practice" || (!operation && isOneOf(practice, "running", "uncertain", "stopped"));

const hasPlacement = ({ completion_context: context }: MissionJob): boolean =>
  Boolean(recordOf(context).placement);

/** Unless nothing is left of it but what the game never lets be completed. */
function mayContinue({ phase, dynamic, operation_scope: scope = "missions", pending }: MissionJob): boolean {
  const { unavailable, remaining } = splitCoverage(recordsOf(pending));
  const isResumable = phase === "accept" || phase === "complete" || (phase === "prepare" && dynamic === true);
  return isResumable && scope === "missions" && !(unavailable.length && !remaining.length);
}

const isReopenable = ({ scope, preview }: PanelState): boolean => {
  const missions = missionsIn(preview);
  const isPlayed = ["completed", "active", "accepted"].includes(missions[0]?.state ?? "");
  return (scope === "named" || scope === "current") && missions.length === 1 && isPlayed;
};

/** One run takes so many at once, and needs at least one. */
const isEligible = ({ preview }: PanelState): boolean => {
  const { length } = runnableIn(preview);
  return length > 0 && length <= (mostIn(preview) || length);
};

const takesBackHostProgress = ({ preview }: PanelState): boolean =>
  runnableIn(preview).some(({ resets_host_completion }) => resets_host_completion === true);

function runLabel({ scope, preview }: PanelState): string {
  if (MAP_SCOPES.includes(scope)) return "Apply map / travel changes";
  if (scope === "bounty") return "Complete bounty";
  if (scope === "challenge_credit") return "Repair mission credit";
  return runnableIn(preview).length === 1 ? "Complete mission" : "Complete missions";
}

function replayLabel({ practice, startingPoint }: PanelState): string {
  if (practice.state === "running") return "Continue replay setup";
  return startingPoint?.beginning ? "Replay mission" : "Replay from selected objective";
}

function stopState(state: PanelState): ControlState {
  const { job, objective, practice, operation, isStopping } = state;
  if (isObjectiveOpen(state)) {
    return { label: "Stop objective setup", hidden: objective.state === "interrupted", disabled: isStopping };
  }
  if (isSetupOpen(state)) return { label: "Stop replay setup", hidden: !practice.id, disabled: isStopping };
  const isToGiveBack = hasPlacement(job) && isOneOf(job, "uncertain", "stopped");
  return {
    label: isToGiveBack ? "Restore player movement" : "Stop run",
    hidden: !isToGiveBack && !isOneOf(job, "running"),
    disabled: isStopping || (operation !== "" && operation !== "mission"),
  };
}

export function controlStates(state: PanelState) {
  const { view, scope, job, objective, practice, operation, isRefreshing, isAcknowledged } = state;
  const { objectivePreview, practicePreview, startingPoint } = state;
  const isBusy = operation !== "";
  const hasObjective = isObjectiveOpen(state);
  const hasSetup = isSetupOpen(state);
  const isJobRunning = !isBusy && isOneOf(job, "running");

  const open = hasObjective ? objective : job;
  const mayGoOn = isOneOf(open, "running") || (!hasObjective && isOneOf(job, "stopped") && mayContinue(job));
  const isRecoverable =
    !isBusy && (hasObjective || (isOneOf(job, "uncertain", "stopped", "interrupted") && !job.closed));

  const isBarred = isBusy || !isAcknowledged || hasObjective || state.isReplayLocked;
  const mayNotStart = isBarred || hasSetup || isJobRunning;
  const takesBack = takesBackHostProgress(state);
  const hasPoint = practicePreview?.ok === true && startingPoint && !startingPoint.blocked_reason;

  // The view shows a run of its own.
  const hasOwnRun = view === "full" || (view === "practice" && state.method === "save");

  const whileFree: ControlState = { disabled: isBusy };
  return {
    missionScope: whileFree,
    missionPreviewBtn: whileFree,
    missionNamesLabel: { disabled: isBusy, hidden: scope !== "named" },
    missionNamesTitle: { label: view === "practice" ? "Choose a mission" : "Choose missions" },
    missionCampaignFilter: { hidden: view !== "practice" },
    missionObjectiveSelect: whileFree,
    missionDlcBtn: whileFree,

    missionRunBtn: {
      label: runLabel(state),
      disabled: mayNotStart || isRefreshing || !isEligible(state) || (takesBack && !state.includesCompleted),
    },
    missionReopenBtn: { disabled: mayNotStart || isRefreshing || !isReopenable(state) },
    missionObjectiveBtn: {
      disabled: mayNotStart || isRefreshing || objectivePreview?.ok !== true || !state.chosenObjective,
    },
    missionReplayObjectiveBtn: { disabled: mayNotStart || objective.replay_supported !== true },
    missionRestartLastBtn: { disabled: mayNotStart || objective.restart_supported !== true },
    missionResetAllBtn: { disabled: mayNotStart },

    missionPracticeBtn: {
      label: replayLabel(state),
      disabled:
        isBarred ||
        isRefreshing ||
        (isJobRunning && !hasSetup) ||
        (practice.state !== "running" && !hasPoint),
    },
    missionPracticeSelect: { disabled: isBusy || isRefreshing || !hasPoint },

    missionResumeBtn: { hidden: isBusy || !mayGoOn },
    missionCancelBtn: stopState(state),
    missionRecoverBtn: { hidden: !isRecoverable || open.state === "interrupted", disabled: !isAcknowledged },
    missionCloseBtn: { hidden: !isRecoverable, disabled: !isAcknowledged },

    missionResetOption: { hidden: !takesBack },
    missionObjective: { hidden: !objectivePreview?.objectives?.length },
    missionMapNote: { hidden: !MAP_SCOPES.includes(scope) },
    // What was started elsewhere has to be stopped, or recovered, from here as well.
    missionSharedLabel: { hidden: view === "full" && !isRecoverable },
    missionRun: { hidden: hasOwnRun && !isBusy && !mayGoOn && !isRecoverable && !hasSetup },
  } satisfies Record<string, ControlState>;
}

/** What the player could do next, or waits for. */
export function actionHint(state: PanelState): string {
  const { view, operation, isRefreshing, preview, isAcknowledged, job } = state;
  if (isRefreshing) return "Reading current mission progress…";
  if (operation || isObjectiveOpen(state) || isSetupOpen(state) || isOneOf(job, "running"))
    return "Run in progress. You can stop remaining work below.";
  // Where a replay begins is told beside its choice.
  if (preview?.ok !== true) return view === "practice" ? "" : "Choose a mission to see available actions.";
  if (!isAcknowledged) return "Check Allow changes to shared lobby progress to enable actions.";
  if (view !== "complete") return "";
  const runnable = runnableIn(preview).length;
  const most = mostIn(preview);
  if (!runnable) return "Nothing in this selection can be completed now.";
  if (most && runnable > most) return `One run takes up to ${most} missions. Choose fewer.`;
  if (takesBackHostProgress(state) && !state.includesCompleted) {
    return "This selection includes completed missions. Reopen one to play it again, or enable Include completed missions to complete them for guests.";
  }
  if (!state.objectivePreview?.objectives?.length) return "";
  return "Complete objective advances only the selected step. Complete mission finishes it. Reopen makes it playable again.";
}
