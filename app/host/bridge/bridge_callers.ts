/** The game, as the page and the phones command it. */

import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { isForNamedPlayer } from "../../shared/named_player_commands.ts";
import { isSamePlayer, justNamed, SEEN_MS, selectedTargetFromStatus } from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import {
  commandOf,
  createNamedPlayer,
  type IsMeant,
  isNaming,
  nameOf,
  refusal,
  targetOf,
} from "./named_player.ts";

const LONG_AGO = Number.NEGATIVE_INFINITY;

/** What a phone knows of the named player. */
interface Phone {
  seen: string;
  /** When it was told that he has taken another one's place. */
  since: number;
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
        const told = selectedTargetFromStatus(answer.data) || target;
        phones.delete(phone);
        // The game may have put that off, or named somebody else.
        if (answer.data.ok === true && isSamePlayer(told, target)) tell(told, LONG_AGO);
        return answer;
      }
      if (!isForNamedPlayer(commandOf(asked))) return request(asked);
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
