/** Has the game name a player: whom the user has chosen, or whom a command needs. */

import { outcomeOf } from "../../../page/actions/command.ts";
import { allTurnsTaken, takeTurn } from "../../../page/actions/turns.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { failedReply } from "../../../page/game/replies.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { messageOf } from "../../../shared/errors.ts";
import { targetNamedBy } from "../../../shared/player_value.ts";
import { isNamedAs, memberOf } from "./members.ts";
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

/**
 * In a turn. As a choice, an empty text is nobody. Borrowed for commands, it is whom people have chosen: no command needs
 * another one then.
 */
export async function nameInGame(
  target_player: string,
  isBorrowed = false,
  onPutOff?: () => void,
): Promise<Naming> {
  const member = memberOf(target_player);
  const reply: BridgeResult<ActionReply> = await bridgeAction(
    "set_target_player",
    { target_player },
    NAME_MS,
    onPutOff,
    isBorrowed ? target_player : undefined,
  ).catch((error) => failedReply(messageOf(error)));
  const player = target_player && targetNamedBy(reply.data, target_player);
  // The game may look for a slot alone, or for a name, which two players can have.
  const other = !isNamedAs(member, player) && `The game has named ${labelOfTarget(player, partyState)}.`;
  return { reply, player, problem: problemOf(reply) || other || "" };
}

function problemOf(reply: BridgeResult<ActionReply>): string {
  if (reply.data.queued === true) return QUEUED;
  return reply.data.ok === true ? "" : outcomeOf(reply).text;
}

/** For the command of this turn; empty for whom people have chosen. Gives who that is. */
export async function nameForCommand(target: string, onPutOff?: () => void): Promise<string> {
  void giveBackAfterTurns();
  const { player, problem } = await nameInGame(target, true, onPutOff);
  if (problem) throw new Error(problem);
  return player;
}

let isToGiveBack = false;

/** The game names again whom people have chosen. */
export async function giveBackAfterTurns(): Promise<void> {
  if (isToGiveBack) return;
  isToGiveBack = true;
  await allTurnsTaken();
  isToGiveBack = false;
  await takeTurn(() => nameInGame("", true));
}
