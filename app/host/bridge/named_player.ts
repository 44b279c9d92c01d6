/**
 * The game has one named player, whom its commands for one player reach. The page, each phone and the game's own menu
 * can name another one at any time. So a command for him goes out only while he is the one whom its sender has seen.
 */

import type { ActionRequest, BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import {
  calledName,
  STATUS_LAG_MS,
  selectedTargetFromStatus,
  targetNamedBy,
} from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";

/** Whether the sender of a command means the named player, of whom there may be none. */
export type IsMeant = (named: string, isAlone: boolean) => boolean;

export const commandOf = ({ payload }: BridgeRequest): Partial<ActionRequest> =>
  recordOf(payload as ActionRequest);

export const targetOf = (naming: BridgeRequest): string =>
  textOf(recordOf(commandOf(naming).payload).target_player);

export const isNaming = (request: BridgeRequest): boolean =>
  commandOf(request).action === "set_target_player";

export const refusal = (message: string, named: string): BridgeResult => ({
  ok: false,
  status: 409,
  data: { ok: false, message },
  named,
});

const isNamedNow = (player: string): string =>
  `${calledName(player)} is named now. Nothing was sent: look, then try again.`;

const UNSURE = "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";

export function createNamedPlayer(request: RequestBridge, now: () => number) {
  /**
   * What is known of the newest naming. The game runs its commands in their order, so those before it are done when it
   * is. One that the game has put off waits there, perhaps since before this program was started.
   */
  let newest: { state: "under way" | "waiting" | "done" } = { state: "waiting" };
  /** Rises when the game is told to name somebody, and when it has answered. */
  let changes = 0;
  /** Whom it has named, as far as it has told. */
  let named = "";
  /** When others have taken the place of these. */
  const replacedAt = new Map<string, number>();

  async function name(command: BridgeRequest): Promise<BridgeResult> {
    const naming: typeof newest = { state: "under way" };
    newest = naming;
    changes++;
    const answer = await request(command);
    naming.state = answer.status && answer.data.queued !== true ? "done" : "waiting";
    changes++;
    if (naming === newest && answer.data.ok === true) {
      replacedAt.set(named, now());
      named = targetNamedBy(answer.data, targetOf(command));
      replacedAt.delete(named);
    } else {
      // From here on, the status alone can tell: of two that were under way at once, either may have come last.
      replacedAt.clear();
    }
    return answer;
  }

  function hear(status: Record<string, unknown>): void {
    const told = selectedTargetFromStatus(status);
    const isOld = now() - (replacedAt.get(told) ?? Number.NEGATIVE_INFINITY) < STATUS_LAG_MS;
    // Some mods leave it out.
    if ("selected_player" in status && !isOld) named = told;
    if (newest.state === "waiting" && !numberOf(status.queue)) newest.state = "done";
  }

  /** For the named player, if that is still the one whom the sender means. */
  async function sendIf(isMeant: IsMeant, command: BridgeRequest): Promise<BridgeResult> {
    const before = changes;
    const isOvertaken = () => changes !== before;
    const { unanswered: _, ...status } = await request({ path: "/status" });
    if (!status.ok) return status;
    if (isOvertaken()) return sendIf(isMeant, command);

    hear(status.data);
    if (newest.state !== "done") return refusal(UNSURE, named);
    const count = recordsOf(status.data.players).length;
    // While a map loads there is no party, and nobody knows whom the game will have named then.
    const isLoading = "players" in status.data && !count;
    if (isLoading) named = "";
    const isAlone = count < 2;
    if (isLoading || !isMeant(named, isAlone)) {
      return refusal(named || isAlone ? isNamedNow(named) : "Choose a player first.", named);
    }
    if (isNaming(command)) return name(command);

    let isSent = true;
    const answer = await request(command, () => {
      isSent = !isOvertaken();
      return isSent;
    });
    return isSent ? answer : sendIf(isMeant, command);
  }

  return { name, sendIf };
}
