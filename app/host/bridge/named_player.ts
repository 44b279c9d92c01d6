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
  targetNameFromValue,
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

/** Says to nobody who it is. */
export const UNSURE =
  "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";

/** No command takes longer to reach the game, which may then take its time with it. */
const ROAD_MS = 1000;

interface Naming {
  sentAt: number;
  /** Another one was on the road at the same time, and either may have come last: its answer says nothing of it. */
  isCrossed: boolean;
}

export function createNamedPlayer(request: RequestBridge, now: () => number) {
  /** What the game has not answered yet. */
  const underWay = new Set<Naming>();
  let newest: Naming = { sentAt: Number.NEGATIVE_INFINITY, isCrossed: false };
  /** The game has put one off, perhaps since before this program was started. */
  let isWaiting = true;
  /** No answer says who is named, and until then the status may still tell of somebody before. */
  let unsureUntil = Number.NEGATIVE_INFINITY;
  /** Rises when the game is told to name somebody, and when it has answered. */
  let changes = 0;
  /** Whom it has named, as far as it has told. */
  let named = "";
  /** When others have taken the place of these. */
  const replacedAt = new Map<string, number>();

  async function name(command: BridgeRequest): Promise<BridgeResult> {
    const naming: Naming = { sentAt: Number.NEGATIVE_INFINITY, isCrossed: false };
    underWay.add(naming);
    newest = naming;
    changes++;
    const answer = await request(command, () => {
      // Until now, the game may have been looked for.
      naming.sentAt = now();
      for (const other of underWay) {
        if (other === naming || naming.sentAt - other.sentAt >= ROAD_MS) continue;
        naming.isCrossed = other.isCrossed = true;
      }
      return true;
    });
    changes++;
    // Nor does it say who is named if the newest one was answered before.
    const isInOrder = !naming.isCrossed && underWay.has(newest);
    underWay.delete(naming);
    const { ok, queued } = answer.data;
    const isRun = answer.status !== 0 && queued !== true;
    // The game runs its commands in their order: those before this one are done when it is.
    isWaiting = !isRun || (isWaiting && !isInOrder);
    if (!isRun || !isInOrder || typeof ok !== "boolean") {
      replacedAt.clear();
      if (queued !== true) unsureUntil = now() + STATUS_LAG_MS;
    } else if (ok) {
      replacedAt.set(named, now());
      named = targetNamedBy(answer.data, targetOf(command));
      replacedAt.delete(named);
      unsureUntil = Number.NEGATIVE_INFINITY;
    }
    return answer;
  }

  function hear(status: Record<string, unknown>, askedAt: number): void {
    const told = selectedTargetFromStatus(status);
    // Of whom there is a slot alone, he may be a newcomer there.
    const isKnown = told === "" || targetNameFromValue(told) !== "";
    const isOld = isKnown && askedAt - (replacedAt.get(told) ?? Number.NEGATIVE_INFINITY) < STATUS_LAG_MS;
    // Some mods leave it out.
    if ("selected_player" in status && !isOld) named = told;
    if (!numberOf(status.queue)) isWaiting = false;
  }

  /** For the named player, if that is still the one whom the sender means. */
  async function sendIf(isMeant: IsMeant, command: BridgeRequest): Promise<BridgeResult> {
    const before = changes;
    const isOvertaken = () => changes !== before;
    const askedAt = now();
    const { unanswered: _, ...status } = await request({ path: "/status" });
    if (!status.ok) return status;
    if (isOvertaken()) return sendIf(isMeant, command);

    hear(status.data, askedAt);
    // What has crossed the newest one may still be done after it.
    const isOpen = underWay.has(newest) || (newest.isCrossed && underWay.size > 0);
    if (isOpen || isWaiting || askedAt < unsureUntil) return refusal(UNSURE, named);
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
