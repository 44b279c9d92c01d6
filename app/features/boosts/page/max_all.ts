import { type ActionResult, runAction } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { setOutput } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../../../page/replies.ts";
import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";
import { numberOf, recordOf } from "../../../shared/loose_values.ts";
import {
  boostOutput,
  namedBoostTargetProblem,
  partyState,
  playersForScope,
  scopeLabel,
} from "../../party/page/index.ts";
import { endRun, startRun } from "./current_run.ts";
import { NOBODY, NOBODY_ELSE, refuse, type ScopedResult } from "./scoped_run.ts";

const batch = stateSlice({ maxAllRunActive: false });

/** The game works on one player after the other. */
const waitFor = (players: number): number => Math.min(45_000 + 20_000 * players, 180_000);

/** One command for all of them: it names its players itself, so nothing else can come between. */
export async function runMaxAllScoped(): Promise<ScopedResult> {
  if (batch.maxAllRunActive) return { ok: false, message: "Max All is already running." };
  const scope = partyState.publicBoostScope;
  const problem = scope === "selected" ? namedBoostTargetProblem() : "";
  if (problem) return refuse(problem);
  const players = playersForScope(scope, partyState);
  if (!players.length) {
    const messages = {
      selected: "Choose a named player who is currently in the session.",
      nonhost: NOBODY_ELSE,
      all: NOBODY,
      local: NOBODY,
    };
    return refuse(messages[scope]);
  }
  const indices = [...new Set(players.map(({ index }) => Number(index ?? Number.NaN)))].filter(
    (index) => Number.isInteger(index) && index >= 0,
  );
  if (!indices.length) return refuse("Could not resolve party indices for scoped Max All.");

  const label = scopeLabel(scope);
  const first = `Running max_all for ${label} (${indices.length}) in one batch...`;
  const run = startRun();
  setRunning(true);
  setOutput(boostOutput, first);
  appendActivity(first);
  try {
    const result = await runAction(
      "max_all",
      { party_indices: indices },
      boostOutput,
      waitFor(indices.length),
    );
    return { ...summarize(result, label), cancelled: false };
  } catch (error) {
    return refuse(
      `Max All could not finish: ${messageOf(error)}. Check the game connection before trying again.`,
    );
  } finally {
    setRunning(false);
    await endRun(run);
  }
}

function summarize(result: ActionResult, label: string): ScopedResult {
  const { ok_count, fail_count } = recordOf(unwrapActionData(result));
  const [okCount, failCount] = [numberOf(ok_count), numberOf(fail_count)];
  const ok = actionSucceeded(result);
  if (okCount === undefined || failCount === undefined) return { ok, message: resultMessage(result) };
  const message = `max_all finished for ${label}: ${okCount} ok, ${failCount} failed.`;
  appendActivity(message);
  return { ok, message, okCount, failCount };
}

function setRunning(running: boolean): void {
  batch.maxAllRunActive = running;
  for (const button of document.querySelectorAll<HTMLButtonElement>('button[data-action="max_all"]')) {
    button.disabled = running;
  }
}
