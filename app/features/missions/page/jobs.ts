/** The three jobs that the game does for this panel. */

import { outcomeOf } from "../../../page/actions/command.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { isUnknownCommand } from "../../../page/game/replies.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { createJobChannel, jobKinds, type MissionJob } from "../shared/index.ts";
import type { JobName, Operation } from "./control_states.ts";

const WAIT_MS = 30_000;

/** Sends one command, once. What the game did not say, the reply's message does. */
export async function askGame<Reply extends object>(
  action: string,
  payload?: Record<string, unknown>,
): Promise<Reply> {
  const result = await bridgeAction(action, payload, WAIT_MS);
  const isUnknown = isUnknownCommand(result);
  const isAnswered = !result.unanswered && result.status !== 0 && !isUnknown;
  const { text } = outcomeOf(result, action);
  const told = { ok: false, message: text, unanswered: result.unanswered === true, isUnknown };
  return (isAnswered ? result.data : told) as Reply;
}

interface Told {
  /** Whose it is; empty for what is said of none of them. */
  name: Operation;
  job: MissionJob;
}

const listeners = createListeners<"told", Told>();

/** Hears of all that there is to tell of a job. */
export const onJobTold = (listener: (told: Told) => void) => listeners.on("told", listener);

export const tellOfJob = (name: Operation, job: MissionJob): void => listeners.tell("told", { name, job });

const channelOf = (name: JobName) =>
  createJobChannel(jobKinds[name], {
    send: askGame<MissionJob>,
    show: (job: MissionJob) => tellOfJob(name, job),
  });

export const jobs = {
  /** Completes missions, or makes them playable again. */
  mission: channelOf("mission"),
  /** Completes one objective, or goes back to it. */
  objective: channelOf("objective"),
  /** Prepares a mission to be played again. */
  practice: channelOf("practice"),
};
