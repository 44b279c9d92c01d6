/** What the panel holds, and what its controls say. */

import { getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { labelOfTarget, partyState } from "../../party/page/index.ts";
import type {
  MissionEntry,
  MissionJob,
  MissionPreview,
  ObjectivePreview,
  PracticePreview,
} from "../shared/index.ts";
import type { MissionView, Operation, PanelState } from "./control_states.ts";
import { jobs } from "./jobs.ts";
import { missionsIn } from "./selection_rules.ts";
import { type ReplayMethod, startingPoints } from "./starting_points.ts";

export const missionEls = elementGroup({
  missionToolViews: "fieldset",
  missionScope: "select",
  missionResetCompleted: "input",
  missionSharedAck: "input",
  missionObjectiveSelect: "select",
  missionPracticeSelect: "select",
  missionReplayMethod: "select",
});

export const missionTools = stateSlice({
  missionView: "complete" as MissionView,
  /** All missions of the game, once the player wants to choose some. */
  missionCatalog: [] as MissionEntry[],
  /** By name, in the order in which they were chosen. Those that the filters hide are among them. */
  chosenMissions: new Set<string>(),
  missionOperation: "" as Operation,
  isMissionRefreshing: false,
  /** The answer is missing, or from before the game had loaded: it is asked again with the next status. */
  isMissionBehind: false,
  isMissionStopping: false,
  /** The last run, until the player asks for anything else. */
  missionRunOver: "" as Operation,
  isMissionReplayLocked: false,
  /** The game is at a full run. */
  isFullRunOpen: false,
  missionPreview: undefined as MissionPreview | undefined,
  objectivePreview: undefined as ObjectivePreview | undefined,
  practicePreview: undefined as PracticePreview | undefined,
  /** What the game never lets be completed. */
  unavailable: { ofRun: [] as readonly MissionEntry[], ofChoice: [] as readonly MissionEntry[] },
  /** Of which job the player reads; a later one of the same name is another. `isOld` once a replay has begun since. */
  told: { name: "" as Operation, id: undefined as string | undefined, isOld: false },
  /** What the latest run was started to complete; the game's own record only has what is left of it. */
  begun: { id: undefined as string | undefined, missions: [] as MissionEntry[] },
});

export function noteUnheard({ unanswered, isUnknown }: Pick<MissionJob, "unanswered" | "isUnknown">): void {
  if (unanswered !== undefined && !isUnknown) missionTools.isMissionBehind = true;
}

export const replayMethod = () => missionEls.missionReplayMethod.value as ReplayMethod;

export function chooseReplayMethod(method: ReplayMethod): void {
  if (method === replayMethod()) return;
  missionEls.missionReplayMethod.value = method;
  missionEls.missionReplayMethod.dispatchEvent(new Event("change"));
}

export function panelState(): PanelState {
  const { practicePreview, told } = missionTools;
  const { missionScope, missionSharedAck, missionResetCompleted } = missionEls;
  const method = replayMethod();
  const point = getValue(missionEls.missionPracticeSelect);
  const isRunOver = missionTools.missionRunOver === "mission" && missionTools.missionView === "complete";
  return {
    view: missionTools.missionView,
    scope: missionScope.value,
    operation: missionTools.missionOperation,
    isRefreshing: missionTools.isMissionRefreshing,
    isStopping: missionTools.isMissionStopping,
    isReplayLocked: missionTools.isMissionReplayLocked,
    hasFullRun: missionTools.isFullRunOpen,
    job: jobs.mission.job,
    objective: jobs.objective.job,
    practice: jobs.practice.job,
    seen: told.name && told.id === jobs[told.name].job.id ? told.name : "",
    isResultOld: told.isOld,
    isRunOver,
    hasRest: missionsIn(missionTools.missionPreview).some(({ state }) => state !== "completed"),
    preview: isRunOver ? undefined : missionTools.missionPreview,
    objectivePreview: missionTools.objectivePreview,
    practicePreview,
    isAcknowledged: missionSharedAck.checked,
    targetName: partyState.selectedTarget && labelOfTarget(partyState.selectedTarget, partyState),
    includesCompleted: missionResetCompleted.checked,
    chosenObjective: getValue(missionEls.missionObjectiveSelect),
    method,
    startingPoint: startingPoints(practicePreview, method).available.find(
      ({ index }) => String(index) === point,
    ),
  };
}
