/**
 * The game has one named player, whom its commands for one player reach. Commands for others borrow that choice; once
 * none is left that needs it, the game names the user's player again. All of this happens in the commands' turns. A phone
 * or the game's own menu may name somebody at any time: whoever was named last by a person stays it.
 */

import { type Command, outcomeOf } from "../../../page/actions/command.ts";
import { othersWait, takeTurn } from "../../../page/actions/turns.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { failedReply } from "../../../page/game/replies.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import {
  calledName,
  playerValue,
  SEEN_MS,
  STATUS_LAG_MS,
  targetIndexFromValue,
  targetNamedBy,
  targetNameFromValue,
} from "../../../shared/player_value.ts";
import { partyState } from "./party_state.ts";
import { drawParty } from "./party_view.ts";
import { labelOfTarget, resolveTargetValue } from "./player_target.ts";
import { hostPlayerFromList } from "./scopes.ts";

const NAME_MS = 10_000;

const QUEUED = "The named player selection is queued. Wait for the game to confirm it.";

const { connectionDetails } = elementGroup({ connectionDetails: "pre#statusOutput" });

/** When the game last answered whom it has named: a status that was asked for before knows less. */
let answeredAt = -Infinity;

export const isNewerThanNaming = (askedAt: number): boolean => askedAt > answeredAt + STATUS_LAG_MS;

interface Naming {
  reply: BridgeResult<ActionReply>;
  /** As the game calls him; empty unless it has named him. */
  value: string;
  /** Why it has not. */
  problem: string;
}

/** The user has chosen nobody: whom a phone had named before no longer counts. */
let isReleased = false;

/** With `seen`, he is named for a command alone, and only if that one is still there; empty for whoever is there. */
export async function nameInGame(target: string, seen?: string): Promise<Naming> {
  partyState.aimedTarget = "";
  isReleased = false;
  const reply: BridgeResult<ActionReply> = await bridgeAction(
    "set_target_player",
    { target_player: target },
    NAME_MS,
    undefined,
    seen,
  ).catch((error) => failedReply(messageOf(error)));
  answeredAt = performance.now();
  setOutput(connectionDetails, reply);
  if (reply.replaced) isTakenOver(reply.replaced, partyState.selectedTarget);
  const { ok, queued } = reply.data;
  if (queued === true) return { reply, value: "", problem: QUEUED };
  if (ok !== true) return { reply, value: "", problem: outcomeOf(reply).text };
  const value = targetNamedBy(reply.data, target);
  partyState.aimedTarget = value;
  const { players } = partyState;
  // It may look for a slot alone, or for a name, which two players can have.
  const isMeant =
    value === target ||
    (targetNameFromValue(value) !== "" &&
      resolveTargetValue(value, players) === resolveTargetValue(target, players));
  return isMeant
    ? { reply, value, problem: "" }
    : { reply, value: "", problem: `The game has named ${labelOfTarget(value, partyState)}.` };
}

/** Survives a reload of the page: whoever changes the layout during a run finds his player named again. */
const KEPT = "zorvNamedPlayer";

/** While the choice is borrowed, the game's word says nothing of whom the user wants. */
export function borrowAim(isBorrowed: boolean): void {
  partyState.isAimBorrowed = isBorrowed;
  if (isBorrowed) sessionStorage.setItem(KEPT, partyState.selectedTarget);
  else sessionStorage.removeItem(KEPT);
}

/** After a reload. */
export function recallAim(): void {
  const named = sessionStorage.getItem(KEPT);
  if (named !== null) Object.assign(partyState, { selectedTarget: named, isAimBorrowed: true });
}

/** Whoever was named last is right, but the user may be about to click for the one before. */
export function takeOver(named: string): void {
  Object.assign(partyState, { selectedTarget: named, takenOverAt: performance.now() });
  appendActivity(`${calledName(named)} was named on a phone or in the game.`);
  for (const line of document.querySelectorAll(".whom")) {
    line.animate([{ opacity: 0.2 }, { opacity: 1 }], { duration: SEEN_MS / 3, iterations: 3 });
  }
}

/** People change slots; of two with one name, the slot tells them apart. */
const isSameInParty = (one: string, other: string): boolean =>
  targetNameFromValue(one) === targetNameFromValue(other) &&
  resolveTargetValue(one, partyState.players) === resolveTargetValue(other, partyState.players);

/** Another one than the page had seen there is now the user's player, also if the choice was borrowed. */
function isTakenOver(named: string, seen: string): boolean {
  // Whoever was there has left, say: nobody has chosen.
  if (!named || isSameInParty(named, seen)) return false;
  if (!partyState.pendingTargetValue) {
    takeOver(named);
    drawParty();
  }
  borrowAim(true);
  return true;
}

