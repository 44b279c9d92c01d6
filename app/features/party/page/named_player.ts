/** The one player whom the game's commands for one player reach: choosing him, and making sure of him. */

import { runAction } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { bridgeAction } from "../../../page/bridge_action.ts";
import { elementGroup } from "../../../page/elements.ts";
import { setOutput } from "../../../page/lines.ts";
import { resultMessage } from "../../../page/replies.ts";
import { bridgeStatus } from "../../../page/status.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { boostOutput } from "./boost_output.ts";
import { cancelScopedRun, partyState } from "./party_state.ts";
import { drawParty, tellTargetProblem, updateTargetSummaries } from "./party_view.ts";
import { playerValue, resolveTargetValue, targetValueFromParts } from "./player_target.ts";
import { boostScopeOf, hostPlayerFromList, partyScopeOf, scopeLabel } from "./scopes.ts";

const SET_TARGET_MS = 10_000;
const KICK_MS = 15_000;

const QUEUED = "The named player selection is queued. Wait for the game to confirm it.";
const OVERTAKEN = "Named player selection changed.";
const NO_PARTY = "No party players found. Refresh Status while in a session.";

const { connectionDetails } = elementGroup({ connectionDetails: "pre#statusOutput" });

export interface SetTargetOptions {
  /** Whom party actions reach stays as it is. */
  keepBoostScope?: boolean;
  /** For runs over several players: no status is read in between. */
  skipStatus?: boolean;
  /** The run itself names him; anybody else's pick ends it. */
  fromScopedRun?: boolean;
}

const failed = (message: string): BridgeResult<ActionReply> => ({
  ok: false,
  status: 0,
  data: { ok: false, message },
});

export async function setTarget(
  value: string,
  { keepBoostScope, skipStatus, fromScopedRun }: SetTargetOptions = {},
): Promise<BridgeResult<ActionReply> | undefined> {
  const target = value.trim();
  if (!keepBoostScope) partyState.boostTargetScope = "selected";
  if (partyState.scopedRunActive && !fromScopedRun) {
    cancelScopedRun();
    appendActivity("Cancelled scoped boost — named player changed.");
  }
  const generation = ++partyState.targetSetGeneration;
  Object.assign(partyState, {
    pendingTargetValue: target,
    selectedTarget: target,
    unconfirmedTargetValue: "",
    targetProblem: "",
  });
  drawParty();
  if (!target) return undefined;

  const result = await sendTarget(target);
  if (generation !== partyState.targetSetGeneration) return failed(OVERTAKEN);
  setOutput(connectionDetails, result);
  // Whatever needs the player must not run against the one before.
  const answer = result.data.queued === true ? failed(QUEUED) : result;
  partyState.pendingTargetValue = "";
  if (answer.data.ok === true) {
    const { selected_player_index, selected_player } = answer.data;
    partyState.selectedTarget = targetValueFromParts(selected_player_index, selected_player) || target;
    if (!skipStatus) await bridgeStatus({ quiet: true });
    if (generation !== partyState.targetSetGeneration) return failed(OVERTAKEN);
  } else {
    const message = resultMessage(answer) || "Target update failed.";
    Object.assign(partyState, {
      selectedTarget: "",
      unconfirmedTargetValue: target,
      targetProblem: message,
    });
  }
  drawParty();
  return answer;
}

async function sendTarget(target: string): Promise<BridgeResult<ActionReply>> {
  try {
    return await bridgeAction("set_target_player", { target_player: target }, SET_TARGET_MS);
  } catch (error) {
    return failed(messageOf(error));
  }
}

export function setPublicBoostScope(text: string): void {
  partyState.publicBoostScope = boostScopeOf(text);
  updateTargetSummaries();
  appendActivity(`Boost scope set to ${scopeLabel(partyState.publicBoostScope)}.`);
}

export function setBoostTargetScope(text: string): void {
  partyState.boostTargetScope = partyScopeOf(text);
  updateTargetSummaries();
  appendActivity(`Dev target scope set to ${scopeLabel(partyState.boostTargetScope)}.`);
}

/** The scope changes at once: a command that is started meanwhile must not reach the players of the one before. */
export function chooseNamedBoostTarget(value: string, mode: "public" | "party") {
  partyState[mode === "public" ? "publicBoostScope" : "boostTargetScope"] = "selected";
  return setTarget(value, { keepBoostScope: true });
}

/** Empty unless the user's last pick is open: until then the game still means the player before. */
export function openPickProblem(): string {
  if (partyState.pendingTargetValue) {
    return "Waiting for the game to confirm the named player. Try the action again once confirmed.";
  }
  if (partyState.unconfirmedTargetValue) {
    return "The game has not confirmed the named player. Refresh players or choose a player again.";
  }
  return "";
}

export const namedBoostTargetProblem = (): string =>
  openPickProblem() ||
  (partyState.selectedTarget ? "" : "Choose a named player before sending to Named Player.");

/** Has the game name him for a command that follows. The pane says how that goes, and why the command is not sent. */
async function nameFor(pane: HTMLElement | null, target: string, skipStatus = false): Promise<boolean> {
  setOutput(pane, `Setting target ${target}...`);
  const answer = await setTarget(target, { keepBoostScope: true, skipStatus });
  const isNamed = answer?.data.ok === true;
  if (!isNamed) setOutput(pane, resultMessage(answer));
  return isNamed;
}

/** Whether the game aims at the named player. `anew` asks it again, although it has said so before. */
export async function ensureSelectedTarget(pane: HTMLElement | null, anew = false): Promise<boolean> {
  const problem = namedBoostTargetProblem();
  if (problem) {
    setOutput(pane, problem);
    // Why the game refused him says more.
    if (!partyState.targetProblem) tellTargetProblem(problem);
    return false;
  }
  const { selectedTarget, players, scopedRunActive } = partyState;
  const isKnown = !scopedRunActive && resolveTargetValue(selectedTarget, players) === selectedTarget;
  return (isKnown && !anew) || nameFor(pane, selectedTarget, true);
}

export async function ensureLocalHostTarget(pane: HTMLElement | null): Promise<boolean> {
  const host = hostPlayerFromList(partyState);
  if (!host) {
    setOutput(pane, NO_PARTY);
    appendActivity(NO_PARTY);
    return false;
  }
  return nameFor(pane, playerValue(host));
}

export function firstPlayerTarget(): void {
  const [first] = partyState.players;
  if (!first) {
    tellTargetProblem("Refresh status first; no players are loaded.");
    return;
  }
  setBoostTargetScope("selected");
  setPublicBoostScope("selected");
  void setTarget(playerValue(first));
}

/** The game kicks whomever it has named, so it is asked to name him again first. */
export async function kickNamedPlayer(): Promise<void> {
  if (await ensureSelectedTarget(boostOutput, true)) {
    await runAction("kick_player", {}, boostOutput, KICK_MS);
  }
}
