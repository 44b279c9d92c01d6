/** Of the runs over several players, the newest alone may go on: each needs the game's one named player. */

import { attempt } from "../../../page/attempt.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeStatus } from "../../../page/status.ts";
import { cancelScopedRun, partyState } from "../../party/page/index.ts";

const { boostCancelBtn } = elementGroup({ boostCancelBtn: "button" });

/** One that is a single command can't be stopped half-way. */
export function startRun({ canStop = false } = {}): number {
  partyState.scopedRunActive = true;
  boostCancelBtn.disabled = !canStop;
  return ++partyState.scopedRunId;
}

export const isCurrentRun = (run: number): boolean => partyState.scopedRunId === run;

export async function endRun(run: number): Promise<void> {
  if (isCurrentRun(run)) {
    partyState.scopedRunActive = false;
    await attempt("status after a run failed", () => bridgeStatus({ quiet: true }));
  }
  // Another one may have begun since.
  if (!partyState.scopedRunActive) boostCancelBtn.disabled = true;
}

let stopped = 0;

export function stopRun(): void {
  if (!partyState.scopedRunActive) return;
  stopped = partyState.scopedRunId;
  cancelScopedRun();
}

/** By the user, rather than by another command that took the named player from it. */
export const wasStopped = (run: number): boolean => run === stopped;
