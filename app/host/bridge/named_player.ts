/**
 * The game has one named player, whom its commands for one player reach. The page, each phone and the game's own menu
 * can name another one at any time. So a command for him goes out only while he is the one whom its sender has seen.
 */

import type { ActionRequest, BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import {
  isSamePlayer,
  justNamed,
  SEEN_MS,
  STATUS_LAG_MS,
  selectedTargetFromStatus,
  targetNameFromValue,
} from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";

const NAMING = "set_target_player";

const LONG_AGO = Number.NEGATIVE_INFINITY;

/** Whoever is named, these reach everybody, the game as a whole or the user himself, or only ask or stop. */
const FOR_NO_NAMED = new RegExp(
  [
    "^(afk_lobby|shift_overlay|travel|rarity|hoard|dev_spawner|spawn|open|close|uvh_boost|read|refresh)_",
    "^quick_menu_(?!action$)",
    "(?<!^max)_(all|nonhost|local|cancel|stop|abort|off|status|list)$",
  ].join("|"),
);

/** What a phone knows of the named player. */
interface Phone {
  seen: string;
  /** When it was told that he has taken another one's place. */
  since: number;
}

/** Whether the sender of a command means the named player, of whom there may be none. */
type IsMeant = (named: string, isAlone: boolean) => boolean;

const commandOf = ({ payload }: BridgeRequest): Partial<ActionRequest> => recordOf(payload as ActionRequest);

const targetOf = (naming: BridgeRequest): string => textOf(recordOf(commandOf(naming).payload).target_player);

const listsPlayers = (payload: unknown): boolean => {
  const { party_indices } = recordOf(payload);
  return Array.isArray(party_indices) && party_indices.length > 0;
};

const isStatus = ({ path }: BridgeRequest): boolean => path?.split("?")[0] === "/status";

const isNaming = (request: BridgeRequest): boolean => commandOf(request).action === NAMING;

const refusal = (message: string, named: string): BridgeResult => ({
  ok: false,
  status: 409,
  data: { ok: false, message },
  named,
});

const nameOf = (player: string): string => targetNameFromValue(player) || player || "Nobody";

const UNSURE = "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";

export type NamedPlayer = ReturnType<typeof createNamedPlayer>;

export function createNamedPlayer(request: RequestBridge, now = () => performance.now()) {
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
  const phones = new Map<string, Phone>();

  async function name(command: BridgeRequest): Promise<BridgeResult> {
    const naming: typeof newest = { state: "under way" };
    newest = naming;
    changes++;
    const answer = await request(command);
    naming.state = answer.status && answer.data.queued !== true ? "done" : "waiting";
    changes++;
    if (naming === newest && answer.data.ok === true) {
      replacedAt.set(named, now());
      named = selectedTargetFromStatus(answer.data) || targetOf(command);
      replacedAt.delete(named);
    }
    return answer;
  }

  function hear(status: Record<string, unknown>): void {
    const told = selectedTargetFromStatus(status);
    const isOld = now() - (replacedAt.get(told) ?? LONG_AGO) < STATUS_LAG_MS;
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
    if (isLoading || !isMeant(named, count < 2)) {
      return refusal(`${nameOf(named)} is named now. Nothing was sent: look, then try again.`, named);
    }
    if (isNaming(command)) return name(command);

    let isSent = true;
    const answer = await request(command, () => {
      isSent = !isOvertaken();
      return isSent;
    });
    return isSent ? answer : sendIf(isMeant, command);
  }

  return {
    /** The page says for whom a command is, where it is for the named player. */
    async requestFromPage(asked: BridgeRequest = {}): Promise<BridgeResult> {
      if (asked.named !== undefined) {
        const { named: seen } = asked;
        return sendIf((named) => isSamePlayer(named, seen), asked);
      }
      return isNaming(asked) ? name(asked) : request(asked);
    },

    /** A phone can't say it: it means whom it has named itself, or was last told. */
    async requestFromPhone(asked: BridgeRequest, phone: string): Promise<BridgeResult> {
      const { payload, ...command } = commandOf(asked);
      const action = textOf(command.action);
      const known = phones.get(phone);
      const tell = (named: string, since: number) => {
        if (phones.get(phone)?.seen !== named) phones.set(phone, { seen: named, since });
      };

      if (asked.method !== "POST") {
        const answer = await request(asked);
        if (answer.ok && isStatus(asked))
          tell(selectedTargetFromStatus(answer.data), known ? now() : LONG_AGO);
        return answer;
      }
      if (action === NAMING) {
        const answer = await name(asked);
        const told = selectedTargetFromStatus(answer.data);
        phones.delete(phone);
        // The game may have put that off, or named somebody else.
        if (answer.data.ok === true && isSamePlayer(told || targetOf(asked), targetOf(asked))) {
          tell(told || targetOf(asked), LONG_AGO);
        }
        return answer;
      }
      if (FOR_NO_NAMED.test(action) || (action === "max_all" && listsPlayers(payload))) return request(asked);
      if (known?.seen && now() - known.since < SEEN_MS) {
        return refusal(justNamed(nameOf(known.seen)), known.seen);
      }
      // Where nobody is named, the game may take the user himself, whom nobody means unless he is alone.
      const isMeant: IsMeant = (named, isAlone) =>
        known !== undefined && isSamePlayer(named, known.seen) && (named !== "" || isAlone);
      const answer = await sendIf(isMeant, asked);
      if (answer.named !== undefined) tell(answer.named, now());
      return answer;
    },
  };
}
