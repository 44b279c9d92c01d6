/** The game, as the page and the phones command it. */

import type { ActionRequest, BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { recordOf, textOf } from "../../shared/loose_values.ts";
import {
  isSamePlayer,
  justNamed,
  SEEN_MS,
  selectedTargetFromStatus,
  targetIndexFromValue,
  targetNamedBy,
} from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import { commandOf, createNamedPlayer, type IsMeant, isNaming, refusal, targetOf } from "./named_player.ts";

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

function needsNoNamed({ action, payload }: Partial<ActionRequest>): boolean {
  const { party_indices } = recordOf(payload);
  const listsPlayers = action === "max_all" && Array.isArray(party_indices) && party_indices.length > 0;
  return listsPlayers || FOR_NO_NAMED.test(textOf(action));
}

const isStatus = ({ path }: BridgeRequest): boolean => path?.split("?")[0] === "/status";

export type BridgeCallers = ReturnType<typeof createBridgeCallers>;

export function createBridgeCallers(request: RequestBridge, now = () => performance.now()) {
  const { name, sendIf } = createNamedPlayer(request, now);
  const phones = new Map<string, Phone>();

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
      if (isNaming(asked)) {
        const answer = await name(asked);
        const target = targetOf(asked);
        const told = targetNamedBy(answer.data, target);
        phones.delete(phone);
        // Whoever asks for a slot means the one who is there.
        const isAsked = isSamePlayer(told, target) || targetIndexFromValue(told) === target;
        // The game may have put that off, or named somebody else.
        if (answer.data.ok === true && isAsked) tell(told, LONG_AGO);
        return answer;
      }
      if (needsNoNamed(commandOf(asked))) return request(asked);
      if (known?.seen && now() - known.since < SEEN_MS) {
        return refusal(justNamed(known.seen), known.seen);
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
