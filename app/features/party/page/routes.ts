/** Whom a command reaches. A command names one of these, and leaves the rest to it. */

import {
  type ActionResult,
  type ChosenRoute,
  type Command,
  inTurn,
  type Route,
  refuse,
  send,
  sentWith,
  toGame,
  toldOf,
} from "../../../page/actions/command.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import { isForNamedPlayer } from "../../../shared/named_player_commands.ts";
import { justNamed, playerValue, SEEN_MS, targetNameFromValue } from "../../../shared/player_value.ts";
import { namedBoostTargetProblem, whyAway } from "./chosen_player.ts";
import { type Member, memberOf, slotsOf } from "./members.ts";
import { nameForCommand } from "./name_player.ts";
import { partyState } from "./party_state.ts";
import { hasOwnChoice, suggestPlayer } from "./party_view.ts";
import { hasNamesake, labelOfTarget, ME } from "./player_target.ts";
import { runForEach } from "./run_for_each.ts";
import { hostPlayerFromList, type Scope, scopeLabel } from "./scopes.ts";
import { currentSpawnAnchor, placeNear } from "./spawn_anchor.ts";
import { spokenLabel } from "./spoken_label.ts";

const NO_PARTY = "No party players found. Refresh Status while in a session.";

/**
 * One player of the party, whoever is named by the time that it is the command's turn. `run` is what that turn is for, if
 * not for the command alone.
 */
function toPlayer(target: string, run = send): Route {
  const member = memberOf(target);
  return (command) =>
    inTurn(command, async () => {
      // Once he has left, another one who is called the same may stand in his slot.
      if (hasNamesake(target, partyState.players)) await bridgeStatus({ quiet: true });
      return member.value ? run(forPlayer(member.value, command)) : refuse(command, whyAway());
    });
}

/** The answer says his name: the user may have chosen somebody else by then. */
function forPlayer(player: string, command: Command): Command {
  const name = targetNameFromValue(player);
  const label = spokenLabel(player);
  return {
    ...command,
    player: (onPutOff) => nameForCommand(player, onPutOff),
    async outcome(result) {
      const told = await toldOf(command, result);
      const isNamed = told.text.includes(name) || partyState.players.length < 2;
      return isNamed ? told : { ...told, details: `${told.details ?? ""} (${label})`.trim() };
    },
  };
}

/** True once the user has chosen somebody else than when this was called. */
function watchPick(): () => boolean {
  const { selectedTarget: target, targetSetGeneration: pick } = partyState;
  return () => pick !== partyState.targetSetGeneration && target !== partyState.selectedTarget;
}

/** Somebody else has chosen him, and whoever clicks now means the one before. */
const hasJustCome = (target: string): boolean =>
  target === partyState.selectedTarget && performance.now() - partyState.takenOverAt < SEEN_MS;

/** Whom a list shows. One that follows the named player may have shown another one until now. */
function toShownPlayer(list: HTMLSelectElement): Route {
  const { value: target } = list;
  const isFollowing = !hasOwnChoice(list);
  const route = toPlayer(target);
  return async (command) => {
    if (isFollowing && hasJustCome(target)) return refuse(command, justNamed(target));
    // Whoever is named elsewhere later, the next items go to him as well.
    suggestPlayer(list, target);
    return route(command);
  };
}

/** For the one who was chosen at the click: undefined unless nothing may be sent for him. */
export function refuseForNamed(command: Command, target: string): ActionResult | undefined {
  if (namedBoostTargetProblem()) return refuse(command, namedBoostTargetProblem);
  // While the game is silent, nobody is named. Whom it names afterwards, the user has not seen.
  const isSeen = target && !hasJustCome(target);
  return isSeen ? undefined : refuse(command, justNamed(partyState.selectedTarget));
}

function toWhoIsChosen(run = send): Route {
  const { selectedTarget: target } = partyState;
  const route = toPlayer(target, run);
  return async (command) => refuseForNamed(command, target) ?? route(command);
}

/** The chosen player, whom the page calls the named one. */
export const toNamedPlayer: ChosenRoute = { atClick: () => toWhoIsChosen() };

/** The same; where nobody is chosen, the user himself. Somebody else may be chosen by the command's turn. */
export const toNamedPlayerIfAny: ChosenRoute = {
  atClick() {
    if (partyState.selectedTarget || partyState.unconfirmedTargetValue) return toWhoIsChosen();
    return (command) =>
      inTurn(command, () => send({ ...command, player: (onPutOff) => nameForCommand("", onPutOff) }));
  },
};

/** For buttons that offer no choice of players: the named player, or the game as a whole. */
export const toWhomItIsFor: ChosenRoute = {
  atClick() {
    const toHim = toNamedPlayerIfAny.atClick();
    return (command) =>
      (isForNamedPlayer({ ...command, payload: sentWith(command) }) ? toHim : toGame)(command);
  },
};

/** For a payload that names slots: somebody may have left his to another one since the last status. */
export async function slotsNow(members: readonly Member[]): Promise<number[]> {
  await bridgeStatus({ quiet: true });
  const slots = slotsOf(members);
  if (!slots.length) throw new Error(whyAway());
  return slots;
}

/**
 * Several commands in one turn, where the user lets things appear: whatever he chooses meanwhile, all of them reach the
 * same place. Beside the named player, that has to be his.
 */
export function runAtSpawnPlace(run: Route): Route {
  const anchor = currentSpawnAnchor();
  const runThere: Route = async (command) => {
    const problem = await placeNear(anchor);
    return problem ? refuse(command, problem) : run(command);
  };
  if (anchor === "selected") return toWhoIsChosen(runThere);
  return (command) => inTurn(command, () => runThere(command));
}

/** Why nothing can appear there. */
export const spawnPlaceProblem = (): string =>
  currentSpawnAnchor() === "selected" ? namedBoostTargetProblem() : "";

export const toSpawnPlace: ChosenRoute = { atClick: () => runAtSpawnPlace(send) };

const toHost: Route = (command) =>
  inTurn(command, async () => {
    // While a map loads, the game has no party.
    if (!partyState.players.length) await bridgeStatus({ quiet: true });
    const host = hostPlayerFromList(partyState);
    return host ? send(forPlayer(playerValue(host), command)) : refuse(command, NO_PARTY);
  });

const toScope = (scope: Scope): Route => {
  if (scope === "local") return toHost;
  if (scope === "selected") return toWhoIsChosen();
  return (command) => runForEach(command, scope, watchPick());
};

/** Whoever the user has chosen for boosts. */
export const toBoostScope: ChosenRoute = { atClick: () => toScope(partyState.publicBoostScope) };

/** Party actions have a scope of their own: one does not boost those whom one throws into the air. */
export const toPartyScope: ChosenRoute = { atClick: () => toScope(partyState.boostTargetScope) };

/**
 * Where items go, in words and as a route. Whoever is named by the time that the player has answered, his question was
 * about this one.
 */
export function receiverOf(mode: Scope, select: HTMLSelectElement): { destination: string; route: Route } {
  if (mode !== "selected") return { destination: inSentence(scopeLabel(mode)), route: toGame };
  const label = labelOfTarget(select.value, partyState);
  return { destination: label === ME ? inSentence(label) : label, route: toShownPlayer(select) };
}

const inSentence = (label: string): string => label.toLowerCase();
