/**
 * The game has one named player, whom its commands for one player reach. The page, each phone and the game's own menu
 * can name another one at any time. So a command for him goes out only while he is the one whom its sender has seen.
 *
 * Each time, the host first asks for the game's status. This is news if it was asked for `STATUS_LAG_MS` or more after
 * the game's last answer to a naming, or if it tells of him who was to be named: any other may be from before.
 *
 * | what has happened                      | who is named                    | commands for him go out             |
 * | -------------------------------------- | ------------------------------- | ----------------------------------- |
 * | a naming is on its way                 | nobody knows                    | not yet                             |
 * | the game has named somebody            | he                              | at once                             |
 * | it has refused to                      | as before                       | as before                           |
 * | it has put that off, or not answered   | nobody knows                    | after news that nothing waits there |
 * | its status tells of somebody else      | he, unless he was just replaced | after news                          |
 * | … and whoever was named has left       | he                              | after news                          |
 * | its status has no players: a map loads | nobody                          | not yet                             |
 * | this program has started               | whom the status tells           | after news that nothing waits there |
 *
 * People choose a player. For a command of the page's, the game has another one named: that is borrowed, and afterwards
 * it names again whom people have chosen. Neither the page nor a phone is told of anybody else.
 */

import {
  type ActionRequest,
  type BridgeRequest,
  type BridgeResult,
  replyWaitMs,
  STATUS_LAG_MS,
} from "../../shared/bridge.ts";
import { createJobQueue } from "../../shared/job_queue.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import {
  calledName,
  isInSlotOf,
  playerValue,
  resolveTargetValue,
  selectedTargetFromStatus,
  targetIndexFromValue,
  targetNamedBy,
  targetNameFromValue,
  UNSURE,
} from "../../shared/player_value.ts";
import type { RequestBridge } from "./bridge_requests.ts";

/** Whether the sender of a command means the named player, of whom there may be none. */
export type IsMeant = (named: string, party: { isAlone: boolean; own: string }) => boolean;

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

const DONE: BridgeResult = { ok: true, status: 200, data: { ok: true } };

const namingOf = (target_player: string): BridgeRequest => ({
  method: "POST",
  path: "/action",
  payload: { action: "set_target_player", payload: { target_player } },
});

/** The user himself. */
function ownPlayer({ players, host_player_index }: Record<string, unknown>): string {
  const party = recordsOf(players);
  return playerValue(party.find(({ index }) => index === host_player_index) ?? party[0] ?? {});
}

/** Whoever is named next waits for it. By then, a game that is paused says that it puts it off. */
const LONGEST_SECONDS = 10;

function inTime(naming: BridgeRequest): BridgeRequest {
  const command = commandOf(naming);
  const timeout = Math.min(numberOf(command.timeout) || LONGEST_SECONDS, LONGEST_SECONDS);
  return { ...naming, payload: { ...command, timeout }, timeoutMs: replyWaitMs(timeout) };
}

