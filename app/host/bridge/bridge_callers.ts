/** The game, as the page and the phones command it. */

import { isIP } from "node:net";
import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { recordsOf } from "../../shared/loose_values.ts";
import { isForNamedPlayer } from "../../shared/named_player_commands.ts";
import {
  isSamePlayer,
  justNamed,
  playerValue,
  SEEN_MS,
  STATUS_LAG_MS,
  selectedTargetFromStatus,
  targetIndexFromValue,
  targetNamedBy,
  targetNameFromValue,
  UNSURE,
} from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import { commandOf, createNamedPlayer, type IsMeant, isNaming, refusal, targetOf } from "./named_player.ts";

const LONG_AGO = Number.NEGATIVE_INFINITY;

/** What a phone knows of the named player. One that comes on several ways is several of these. */
interface Phone {
  /** Undefined once it may have been told of somebody else on another way. */
  seen: string | undefined;
  /** When it was told that he has taken another one's place. */
  since: number;
}

/** Two addresses at home are two phones: neither shows what the other one was told. */
const mayBeOnePhone = (way: string, other: string): boolean => !isIP(way) || !isIP(other);

const nameKey = (player: string): string => targetNameFromValue(player).toLowerCase();

const isStatus = ({ path }: BridgeRequest): boolean => path?.split("?")[0] === "/status";

export type BridgeCallers = ReturnType<typeof createBridgeCallers>;

export function createBridgeCallers(askGame: RequestBridge, now = () => performance.now()) {
  const { name, sendIf } = createNamedPlayer(request, isSame, now);
  const phones = new Map<string, Phone>();
  /** Whom a phone has named, until the page has named somebody, or the game tells of another one. */
  let namedOnPhone = "";
  /** When the game answered that: a status from before tells nothing of it. */
  let namedOnPhoneAt = LONG_AGO;
  /** What two players were called at the same time. */
  const sharedNames = new Set<string>();

  async function request(asked: BridgeRequest = {}, lastLook?: () => boolean): Promise<BridgeResult> {
    const askedAt = now();
    const answer = await askGame(asked, lastLook);
    if (answer.ok && isStatus(asked)) hear(answer.data, askedAt);
    return answer;
  }

  function hear(status: Record<string, unknown>, askedAt: number): void {
    const names = recordsOf(status.players).map((player) => nameKey(playerValue(player)));
    for (const [at, name] of names.entries()) if (names.indexOf(name) < at) sharedNames.add(name);
    const isNews = "selected_player" in status && askedAt >= namedOnPhoneAt + STATUS_LAG_MS;
    if (isNews && !isSame(selectedTargetFromStatus(status), namedOnPhone)) namedOnPhone = "";
  }

  /** Players change slots: a name that no two have had at once is enough. */
  function isSame(one: string, other: string): boolean {
    const name = nameKey(one);
    return isSamePlayer(one, other) || (name !== "" && name === nameKey(other) && !sharedNames.has(name));
  }

  const shows = ({ seen }: Phone, named: string): boolean => seen !== undefined && isSame(named, seen);

  return {
    /** The page says for whom a command is, and in whose place it names another one for a command alone. */
    async requestFromPage(asked: BridgeRequest = {}): Promise<BridgeResult> {
      const { named: seen } = asked;
      const isMeant: IsMeant = (named) => isSame(named, seen ?? "");
      if (!isNaming(asked)) return seen === undefined ? request(asked) : sendIf(isMeant, asked);
      if (seen === undefined) {
        namedOnPhone = "";
        return name(asked);
      }
      const answer = await (seen ? sendIf(isMeant, asked) : name(asked));
      if (answer.named !== undefined) return answer;
      const replaced = namedOnPhone;
      namedOnPhone = "";
      // If the page has seen another one there, somebody has been named after him.
      const isReplaced = replaced && (!seen || isSame(seen, replaced));
      return isReplaced ? { ...answer, replaced } : answer;
    },

    /** A phone can't say it: it means whom it has named itself, or was last told. */
    async requestFromPhone(asked: BridgeRequest, phone: string): Promise<BridgeResult> {
      const known = phones.get(phone);
      const tell = (named: string, since: number) => {
        const before = phones.get(phone);
        phones.set(phone, { seen: named, since: before && shows(before, named) ? before.since : since });
        for (const [way, other] of phones) {
          if (mayBeOnePhone(way, phone) && !shows(other, named)) other.seen = undefined;
        }
      };

      if (asked.method !== "POST") {
        const answer = await request(asked);
        if (answer.ok && isStatus(asked))
          tell(selectedTargetFromStatus(answer.data), known ? now() : LONG_AGO);
        return answer;
      }
      if (isNaming(asked)) {
        const target = targetOf(asked);
        namedOnPhone = target;
        namedOnPhoneAt = Number.POSITIVE_INFINITY;
        const answer = await name(asked);
        namedOnPhoneAt = now();
        const told = targetNamedBy(answer.data, target);
        if (namedOnPhone === target) namedOnPhone = answer.data.ok === false ? "" : told;
        phones.delete(phone);
        // Whoever asks for a slot means the one who is there.
        const isAsked = isSame(told, target) || targetIndexFromValue(told) === target;
        // The game may have put that off, or named somebody else.
        if (answer.data.ok === true && isAsked) tell(told, LONG_AGO);
        return answer;
      }
      if (!isForNamedPlayer(commandOf(asked))) return request(asked);
      if (known?.seen && now() - known.since < SEEN_MS) {
        return refusal(justNamed(known.seen), known.seen);
      }
      // Where nobody is named, the game may take the user himself, whom nobody means unless he is alone.
      const isMeant: IsMeant = (named, isAlone) =>
        known !== undefined && shows(known, named) && (named !== "" || isAlone);
      const answer = await sendIf(isMeant, asked);
      if (answer.named !== undefined && answer.data.message !== UNSURE) tell(answer.named, now());
      return answer;
    },
  };
}
