/** A run over several players: one at a time, and it can be stopped between two of them. */

import { partyState } from "./party_state.ts";

/** The run that the user has stopped himself. */
let stopped = 0;

export function startRun(): number {
  partyState.scopedRunActive = true;
  return ++partyState.scopedRunId;
}

export const isCurrentRun = (run: number): boolean => partyState.scopedRunId === run;

export function endRun(): void {
  partyState.scopedRunActive = false;
}

/** The run notices before its next player. */
export function cancelScopedRun(): void {
  partyState.scopedRunId++;
}

export function stopRun(): void {
  if (!partyState.scopedRunActive) return;
  stopped = partyState.scopedRunId;
  cancelScopedRun();
}

export const wasStopped = (run: number): boolean => run === stopped;