/** The same, as the game tells it: whoever has only come into the slot of the other one was chosen by nobody. */
function isFoundInstead(named: string, seen: string): boolean {
  const slot = targetIndexFromValue(seen);
  return (!slot || slot !== targetIndexFromValue(named)) && isTakenOver(named, seen);
}

/** Names him in the place of whom the page has seen there. Gives nothing if somebody else has named one since. */
async function nameInPlace(target: string): Promise<Naming | undefined> {
  const { aimedTarget: seen } = partyState;
  const naming = await nameInGame(target, isReleased ? undefined : seen);
  const { named } = naming.reply;
  if (named === undefined) return naming;
  if (!isFoundInstead(named, seen)) return nameInGame(target, "");
  partyState.aimedTarget = named;
  return undefined;
}

/** For the command of this turn. Gives why the game does not aim at the player. */
export async function aimAt(target: string): Promise<string> {
  if (partyState.aimedTarget === target) return "";
  // Said before the game hears of it: a status may come in between.
  if (!partyState.isAimBorrowed) borrowAim(true);
  const { problem } = (await nameInPlace(target)) ?? (await nameInGame(target, ""));
  if (!problem && partyState.aimedTarget === partyState.selectedTarget) borrowAim(false);
  return problem;
}

/**
 * The command for whom the game has named in this turn, and for nobody else. If somebody has named another one since,
 * `target` is named anew, and it goes out after all.
 */
export function forAimed(command: Command, target = ""): Command {
  const { payload, post = bridgeAction, withdrawn } = command;
  const { aimedTarget } = partyState;
  const postFor: typeof bridgeAction = async (action, content = {}, waitMs, onPutOff, player) => {
    // To name him, and to read what he carries, has taken its time.
    const change = withdrawn?.();
    if (change) throw new Error(change);
    // Since the click, somebody else may have come into his slot.
    const who = content.target_player ? { target_player: player } : {};
    return post(action, { ...content, ...who }, waitMs, onPutOff, player);
  };
  return {
    ...command,
    ...(typeof payload === "function" && { payload: () => payload(aimedTarget) }),
    async post(action, content, waitMs, onPutOff) {
      const askedAt = performance.now();
      const reply = await postFor(action, content, waitMs, onPutOff, aimedTarget);
      if (reply.named === undefined || !target) return reply;
      // Right after the user's own choice, the game may still tell of the one before.
      if (partyState.isAimBorrowed || isNewerThanNaming(askedAt)) isFoundInstead(reply.named, aimedTarget);
      partyState.aimedTarget = "";
      const problem = await aimAt(target);
      return problem
        ? { ...reply, data: { ok: false, message: problem } }
        : postFor(action, content, waitMs, onPutOff, partyState.aimedTarget);
    },
  };
}

let isReturning = false;

/** After a command for another player, and until it has worked: whoever was named before is so again. */
export async function returnAim(): Promise<void> {
  if (!partyState.isAimBorrowed || isReturning) return;
  isReturning = true;
  const isDone = await takeTurn(async () => {
    isReturning = false;
    // Whoever waits names his own player first.
    if (othersWait()) return false;
    await nameUsersPlayer();
    return true;
  });
  if (!isDone) await returnAim();
}

/** The user wants nobody named any more. */
export function releaseAim(): Promise<void> {
  isReleased = true;
  borrowAim(true);
  return returnAim();
}

/** In a turn. Gives why the game still aims at somebody else. */
export async function nameUsersPlayer(): Promise<string> {
  const { players, selectedTarget, isAimBorrowed, targetSetGeneration: pick } = partyState;
  // A game that is loading has no party yet.
  if (!isAimBorrowed || !players.length) return "";
  const host = hostPlayerFromList(partyState);
  // Where the user had named nobody, it is safest that he himself is named.
  const wanted = resolveTargetValue(selectedTarget, players);
  const own = wanted || (host ? playerValue(host) : "");
  const isNamed = own === partyState.aimedTarget && !isReleased;
  const naming = isNamed ? undefined : await nameInPlace(own);
  const problem = naming?.problem ?? "";
  // A pick that was made meanwhile has its own turn.
  if (problem || pick !== partyState.targetSetGeneration) return problem;
  if (selectedTarget !== partyState.selectedTarget) return nameUsersPlayer();
  if (!wanted && partyState.aimedTarget === own) partyState.dismissedTarget = own;
  borrowAim(false);
  return "";
}
