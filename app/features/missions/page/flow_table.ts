/** The commands that begin a job, by their button. */

import { gameProblem } from "../../../page/actions/command.ts";
import type { Question } from "../../../page/actions/dialogs.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import { namesReached, partyState } from "../../party/page/index.ts";
import type { MissionEntry, MissionJob } from "../shared/index.ts";
import type { JobName } from "./control_states.ts";
import { jobs } from "./jobs.ts";
import { missionEls, missionTools } from "./panel_state.ts";
import {
  completableIn,
  isCategory,
  missionsIn,
  runnableIn,
  startScope,
  takesBackHostProgress,
} from "./selection_rules.ts";

type Payload = Record<string, unknown>;

/** What the player reads when the game's answer got lost: what is not known, and where it can be looked up. */
export type Unconfirmed = readonly [what: string, advice: string];

/** What there is to tell of a command that has come to nothing. */
export const refusalOf = <Job extends MissionJob>(reply: Job, [what, advice]: Unconfirmed): MissionJob =>
  reply.unanswered ? { message: `${what}: ${textOf(reply.message)} ${advice}`, unanswered: true } : reply;

export const CHECK_JOB = "Check job status.";
export const CHECK_OBJECTIVE = "Check objective status.";

interface Flow {
  job: JobName;
  action: string;
  payload(): Payload;
  unconfirmed: Unconfirmed;
  /** The named player accepts its missions. */
  isAccepted?: true;
  /** For what would change very much by a slip of the hand. */
  question?: () => Question | undefined;
  /** What it is to complete, for the report. */
  completes?: () => MissionEntry[];
}

export const acknowledged = (): Payload => ({
  acknowledge_shared_progress: missionEls.missionSharedAck.checked,
});

/** Who accepts the missions. */
export const target = (): Payload =>
  partyState.selectedTarget
    ? { target_scope: "selected", target_player: partyState.selectedTarget }
    : { target_scope: "local" };

/** Everyone there gets what is completed. */
export const lobbyNow = (): readonly string[] => namesReached("all");

/** Of whoever has left nothing depends; who has come would get it as well. */
export const hasJoined = (lobby: readonly string[]): boolean =>
  lobbyNow().some((name) => !lobby.includes(name));

/** Why nothing can begin now. The replay has another character loaded: missions would be completed for that one. */
export const startProblem = (): string =>
  missionTools.isMissionReplayLocked
    ? "A mission replay is being prepared. Wait until it has ended."
    : gameProblem();

/**
 * Asked right before a run begins: why it can't for those whom the player has seen. A game that loads a map says nothing,
 * and may let somebody in. Whoever accepts the missions has to be there.
 */
export async function changeSince(lobby: readonly string[], accepting = ""): Promise<MissionJob | undefined> {
  await bridgeStatus({ quiet: true });
  const isChanged = hasJoined(lobby) || (accepting !== "" && !lobbyNow().includes(accepting));
  const message = startProblem() || (isChanged ? "Not sent: the party has changed meanwhile." : "");
  return message ? { ok: false, message, unanswered: false } : undefined;
}

const namesOf = (missions: readonly { name: string }[]): string[] => missions.map(({ name }) => name);

function completePayload(): Payload {
  const { missionPreview: preview = {} } = missionTools;
  return {
    scope: startScope(preview),
    missions: namesOf(runnableIn(preview)),
    reset_completed: missionEls.missionResetCompleted.checked && takesBackHostProgress(preview),
  };
}

function askForMany(): Question | undefined {
  const { missionPreview: preview } = missionTools;
  const { length } = completableIn(preview);
  if (!isCategory(preview) || length < 2) return undefined;
  return {
    title: "Complete missions",
    text: `Complete ${length} missions for everyone in the lobby? What is completed can't be undone.`,
    confirm: "Complete missions",
  };
}

function chosenObjective(): MissionEntry[] {
  const { value } = missionEls.missionObjectiveSelect;
  const objective = recordsOf(missionTools.objectivePreview?.objectives).find(({ token }) => token === value);
  return [{ name: value, title: textOf(objective?.title, value) }];
}

export const flows: Readonly<Record<string, Flow>> = {
  missionRunBtn: {
    job: "mission",
    action: "mission_start",
    payload: completePayload,
    unconfirmed: ["Result not confirmed", "Check job status before retrying."],
    isAccepted: true,
    question: askForMany,
    completes: () => runnableIn(missionTools.missionPreview),
  },
  missionReopenBtn: {
    job: "mission",
    action: "mission_start",
    payload: () => ({
      scope: "named",
      mode: "reopen",
      reset_completed: true,
      missions: namesOf(missionsIn(missionTools.missionPreview)),
    }),
    unconfirmed: ["Reopen result unconfirmed", CHECK_JOB],
    isAccepted: true,
  },
  missionRestartLastBtn: {
    job: "mission",
    action: "mission_start",
    payload: () => ({
      scope: "named",
      mode: "reopen",
      reset_completed: true,
      missions: [jobs.objective.job.mission],
    }),
    unconfirmed: ["Result unconfirmed", CHECK_JOB],
    isAccepted: true,
  },
  missionResetAllBtn: {
    job: "mission",
    action: "mission_start",
    payload: () => ({
      scope: "all",
      mode: "reset_completed",
      reset_completed: true,
      missions: [],
    }),
    unconfirmed: ["Result unconfirmed", CHECK_JOB],
    isAccepted: true,
    question: () => ({
      title: "Reset all missions for replay",
      text: "Make every completed mission playable again, for everyone in the lobby? The campaign then begins anew.",
      confirm: "Reset all missions",
    }),
  },
  missionObjectiveBtn: {
    job: "objective",
    action: "mission_objective_complete",
    payload: () => ({
      preview_id: missionTools.objectivePreview?.preview_id,
      objective_token: missionEls.missionObjectiveSelect.value,
    }),
    unconfirmed: ["Objective result unconfirmed", CHECK_OBJECTIVE],
    completes: chosenObjective,
  },
  missionReplayObjectiveBtn: {
    job: "objective",
    action: "mission_objective_replay",
    payload: () => ({}),
    unconfirmed: ["Replay result unconfirmed", "Check last objective before trying another action."],
  },
  missionPracticeBtn: {
    job: "practice",
    action: "mission_practice_start",
    payload: () => ({
      preview_id: missionTools.practicePreview?.preview_id,
      checkpoint: Number(missionEls.missionPracticeSelect.value),
    }),
    unconfirmed: ["Replay setup result unconfirmed", "Read status before repeating it."],
  },
};
