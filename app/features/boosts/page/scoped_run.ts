/** Runs a command for whoever the scope means: once, or for one player after the other. */

import { type ActionResult, runAction } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { setOutput } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage } from "../../../page/replies.ts";
import type { RosterPlayer } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { HostResult } from "../../../shared/page_api.ts";
import {
  boostOutput,
  ensureLocalHostTarget,
  ensureSelectedTarget,
  openPickProblem,
  partyState,
  playerLabel,
  playersForScope,
  playerValue,
  resolveTargetValue,
  type Scope,
  scopeLabel,
  setTarget,
} from "../../party/page/index.ts";
import { endRun, isCurrentRun, startRun, wasStopped } from "./current_run.ts";

const WAIT_MS = 30_000;
/** The game needs a breath between two players. */
const PAUSE_MS = 350;

export const NOBODY = "No party players found. Refresh Status first.";
export const NOBODY_ELSE = "No non-host party players found. Refresh Status while others are loaded in.";

/** A function is asked anew for each player, once the game has named him. */
type ScopedPayload = Payload | (() => Payload | Promise<Payload>);

/** What came of a command for several players. */
export interface ScopedResult extends HostResult {
  message: string;
  okCount?: number;
  failCount?: number;
  cancelled?: boolean;
}

interface Command {
  action: string;
  payload: ScopedPayload;
  waitMs: number;
}

interface ScopedOptions extends Partial<Omit<Command, "action">> {
  /** The user's choice for boosts, or the one for party actions. */
  scope?: Scope;
}

export function refuse(message: string): ScopedResult {
  setOutput(boostOutput, message);
  appendActivity(message);
  return { ok: false, message };
}

/** For commands that reach the named player, and without one whomever the game means. */
export async function runForNamed(action: string, payload: Payload = {}): Promise<ActionResult> {
  const problem = openPickProblem();
  return problem ? refuse(problem) : runAction(action, payload, boostOutput);
}

export async function runScopedPlayerAction(
  action: string,
  { payload = {}, waitMs = WAIT_MS, scope = partyState.publicBoostScope }: ScopedOptions = {},
): Promise<ActionResult> {
  const command = { action, payload, waitMs };
  return scope === "all" || scope === "nonhost" ? runForEach(command, scope) : runForOne(command, scope);
}

async function runForOne({ action, payload, waitMs }: Command, scope: Scope): Promise<ActionResult> {
  const isHost = scope === "local";
  if (!(await (isHost ? ensureLocalHostTarget : ensureSelectedTarget)(boostOutput))) {
    return {
      ok: false,
      message: isHost ? "Could not resolve local host player." : "No party player selected.",
    };
  }
  try {
    return await runAction(action, await resolveActionPayload(payload), boostOutput, waitMs);
  } catch (error) {
    return refuse(messageOf(error));
  }
}

/** Putting it together may take a while: what is meant for the named player must not reach another. */
async function resolveActionPayload(payload: ScopedPayload): Promise<Payload> {
  if (typeof payload !== "function") return payload;
  const { selectedTarget: target, targetSetGeneration: pick } = partyState;
  const content = await payload();
  const named = resolveTargetValue(target, partyState.players);
  if (!named || named !== partyState.selectedTarget || pick !== partyState.targetSetGeneration) {
    throw new Error("Named player selection changed.");
  }
  return content;
}

async function runForEach(command: Command, scope: Scope): Promise<ScopedResult> {
  const { action } = command;
  // The party may change meanwhile; the run is for those who were in it.
  const players = [...playersForScope(scope, partyState)];
  if (!players.length) return refuse(scope === "nonhost" ? NOBODY_ELSE : NOBODY);

  const run = startRun({ canStop: true });
  const label = scopeLabel(scope);
  const lines: string[] = [];
  const tell = (line: string) => {
    // Whatever has ended the run may have its answer here by now.
    const isShown = isCurrentRun(run) || boostOutput.textContent === lines.join("\n");
    lines.push(line);
    if (!isShown) return;
    setOutput(boostOutput, lines.join("\n"));
    boostOutput.scrollTop = boostOutput.scrollHeight;
  };
  const first = `Running ${action} for ${label} (${players.length})...`;
  tell(first);
  appendActivity(first);

  let okCount = 0;
  let failCount = 0;
  for (const [at, player] of players.entries()) {
    const name = playerLabel(player);
    tell(`(${at + 1}/${players.length}) ${name}...`);
    const outcome = await runForPlayer(run, player, command);
    if (!isCurrentRun(run)) break;
    if (outcome.ok) okCount++;
    else failCount++;
    tell(`${name}: ${outcome.message}`);
    if (outcome.reached && at < players.length - 1) await sleep(PAUSE_MS);
    if (!isCurrentRun(run)) break;
  }

  const cancelled = !isCurrentRun(run);
  if (cancelled) {
    tell(wasStopped(run) ? "Cancelled." : "Cancelled — named player changed while scoped boost was running.");
  }
  await endRun(run);
  const counts = `${okCount} ok, ${failCount} failed.`;
  const message = cancelled
    ? `${action} cancelled for ${label} after ${counts}`
    : `${action} finished for ${label}: ${counts}`;
  tell(message);
  appendActivity(message);
  return { ok: !cancelled && !failCount && okCount > 0, message, okCount, failCount, cancelled };
}

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

interface Outcome {
  ok: boolean;
  message: string;
  /** The game had named him. */
  reached: boolean;
}

/** What comes of it counts only while the run is the current one. */
async function runForPlayer(
  run: number,
  player: RosterPlayer,
  { action, payload, waitMs }: Command,
): Promise<Outcome> {
  const { players } = partyState;
  const target = resolveTargetValue(playerValue(player), players);
  // Somebody else may have his slot by now.
  if (!target && players.length) return { ok: false, message: "has left the party", reached: false };
  const options = { keepBoostScope: true, skipStatus: true, fromScopedRun: true };
  const named = await setTarget(target || playerValue(player), options);
  const reached = named?.data.ok === true;
  const failed = (message: string): Outcome => ({ ok: false, message, reached });
  if (!reached) return failed(`could not set target — ${resultMessage(named)}`);
  try {
    const content = await resolveActionPayload(payload);
    if (!isCurrentRun(run)) return failed("");
    const result = await runAction(action, content, null, waitMs);
    const message = resultMessage(result);
    return actionSucceeded(result) ? { ok: true, message, reached } : failed(`FAILED — ${message}`);
  } catch (error) {
    return failed(`FAILED — ${messageOf(error)}`);
  }
}