export function createNamedPlayer(
  request: RequestBridge,
  isSame: (one: string, other: string) => boolean,
  now: () => number,
) {
  /** One naming at a time: of two that are on their way at once, either may be the game's last word. */
  const oneByOne = createJobQueue(1);
  let isUnderWay = false;
  /** The game may still have one to carry out, perhaps from before this program was started. */
  let isWaiting = true;
  /** Rises when the game is told to name somebody, and when it has answered. */
  let changes = 0;
  /** Whom it has named, as far as it has told. */
  let named = "";
  /**
   * Whom it was last told to name, or has surely named since; undefined where a status that tells of him may be from
   * before.
   */
  let expected: string | undefined = "";
  /** When it last answered that. For a moment, its status may still tell of somebody before. */
  let answeredAt = Number.NEGATIVE_INFINITY;
  /** When others have taken the place of these. */
  const replacedAt = new Map<string, number>();
  /** Whom people have chosen, on the page, on a phone or in the game; empty for nobody. */
  let chosen = "";
  /** Who was to be named in his place: nobody has chosen him. Empty once the chosen one is named himself. */
  let borrowed = "";
  /** Until people have their choice again. */
  let isBorrowed = false;

  async function name(command: BridgeRequest, isChoice = false): Promise<BridgeResult> {
    isUnderWay = true;
    changes++;
    const answer = await request(inTime(command));
    isUnderWay = false;
    changes++;
    const { ok, queued } = answer.data;
    const isOpen = answer.status === 0 || queued === true || typeof ok !== "boolean";
    if (!isOpen && !ok) return answer;

    const target = targetNamedBy(answer.data, targetOf(command));
    // Then a status that tells of him can't be from before.
    const isNew = !isWaiting && !isSame(target, named) && !wasNamedAt(now(), target);
    expected = isNew || !isOpen ? target : undefined;
    answeredAt = now();
    // The game runs its commands in their order: those before this one are done when it is.
    isWaiting = isOpen;
    // It need not have named him yet: a busy game does so later, and a command may have another one named.
    if (isChoice && (isBorrowed || queued === true || !isOpen)) chosen = target;
    if (!isOpen) {
      replacedAt.set(named, answeredAt);
      named = target;
      if (isSame(named, chosen)) borrowed = "";
    }
    return answer;
  }

  /** A status from then may still tell of him. Of whom there is a slot alone, he may be a newcomer there. */
  const wasNamedAt = (time: number, player: string): boolean =>
    (!player || targetNameFromValue(player) !== "") &&
    [...replacedAt].some(([other, at]) => time < at + STATUS_LAG_MS && isSame(other, player));

  /** Gives whether it is certain now who is named. */
  function hear(status: Record<string, unknown>, askedAt: number): boolean {
    const told = selectedTargetFromStatus(status);
    const isExpected = expected !== undefined && isSame(told, expected);
    const isNews = isExpected || askedAt >= answeredAt + STATUS_LAG_MS;
    if (isNews && !numberOf(status.queue)) isWaiting = false;
    // Some mods leave it out.
    const isTold = "selected_player" in status;
    // He was there when he was named: a party without him is no older than that. While a map loads, there is none.
    const party = recordsOf(status.players);
    const hasLeft = named !== "" && party.length > 0 && !resolveTargetValue(named, party);
    if (isTold && !isSame(told, named) && (isExpected || hasLeft || !wasNamedAt(askedAt, told))) {
      // Whoever was borrowed has been chosen by nobody, nor has who has only come into his slot.
      const isBorrowedOne = borrowed && (!told || isSame(told, borrowed) || isInSlotOf(told, borrowed));
      if (!isBorrowedOne) [chosen, borrowed] = [told, ""];
      named = told;
    }
    // Nothing may have come of a choice that the game has put off.
    if (isTold && !isWaiting && !isBorrowed && !borrowed) chosen = named;
    return !isUnderWay && !isWaiting && (named === expected || (isTold && isNews));
  }

  async function look() {
    const askedAt = now();
    const { unanswered, ...answer } = await request({ path: "/status" });
    // No command has got lost with it.
    const status = unanswered ? { ...answer, silent: unanswered } : answer;
    return { status, isCertain: status.ok && hear(status.data, askedAt) };
  }

  async function sendIf(isMeant: IsMeant, command: BridgeRequest): Promise<BridgeResult> {
    const before = changes;
    const { status, isCertain } = await look();
    if (!status.ok) return status;
    if (!isCertain) return refusal(UNSURE, named);
    const count = recordsOf(status.data.players).length;
    // While a map loads there is no party, and nobody knows whom the game will have named then.
    const isLoading = "players" in status.data && !count;
    if (isLoading) named = expected = "";
    const isAlone = count < 2;
    if (isLoading || !isMeant(named, { isAlone, own: ownPlayer(status.data) })) {
      return refusal(named || isAlone ? isNamedNow(named) : "Choose a player first.", named);
    }

    let isSent = true;
    const answer = await request(command, () => {
      // Another one may have been named since.
      isSent = changes === before;
      return isSent;
    });
    return isSent ? answer : sendIf(isMeant, command);
  }

  async function borrow(player: string): Promise<BridgeResult> {
    if (isSame(named, player) && named === expected && !isWaiting) return DONE;
    const { status, isCertain } = await look();
    if (!status.ok) return status;
    if (isSame(named, player) && isCertain) {
      // He was chosen in the game, say: the next command for him need not ask.
      expected = named;
      return DONE;
    }
    borrowed = player;
    isBorrowed = true;
    return name(namingOf(player));
  }

  async function giveBack(): Promise<BridgeResult> {
    const { status, isCertain } = await look();
    if (!status.ok) return status;
    const players = recordsOf(status.data.players);
    // A game that is loading has no party yet.
    if (!players.length) return refusal(UNSURE, named);
    chosen = resolveTargetValue(chosen, players);
    // Where nobody is chosen, it is safest that the user himself is named.
    borrowed = chosen ? "" : ownPlayer(status.data);
    const player = chosen || borrowed;
    const answer = isCertain && isSame(named, player) ? DONE : await name(namingOf(player));
    isBorrowed = answer.data.ok !== true;
    return answer;
  }

  return {
    /** As people ask for it, on the page or on a phone. */
    choose: (command: BridgeRequest) => oneByOne(() => name(command, true)),
    chooseNobody: () =>
      oneByOne(() => {
        chosen = "";
        isBorrowed = true;
        return giveBack();
      }),
    /** For the page's commands alone. */
    borrow: (player: string) => oneByOne(() => borrow(player)),
    /** Once the page has no such command left, and before those of a phone. */
    giveBack: () => oneByOne(async () => (isBorrowed ? giveBack() : DONE)),
    /** The same for the page, which may command the game for a user who has chosen nobody: then he is named himself. */
    nameChosenOrOwn: () => oneByOne(async () => (isBorrowed || !named ? giveBack() : DONE)),
    /** For the named player, if that is still the one whom the sender means. */
    sendIf,
    /** The game's status as people are to know it: with whom they have chosen. */
    tell(status: Record<string, unknown>, askedAt: number): Record<string, unknown> {
      hear(status, askedAt);
      const told = { ...status, is_borrowed: isBorrowed };
      if (!("selected_player" in status) || isSame(selectedTargetFromStatus(status), chosen)) return told;
      const slot = targetIndexFromValue(chosen);
      return {
        ...told,
        selected_player: targetNameFromValue(chosen),
        selected_player_index: slot ? Number(slot) : null,
      };
    },
  };
}
