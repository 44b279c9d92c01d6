/**
 * The game has one named player, whom its commands for one player reach. The page, each phone and the game's own menu
 * can name another one at any time. So a command for him goes out only while he is the one whom its sender has seen.
 */

import type { ActionRequest, BridgeRequest, BridgeResult, BridgeStatus } from "../../shared/bridge.ts";
import { numberOf, recordOf, textOf } from "../../shared/loose_values.ts";
import { selectedTargetFromStatus, targetNameFromValue } from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";

const NAMING = "set_target_player";

/** Whoever is named, these reach everybody or the game as a whole, or only ask or stop. */
const FOR_NO_NAMED =
  /^(afk_lobby|shift_overlay|rarity|travel)_|^quick_menu_(?!action$)|^refresh_players$|(?<!^max)_(all|nonhost|cancel|stop|status|list)$/;

/** Whoever is still pressing the same button has not read yet why nothing happens. */
const READING_MS = 1000;

/** What a phone knows of the named player. */
interface Phone {
  seen: string;
  refusedAt: number;
}

const commandOf = ({ payload }: BridgeRequest): Partial<ActionRequest> => recordOf(payload as ActionRequest);

const isStatus = ({ path }: BridgeRequest): boolean => path?.split("?")[0] === "/status";

const isNaming = (request: BridgeRequest): boolean => commandOf(request).action === NAMING;

function refusal(named: string, isSure: boolean): BridgeResult {
  const problem = isSure
    ? `${targetNameFromValue(named) || named || "Nobody"} is named now. Nothing was sent: look, then try again.`
    : "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";
  return { ok: false, status: 409, data: { ok: false, message: problem }, named };
}

export type NamedPlayer = ReturnType<typeof createNamedPlayer>;

export function createNamedPlayer(request: RequestBridge, now = () => performance.now()) {
  /**
   * What is known of the newest naming. The game runs its commands in their order, so those before it are done when it
   * is. One that the game has put off waits there, perhaps since before this program was started.
   */
  let newest: { state: "under way" | "waiting" | "done" } = { state: "waiting" };
  /** Rises when the game is told to name somebody, and when it has answered. */
  let changes = 0;
  const phones = new Map<string, Phone>();

  async function name(command: BridgeRequest): Promise<BridgeResult> {
    const naming: typeof newest = { state: "under way" };
    newest = naming;
    changes++;
    const answer = await request(command);
    naming.state = answer.status && answer.data.queued !== true ? "done" : "waiting";
    changes++;
    return answer;
  }

  /** For the named player, if that is still the one whom the sender has seen. */
  async function sendTo(seen: string | undefined, command: BridgeRequest): Promise<BridgeResult> {
    const before = changes;
    const isOvertaken = () => changes !== before;
    const { unanswered: _, ...status } = await request({ path: "/status" });
    if (!status.ok) return status;
    if (isOvertaken()) return sendTo(seen, command);

    const { players, queue }: Partial<BridgeStatus> = status.data;
    if (newest.state === "waiting" && !numberOf(queue)) newest.state = "done";
    const isSure = newest.state === "done";
    const named = selectedTargetFromStatus(status.data);
    // While a map loads there is no party, and nobody knows whom the game will have named then.
    if (!isSure || seen !== named || players?.length === 0) return refusal(named, isSure);
    if (isNaming(command)) return name(command);

    let isSent = true;
    const answer = await request(command, () => {
      isSent = !isOvertaken();
      return isSent;
    });
    return isSent ? answer : sendTo(seen, command);
  }

  return {
    /** The page says for whom a command is, where it is for the named player. */
    async requestFromPage(asked: BridgeRequest = {}): Promise<BridgeResult> {
      if (asked.named !== undefined) return sendTo(asked.named, asked);
      return isNaming(asked) ? name(asked) : request(asked);
    },

    /** A phone can't say it: it means whom it has named itself, or was last shown. */
    async requestFromPhone(asked: BridgeRequest, phone: string): Promise<BridgeResult> {
      const { payload, ...command } = commandOf(asked);
      const action = textOf(command.action);
      const { seen, refusedAt = Number.NEGATIVE_INFINITY } = phones.get(phone) ?? {};
      const show = (named: string, refusedAt = Number.NEGATIVE_INFINITY) =>
        void phones.set(phone, { seen: named, refusedAt });

      if (asked.method !== "POST") {
        const answer = await request(asked);
        const named = selectedTargetFromStatus(answer.data);
        if (answer.ok && isStatus(asked) && named !== phones.get(phone)?.seen) show(named);
        return answer;
      }
      if (action === NAMING) {
        const answer = await name(asked);
        const target = textOf(recordOf(payload).target_player);
        const named = selectedTargetFromStatus(answer.data);
        // It may have asked for him by his name alone. The game may have put that off, or named somebody else.
        if (target === named || target === targetNameFromValue(named)) show(named);
        else phones.delete(phone);
        return answer;
      }
      if (FOR_NO_NAMED.test(action) || Array.isArray(recordOf(payload).party_indices)) return request(asked);
      const isReading = now() - refusedAt < READING_MS;
      const answer = await sendTo(isReading ? undefined : seen, asked);
      if (answer.named !== undefined) show(answer.named, now());
      return answer;
    },
  };
}
