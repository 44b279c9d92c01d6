/** The three jobs that the game does for this panel. */

import { outcomeOf } from "../../../page/actions/command.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { createJobChannel, jobKinds, type MissionJob } from "../shared/index.ts";

const WAIT_MS = 30_000;

/** Sends one command, once. What the game did not say, the reply's message does. */
export async function askGame<Reply extends object>(
  action: string,
  payload?: Record<string, unknown>,
): Promise<Reply> {
  const result = await bridgeAction(action, payload, WAIT_MS);
  const isAnswered = !result.unanswered && result.status !== 0;
  const { text } = outcomeOf(result, action);
  const told = { ok: false, message: text, unanswered: result.unanswered === true };
  return (isAnswered ? result.data : told) as Reply;
}

const listeners = createListeners<"told", MissionJob>();

/** Hears of all that there is to tell of a job. */
export const onJobTold = (listener: (job: MissionJob) => void) => listeners.on("told", listener);

export const tellOfJob = (job: MissionJob): void => listeners.tell("told", job);

const surroundings = { send: askGame<MissionJob>, show: tellOfJob };

/** Completes missions, or makes them playable again. */
export const missionJob = createJobChannel(jobKinds.mission, surroundings);
/** Completes one objective, or goes back to it. */
export const objectiveJob = createJobChannel(jobKinds.objective, surroundings);
/** Prepares a mission to be played again. */
export const practiceJob = createJobChannel(jobKinds.practice, surroundings);
