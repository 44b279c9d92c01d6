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
  const namedPlayer = createNamedPlayer(request, isSame, now);
  const phones = new Map<string, Phone>();
  /** By the way of a phone's own pages, the id under which it uses the application's tools; empty for several. */
  const toolsAt = new Map<string, string>();
  /** What two players were called at the same time. */
  const sharedNames = new Set<string>();

  async function request(asked: BridgeRequest = {}, lastLook?: () => boolean): Promise<BridgeResult> {
    const answer = await askGame(asked, lastLook);
    if (answer.ok && isStatus(asked)) {
      const names = recordsOf(answer.data.players).map((player) => nameKey(playerValue(player)));
      for (const [at, name] of names.entries()) if (names.indexOf(name) < at) sharedNames.add(name);
    }
    return answer;
  }

  /** Players change slots: a name that no two have had at once is enough. */
  function isSame(one: string, other: string): boolean {
    const name = nameKey(one);
    return isSamePlayer(one, other) || (name !== "" && name === nameKey(other) && !sharedNames.has(name));
  }

  const shows = ({ seen }: Phone, named: string): boolean => seen !== undefined && isSame(named, seen);

  return {
    /** The page says for whom a command is. */
    async requestFromPage(asked: BridgeRequest = {}): Promise<BridgeResult> {
      const { named: player } = asked;
      if (isNaming(asked)) {
        const target = targetOf(asked);
        if (player !== undefined) return target ? namedPlayer.borrow(target) : namedPlayer.nameChosenOrOwn();
        return target ? namedPlayer.choose(asked) : namedPlayer.chooseNobody();
      }
      if (player !== undefined) {
        // Whoever has named nobody means himself.
        const isMeant: IsMeant = (named, { own }) =>
          player ? isSame(named, player) : !named || isSame(named, own);
        return namedPlayer.sendIf(isMeant, asked);
      }
      const askedAt = now();
      const answer = await request(asked);
      return answer.ok && isStatus(asked)
        ? { ...answer, data: namedPlayer.tell(answer.data, askedAt) }
        : answer;
    },

    usesTools(phone: string, way: string): void {
      // An address has one phone, which may get a new id.
      const isOne = isIP(way) || (toolsAt.get(way) ?? phone) === phone;
      toolsAt.set(way, isOne ? phone : "");
    },

    /** A phone can't say it: it means whom it has named itself, or was last told. */
    async requestFromPhone(asked: BridgeRequest, way: string): Promise<BridgeResult> {
      // Pages that have never looked themselves show what the phone's tools were told.
      const isTold = asked.method === "POST" && !phones.has(way);
      const phone = (isTold && toolsAt.get(way)) || way;
      const known = phones.get(phone);
      const tell = (named: string, since: number) => {
        const before = phones.get(phone);
        phones.set(phone, { seen: named, since: before && shows(before, named) ? before.since : since });
        for (const [way, other] of phones) {
          if (mayBeOnePhone(way, phone) && !shows(other, named)) other.seen = undefined;
        }
      };

      if (asked.method !== "POST") {
        const askedAt = now();
        const answer = await request(asked);
        if (!answer.ok || !isStatus(asked)) return answer;
        const told = namedPlayer.tell(answer.data, askedAt);
        // Where nobody is chosen, it shows whom the game has named all the same.
        const data = selectedTargetFromStatus(told) ? told : answer.data;
        tell(selectedTargetFromStatus(data), known ? now() : LONG_AGO);
        return { ...answer, data };
      }
      if (isNaming(asked)) {
        const target = targetOf(asked);
        const answer = await namedPlayer.choose(asked);
        const told = targetNamedBy(answer.data, target);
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
      const isMeant: IsMeant = (named, { isAlone }) =>
        known !== undefined && shows(known, named) && (named !== "" || isAlone);
      // The page may just have had another one named for a command of its own.
      await namedPlayer.giveBack();
      const answer = await namedPlayer.sendIf(isMeant, asked);
      if (answer.named !== undefined && answer.data.message !== UNSURE) tell(answer.named, now());
      return answer;
    },
  };
}
