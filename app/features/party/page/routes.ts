/** Whom a command reaches. A command names one of these, and leaves the rest to it. */

import { type Command, inTurn, type Route, refuse, send, toGame } from "../../../page/actions/command.ts";
import { aimAt, returnAim } from "./aim.ts";
import { namedBoostTargetProblem, openPickProblem } from "./named_player.ts";
import { partyState } from "./party_state.ts";
import { playerValue, resolveTargetValue } from "./player_target.ts";
import { runForEach } from "./run_for_each.ts";
import { hostPlayerFromList, type Scope } from "./scopes.ts";

const NO_PARTY = "No party players found. Refresh Status while in a session.";
const TAKEN_BACK = "Not sent: another player was named first.";
const HAS_LEFT = "Not sent: the player has left the party.";

/** In the command's turn, and with the game aiming at the player. */
async function sendTo(target: string, command: Command) {
  const problem = await aimAt(target);
  return problem ? refuse(command, problem) : send(command);
}

/** True once the user has named somebody else than when this was called. */
function watchPick(): () => boolean {
  const { selectedTarget: target, targetSetGeneration: pick } = partyState;
  return () => pick !== partyState.targetSetGeneration && target !== partyState.selectedTarget;
}

/** The player whom the user has named. A pick that is still on its way goes first. */
export const toNamedPlayer: Route = async (command) => {
  if (!partyState.pendingTargetValue && namedBoostTargetProblem()) {
    return refuse(command, namedBoostTargetProblem);
  }
  const isTakenBack = watchPick();
  return inTurn(command, async () => {
    if (isTakenBack()) return refuse(command, TAKEN_BACK);
    if (namedBoostTargetProblem()) return refuse(command, namedBoostTargetProblem);
    return sendTo(partyState.selectedTarget, command);
  });
};

/** The named player; where there is none, the game knows whom it means. */
export const toNamedPlayerIfAny: Route = (command) =>
  partyState.selectedTarget || openPickProblem() ? toNamedPlayer(command) : toGame(command);

/** One player of the party, whoever is named. `anew` asks the game again, although it has said that it aims at him. */
export const toPlayer =
  (target: string, anew = false): Route =>
  (command) => {
    const turn = inTurn(command, async () => {
      const player = resolveTargetValue(target, partyState.players);
      if (anew) partyState.aimedTarget = "";
      return player ? sendTo(player, command) : refuse(command, HAS_LEFT);
    });
    void turn.finally(returnAim);
    return turn;
  };

const toHost: Route = async (command) => {
  const host = hostPlayerFromList(partyState);
  return host ? toPlayer(playerValue(host))(command) : refuse(command, NO_PARTY);
};

const toScope = (scope: Scope): Route => {
  if (scope === "local") return toHost;
  return scope === "selected" ? toNamedPlayer : (command) => runForEach(command, scope, watchPick());
};

/** Whoever the user has chosen for boosts. */
export const toBoostScope: Route = (command) => toScope(partyState.publicBoostScope)(command);

/** Party actions have a scope of their own: one does not boost those whom one throws into the air. */
export const toPartyScope: Route = (command) => toScope(partyState.boostTargetScope)(command);
