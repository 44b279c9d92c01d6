/** A run over several players: one at a time, and it can be stopped between two of them. */

import { elementGroup } from "../../../page/elements.ts";
import { partyState } from "./party_state.ts";

const { boostCancelBtn } = elementGroup({ boostCancelBtn: "button" });

/** The run that the user has stopped himself. */
let stopped = 0;

export function startRun(): number {
  partyState.scopedRunActive = true;
  boostCancelBtn.disabled = false;
  return ++partyState.scopedRunId;
}

export const isCurrentRun = (run: number): boolean => partyState.scopedRunId === run;

export function endRun(): void {
  partyState.scopedRunActive = false;
  boostCancelBtn.disabled = true;
}

/** The run notices before its next player. */
export function cancelScopedRun(): void {
  partyState.scopedRunId++;
  boostCancelBtn.disabled = true;
}

export function stopRun(): void {
  if (!partyState.scopedRunActive) return;
  stopped = partyState.scopedRunId;
  cancelScopedRun();
}

export const wasStopped = (run: number): boolean => run === stopped;
