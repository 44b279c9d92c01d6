/** Which controls of a full run can be used, and what the player could do next. */

import { type FullProgressPreview, type FullProgressRun, jobKinds } from "../../shared/index.ts";
import type { ControlState } from "../control_states.ts";

export interface FullProgressState {
  run: FullProgressRun;
  preview: FullProgressPreview | undefined;
  /** The page starts a run, or moves one on. */
  isBusy: boolean;
  isChecking: boolean;
  isStopping: boolean;
  /** A character's save is being prepared for a replay: nothing else may change the missions. */
  isReplayLocked: boolean;
  /** The player agrees that everybody's progress changes. */
  isAcknowledged: boolean;
  /** Whatever has been left open may be given up for a new run. */
  mayReplace: boolean;
}

const isOneOf = ({ id, state = "" }: FullProgressRun, ...states: string[]): boolean =>
  Boolean(id) && states.includes(state);

/** It has to be taken up again, or closed, before another one begins. */
export const isHalted = (run: FullProgressRun): boolean =>
  isOneOf(run, "stopped", "uncertain", "interrupted");

const mayResume = (run: FullProgressRun): boolean =>
  isOneOf(run, ...(jobKinds.fullProgress.resume?.from ?? []));

export const isRunning = (run: FullProgressRun): boolean => isOneOf(run, "running");

const isInTheWay = ({ run, mayReplace }: FullProgressState): boolean => isHalted(run) && !mayReplace;

export function fullProgressControls(state: FullProgressState) {
  const { run, preview, isBusy, isReplayLocked, isAcknowledged } = state;
  const mayStart = preview?.ok === true && preview.allowed === true && isAcknowledged && !isReplayLocked;
  const canStop = isRunning(run) && !state.isStopping;
  return {
    fullProgressPreview: { disabled: isBusy || state.isChecking },
    fullProgressStart: { disabled: isBusy || isRunning(run) || isInTheWay(state) || !mayStart },
    // It keeps its place: a second click on it must not reach what goes on with the run.
    fullProgressStop: { hidden: !isBusy && !isRunning(run) && !isHalted(run), disabled: !canStop },
    fullProgressWait: { hidden: !isBusy || canStop },
    fullProgressContinue: {
      hidden: isBusy || !(isRunning(run) || mayResume(run)),
      disabled: !isAcknowledged || isReplayLocked,
      label: mayResume(run) ? "Repair and continue" : "Continue run",
    },
    fullProgressClose: { hidden: isBusy || !isHalted(run), disabled: !isAcknowledged },
  } satisfies Record<string, ControlState>;
}

/** The button that stands out. */
export function nextStep(state: FullProgressState): string {
  const { run, preview, isBusy } = state;
  if (isBusy) return "";
  if (isRunning(run) || isInTheWay(state)) {
    return run.state === "interrupted" ? "fullProgressClose" : "fullProgressContinue";
  }
  if (preview?.allowed) return "fullProgressStart";
  return isOneOf(run, "finished", "partial") ? "" : "fullProgressPreview";
}

export function hintFor(state: FullProgressState): string {
  const { run, preview, isBusy, isReplayLocked, isAcknowledged } = state;
  if (isBusy) return "";
  if (isReplayLocked) return "A mission replay is being prepared. Wait until it has ended.";
  if (!isAcknowledged && (preview?.allowed || isRunning(run) || isHalted(run))) {
    return 'Check "Apply progress to everyone" first.';
  }
  if (isRunning(run)) return "Nobody moves this run on. Continue it, or stop it.";
  if (isInTheWay(state)) return 'Continue or close the last run first, or check "Run anyway".';
  return preview ? "" : "Check the lobby first.";
}
