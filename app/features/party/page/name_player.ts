/** The game has one named player, whom its commands for one player reach. People choose him, and commands borrow him. */

import { outcomeOf } from "../../../page/actions/command.ts";
import { allTurnsTaken, takeTurn } from "../../../page/actions/turns.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { failedReply } from "../../../page/game/replies.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { resolveTargetValue, targetNamedBy, targetNameFromValue } from "../../../shared/player_value.ts";
import { partyState } from "./party_state.ts";
import { labelOfTarget } from "./player_target.ts";

const NAME_MS = 10_000;

const QUEUED = "The named player selection is queued. Wait for the game to confirm it.";

interface Naming {
  reply: BridgeResult<ActionReply>;
  /** As the game calls him: he may have changed his slot. */
  player: string;
  /** Why it has not named him. */
  problem: string;
}

/** In a turn; empty for nobody. Commands also say for whom they borrow him, or with an empty text that none does. */
export async function nameInGame(target_player: string, borrower?: string): Promise<Naming> {
  const reply: BridgeResult<ActionReply> = await bridgeAction(
    "set_target_player",
    { target_player },
    NAME_MS,
    undefined,
    borrower,
  ).catch((error) => failedReply(messageOf(error)));
  const player = target_player && targetNamedBy(reply.data, target_player);
  return { reply, player, problem: problemOf(reply) || otherNamed(player, target_player) };
}

function problemOf(reply: BridgeResult<ActionReply>): string {
  if (reply.data.queued === true) return QUEUED;
  return reply.data.ok === true ? "" : outcomeOf(reply).text;
}

/** The game may look for a slot alone, or for a name, which two players can have. */
function otherNamed(player: string, asked: string): string {
  const { players } = partyState;
  const isAsked =
    player === asked ||
    (targetNameFromValue(player) !== "" &&
      resolveTargetValue(player, players) === resolveTargetValue(asked, players));
  return isAsked ? "" : `The game has named ${labelOfTarget(player, partyState)}.`;
}

/** For the command of this turn; empty for whom people have chosen. Gives who that is. */
export async function nameForCommand(target: string): Promise<string> {
  void returnNamed();
  const { player, problem } = await nameInGame(target, target);
  if (problem) throw new Error(problem);
  return player;
}

let isReturning = false;

/** Once no command is left that borrows him, the game names again whom people have chosen. */
export async function returnNamed(): Promise<void> {
  if (isReturning) return;
  isReturning = true;
  await allTurnsTaken();
  isReturning = false;
  await takeTurn(() => nameInGame("", ""));
}
