/** The user's choice of one player, whom the page calls the named one. */

import { gameProblem } from "../../../page/actions/command.ts";
import { takeTurn } from "../../../page/actions/turns.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { failedReply } from "../../../page/game/replies.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { playerValue, UNSURE } from "../../../shared/player_value.ts";
import { cancelScopedRun } from "./current_run.ts";
import { memberOf } from "./members.ts";
import { nameInGame } from "./name_player.ts";
import { partyState } from "./party_state.ts";
import { drawParty, isChoiceAway, tellTargetProblem, updateTargetSummaries } from "./party_view.ts";
import { boostScopeOf, isAlone, NO_GUESTS, partyScopeOf, type Scope, scopeLabel } from "./scopes.ts";

const OVERTAKEN = "Named player selection changed.";

interface SetTargetOptions {
  /** Whom party actions reach stays as it is. */
  keepBoostScope?: boolean;
}

const { connectionDetails } = elementGroup({ connectionDetails: "pre#statusOutput" });

/** The pick that the game is being told of. */
let naming: Promise<BridgeResult<ActionReply>> | undefined;

/** The user's pick. It has its turn among his commands: those before it reach whom they were meant for. */
export async function setTarget(
  value: string,
  { keepBoostScope }: SetTargetOptions = {},
): Promise<BridgeResult<ActionReply> | undefined> {
  const target = value.trim();
  if (!keepBoostScope) partyState.boostTargetScope = "selected";
  if (target && target === partyState.pendingTargetValue) {
    updateTargetSummaries();
    return naming;
  }
  if (partyState.scopedRunActive && target !== partyState.selectedTarget) {
    cancelScopedRun();
    appendActivity("Cancelled scoped boost — named player changed.");
  }
  partyState.targetSetGeneration++;
  Object.assign(partyState, {
    takenOverAt: Number.NEGATIVE_INFINITY,
    pendingTargetValue: target,
    selectedTarget: target,
    lastTarget: target,
    unconfirmedTargetValue: "",
    targetProblem: "",
  });
  drawParty();
  naming = tellGame(target);
  return naming;
}

/** With an empty text for nobody, it names the user himself. */
export async function tellGame(target: string): Promise<BridgeResult<ActionReply>> {
  const { targetSetGeneration: pick } = partyState;
  partyState.isPickOpen = true;
  const isOvertaken = () => pick !== partyState.targetSetGeneration;
  const member = memberOf(target);
  const reply = await takeTurn(async () => {
    if (isOvertaken()) return undefined;
    // He may have changed his slot since the click.
    const { reply, player, ...naming } = await nameInGame(member.value || target);
    setOutput(connectionDetails, reply);
    if (isOvertaken()) return undefined;
    const problem = target && naming.problem;
    Object.assign(partyState, {
      isPickOpen: false,
      pendingTargetValue: "",
      selectedTarget: problem ? "" : player,
      unconfirmedTargetValue: problem && target,
      targetProblem: problem,
    });
    return problem ? failedReply(problem) : reply;
  });
  if (!reply) return failedReply(OVERTAKEN);
  if (!partyState.targetProblem) await bridgeStatus({ quiet: true });
  if (isOvertaken()) return failedReply(OVERTAKEN);
  drawParty();
  return reply;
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

const NOBODY_NAMED = "Choose a named player first.";

/** Why a player is not there any more. */
export const whyAway = (): string => gameProblem() || "Not sent: the player has left the party.";

/** Why nothing can be done for the named player. One whom the game is being told of is named all the same. */
export function namedBoostTargetProblem(): string {
  if (partyState.unconfirmedTargetValue) {
    return "The game has not confirmed the named player. Refresh players or choose a player again.";
  }
  if (partyState.selectedTarget) return "";
  // By the time that it is there again, somebody may be named whom the user has not seen at his click.
  return gameProblem() ? UNSURE : NOBODY_NAMED;
}

/** The same for items: their list of players chooses for itself, and others may be meant in its place. */
export function choiceProblem(mode: Scope, select: HTMLSelectElement): string {
  if (mode === "nonhost" && isAlone(partyState)) return NO_GUESTS;
  if (mode !== "selected" || select.value) return "";
  return isChoiceAway(select) ? whyAway() : gameProblem() || NOBODY_NAMED;
}

export function targetFirstPlayer(): void {
  const [first] = partyState.players;
  if (!first) {
    tellTargetProblem(gameProblem() || "Refresh status first; no players are loaded.");
    return;
  }
  setBoostTargetScope("selected");
  setPublicBoostScope("selected");
  void setTarget(playerValue(first));
}
