/** Which of the panel's controls can be used, as one table over all that the panel knows. */

import { recordOf, recordsOf } from "../../../shared/loose_values.ts";
import type {
  MissionJob,
  MissionPreview,
  ObjectivePreview,
  PracticeChoice,
  PracticePreview,
} from "../shared/index.ts";
import {
  completableIn,
  MAP_SCOPES,
  missionsIn,
  mostIn,
  runnableIn,
  splitCoverage,
  takesBackHostProgress,
} from "./selection_rules.ts";
import type { ReplayMethod } from "./starting_points.ts";

export type MissionView = "complete" | "practice" | "full";

export type JobName = "mission" | "objective" | "practice";

/** Of the three jobs, the one that the page has started or moves on. */
export type Operation = "" | JobName;

export interface PanelState {
  view: MissionView;
  /** What the player works on. */
  scope: string;
  operation: Operation;
  isRefreshing: boolean;
  isStopping: boolean;
  /** A character's save is being prepared for a replay: nothing else may change the missions. */
  isReplayLocked: boolean;
  /** Everybody gets all progress, which takes its time. */
  hasFullRun: boolean;
  job: MissionJob;
  objective: MissionJob;
  practice: MissionJob;
  /** The one whose result the player sees: the buttons beside it are for no other. */
  seen: Operation;
  /** That result is from before the latest replay by way of the save. */
  isResultOld: boolean;
  /** What comes next is seen, but can't be completed before the player asks for it: he may still click for the last one. */
  isRunOver: boolean;
  /** Not all that is chosen is done. */
  hasRest: boolean;
  preview: MissionPreview | undefined;
  objectivePreview: ObjectivePreview | undefined;
  practicePreview: PracticePreview | undefined;
  /** The player agrees that the whole lobby's progress changes. */
  isAcknowledged: boolean;
  /** Whom the player has named: he accepts the missions. Empty for nobody. */
  targetName: string;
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
const isObjectiveOpen = ({ objective }: PanelState): boolean =>
  objective.coordinated === true && isOneOf(objective, "running", "uncertain", "stopped", "interrupted");

const isSetupHeld = ({ practice }: PanelState): boolean =>
  isOneOf(practice, "running", "uncertain", "stopped");

const isSetupOpen = (state: PanelState): boolean =>
  state.operation === "practice" || (!state.operation && isSetupHeld(state));

/** The character can't be unloaded now: a run is still at it, also one that no page moves on. */
export const needsCharacter = (state: PanelState): boolean =>
  state.operation !== "" ||
  state.hasFullRun ||
  isObjectiveOpen(state) ||
  [state.job, state.practice].some((job) => isOneOf(job, "running"));

const isHalted = ({ job }: PanelState): boolean =>
  isOneOf(job, "uncertain", "stopped", "interrupted") && !job.closed;

/** Those that somebody has to move on, stop or close. */
export function openRuns(state: PanelState): JobName[] {
  const isOpen: Readonly<Record<JobName, boolean>> = {
    objective: isObjectiveOpen(state),
    practice: isSetupHeld(state),
    mission: isHalted(state) || isOneOf(state.job, "running"),
  };
  return (["objective", "practice", "mission"] as const).filter((name) => isOpen[name]);
}

/** The one that the buttons of a run are for. */
export const runAtHand = ({ operation, seen }: PanelState): Operation => operation || seen;

const hasPlacement = ({ completion_context: context }: MissionJob): boolean =>
  Boolean(recordOf(context).placement);

/** Unless nothing is left of it but what the game never lets be completed. */
function mayContinue(job: MissionJob): boolean {
  const { closed, phase, dynamic, operation_scope: scope = "missions", pending } = job;
  const { unavailable, remaining } = splitCoverage(recordsOf(pending));
  const isResumable = phase === "accept" || phase === "complete" || (phase === "prepare" && dynamic === true);
  return !closed && isResumable && scope === "missions" && !(unavailable.length && !remaining.length);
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

function runLabel({ scope, preview }: PanelState): string {
  if (MAP_SCOPES.includes(scope)) return "Apply map / travel changes";
  if (scope === "bounty") return "Complete bounty";
  if (scope === "challenge_credit") return "Repair mission credit";
  return completableIn(preview).length === 1 ? "Complete mission" : "Complete missions";
}

function replayLabel({ practice, startingPoint }: PanelState): string {
  if (practice.state === "running") return "Continue replay setup";
  return startingPoint?.beginning ? "Replay mission" : "Replay from selected objective";
}

function stopState(state: PanelState): { label: string; disabled: boolean } {
  const { job, objective, isStopping } = state;
  const run = runAtHand(state);
  if (run === "objective" && isObjectiveOpen(state)) {
    return { label: "Stop objective setup", disabled: isStopping || objective.state === "interrupted" };
  }
  if (run === "practice") {
    return { label: "Stop replay setup", disabled: isStopping || !isSetupHeld(state) };
  }
  const isToGiveBack = run === "mission" && hasPlacement(job) && isOneOf(job, "uncertain", "stopped");
  return {
    label: isToGiveBack ? "Restore player movement" : "Stop run",
    disabled: isStopping || run !== "mission" || !(isToGiveBack || isOneOf(job, "running")),
  };
}

export function controlStates(state: PanelState) {
  const { view, scope, job, objective, practice, operation, isRefreshing, isAcknowledged } = state;
  const { objectivePreview, practicePreview, startingPoint } = state;
  const isBusy = operation !== "";
  const hasObjective = isObjectiveOpen(state);
  const hasSetup = isSetupOpen(state);
  const isJobRunning = !isBusy && isOneOf(job, "running");

  const run = runAtHand(state);
  const isMission = run === "mission";
  const isObjective = run === "objective" && hasObjective;
  const mayGoOn = isObjective
    ? isOneOf(objective, "running")
    : isMission && (isOneOf(job, "running") || (isOneOf(job, "stopped") && mayContinue(job)));
  const isRecoverable = !isBusy && (isObjective || (isMission && isHalted(state)));
  const isInterrupted = (isObjective ? objective : job).state === "interrupted";

  const stop = stopState(state);
  const isAtWork = isBusy || state.isStopping;
  const hasRun = isAtWork || mayGoOn || isRecoverable || !stop.disabled;
  const mayNotEnd = !isAcknowledged || state.isStopping;
  // The replay has another character loaded: missions would be completed for that one.
  const mayNotGoOn = state.isStopping || state.isReplayLocked;
  const accepts = `Missions are accepted by ${state.targetName}.`;

  const isBarred = isAtWork || !isAcknowledged || hasObjective || state.isReplayLocked;
  const mayNotStart = isBarred || hasSetup || isJobRunning;
  const takesBack = takesBackHostProgress(state.preview);
  const hasPoint = practicePreview?.ok === true && startingPoint && !startingPoint.blocked_reason;

  // The view shows a run of its own: what was told here before would be taken for what comes of it.
  const hasOwnRun = view === "full" || (view === "practice" && state.method === "save" && state.isResultOld);

  const whileFree: ControlState = { disabled: isBusy };
  return {
    missionScope: whileFree,
    missionPreviewBtn: whileFree,
    missionNamesLabel: { disabled: isBusy, hidden: scope !== "named" },
    missionCampaignFilter: { hidden: view !== "practice" },
    missionObjectiveSelect: whileFree,
    missionDlcBtn: whileFree,

    missionRunBtn: {
      label: runLabel(state),
      disabled: mayNotStart || isRefreshing || !isEligible(state) || (takesBack && !state.includesCompleted),
    },
    missionReopenBtn: { disabled: mayNotStart || isRefreshing || !isReopenable(state) },
    missionObjectiveBtn: {
      disabled:
        mayNotStart ||
        isRefreshing ||
        state.isRunOver ||
        objectivePreview?.ok !== true ||
        !state.chosenObjective,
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

    // It keeps its place: a second click on it must not reach what goes on with the run.
    missionCancelBtn: { ...stop, hidden: !hasRun },
    missionResumeBtn: { hidden: isBusy || !mayGoOn, disabled: mayNotGoOn },
    missionRecoverBtn: { hidden: !isRecoverable || isInterrupted, disabled: mayNotEnd || mayNotGoOn },
    missionCloseBtn: { hidden: !isRecoverable, disabled: mayNotEnd },
    missionRunWait: { hidden: !isAtWork || !stop.disabled },

    missionResetOption: { hidden: !takesBack },
    missionObjective: { hidden: !objectivePreview?.objectives?.length },
    missionMapNote: { hidden: !MAP_SCOPES.includes(scope) },
    // What was started elsewhere has to be recovered from here as well.
    missionSharedLabel: { hidden: view === "full" && !isRecoverable },
    missionTarget: {
      label: accepts,
      hidden: !state.targetName || (view !== "complete" && !isRecoverable),
    },
    missionReopenTarget: { label: accepts, hidden: !state.targetName },
    missionRun: { hidden: hasOwnRun && !hasRun && !openRuns(state).length },
    missionRunName: { hidden: !hasRun },
  } satisfies Record<string, ControlState>;
}

/** What the player could do next, or waits for. */
export function actionHint(state: PanelState): string {
  const { view, operation, isRefreshing, isStopping, preview, isAcknowledged, job } = state;
  const openBelow = "A run is still open below. Go on with it, or end it.";
  if (isRefreshing) return "Reading current mission progress…";
  // Where its run is not shown, the lock above the panel tells of it.
  if (state.isReplayLocked) return view === "practice" && state.method === "save" ? openBelow : "";
  if (operation || isStopping) {
    return stopState(state).disabled
      ? "The next run can begin once this one has ended."
      : "Run in progress. You can stop remaining work below.";
  }
  // It may be one that nobody moves on, and this view shows nothing of it.
  if (state.hasFullRun && view === "practice" && state.method === "save") {
    return 'A run is still open in "Full game". Go on with it, or end it.';
  }
  const isOpen = isObjectiveOpen(state) || isSetupOpen(state) || isOneOf(job, "running");
  if (isOpen && isAcknowledged) return openBelow;
  // Where a replay begins is told beside its choice.
  if (preview?.ok !== true && !isOpen) {
    // From the list, he goes on by choosing the next one. What is completed may still be to do for the guests.
    if (state.isRunOver && (state.hasRest || state.includesCompleted || state.scope !== "named")) {
      return "Refresh to detect the tracked mission and current progress.";
    }
    return view === "practice" ? "" : "Choose a mission to see available actions.";
  }
  if (!isAcknowledged) return "Check Allow changes to shared lobby progress to enable actions.";
  if (view !== "complete") return "";
  const runnable = runnableIn(preview).length;
  const most = mostIn(preview);
  if (!runnable) return "Nothing in this selection can be completed now.";
  if (most && runnable > most) return `One run takes up to ${most} missions. Choose fewer.`;
  if (takesBackHostProgress(preview) && !state.includesCompleted) {
    return "This selection includes completed missions. Enable Include completed missions to complete them for guests.";
  }
  if (!state.objectivePreview?.objectives?.length) return "";
  return "Complete objective advances only the selected step; the last one can finish its mission. Complete mission finishes it.";
}
