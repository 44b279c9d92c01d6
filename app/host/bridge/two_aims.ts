/**
 * The game has one named player, whom its commands for one player reach. The user at this computer names him, and on the
 * phone somebody may have named another one. So each command of the phone's has the game for itself: the phone's player
 * is named, the command runs, and this computer's player is named again. Neither side sees whom the other has named.
 */

import { setTimeout as sleep } from "node:timers/promises";
import {
  type ActionReply,
  type ActionRequest,
  type BridgeRequest,
  type BridgeResult,
  type BridgeStatus,
  isResultPath,
  type QueuedActionResult,
  type RosterPlayer,
} from "../../shared/bridge.ts";
import { numberOf, recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import { sharedRun } from "../../shared/shared_run.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import { createTurns, type Turn } from "./turns.ts";

const NAMING = "set_target_player";
const NAME_MS = 10_000;

/** A phone that waits longer for its turn gives up. So long it holds up the others where it has named nobody. */
const HOLD_MS = 10_000;

/** A paused game puts commands off, but nobody waits for ever. */
const PUT_OFF_MS = 180_000;
const READ_MS = 250;

const refusal = (message: string): BridgeResult => ({ ok: false, status: 409, data: { ok: false, message } });

const BUSY = refusal("The game is still busy with another command. Nothing was sent: try again.");

const hasLeft = ({ name }: Player): BridgeResult =>
  refusal(`${name} has left the party. Nothing was sent: look who is named now, then try again.`);

const notNamed = ({ name }: Player, { data }: BridgeResult): BridgeResult =>
  refusal(`The game has not named ${name}, so nothing was sent: ${textOf(data.message, data.error)}`);

type Player = Pick<RosterPlayer, "name"> & { index: number | undefined };

const playersOf = ({ data }: BridgeResult): RosterPlayer[] =>
  recordsOf((data as Partial<BridgeStatus>).players);

const nameKey = (name: unknown): string => textOf(name).toLowerCase();

/** Where he stands in the party now. Two may have the same name, and who is just joining has none. */
function findPlayer({ name, index }: Player, party: BridgeResult): RosterPlayer | undefined {
  const key = nameKey(name);
  const namesakes = playersOf(party).filter((player) => nameKey(player.name) === key);
  return key && namesakes.length === 1 ? namesakes[0] : namesakes.find((player) => player.index === index);
}

/** Whom the game has named, as the party of that moment has him: the game may call him otherwise there. */
function namedIn({ data }: BridgeResult, party: BridgeResult): RosterPlayer | undefined {
  const name = textOf(data.selected_player);
  const index = numberOf(data.selected_player_index);
  if (index === undefined) return name ? findPlayer({ name, index }, party) : undefined;
  return findPlayer({ name, index }, party) ?? playersOf(party).find((player) => player.index === index);
}

/** The status as it is for those who have named this player. */
function withNamed(player: Player | undefined, status: BridgeResult): BridgeResult {
  if (!status.ok) return status;
  const found = player && findPlayer(player, status);
  const named = { selected_player: found?.name ?? "", selected_player_index: found?.index ?? null };
  return { ...status, data: { ...status.data, ...named } };
}

const isFor = (route: string, { method = "GET", path = "/status" }: BridgeRequest): boolean =>
  route === `${method.toUpperCase()} ${String(path).split("?")[0]}`;

const isCommand = (request: BridgeRequest): boolean => isFor("POST /action", request);
const isStatus = (request: BridgeRequest): boolean => isFor("GET /status", request);

const commandOf = ({ payload }: BridgeRequest): Partial<ActionRequest> => recordOf(payload as ActionRequest);

/** What stops something must not wait for it, and a command that lists its players needs no named one. */
function takesNoTurn(command: BridgeRequest): boolean {
  const { action, payload } = commandOf(command);
  return /_(cancel|stop|status)$/.test(textOf(action)) || Array.isArray(recordOf(payload).party_indices);
}

const isDone = ({ ok, data }: BridgeResult<ActionReply>): boolean =>
  ok && data.ok !== false && data.queued !== true;

/** Where the game tells of a command that it has put off. */
const putOffTo = ({ data: { queued, result_url } }: BridgeResult<ActionReply>): string | undefined =>
  queued === true && isResultPath(result_url) ? result_url : undefined;

/** What it tells there: the command has run, or nobody knows of it any more. */
const hasRun = ({ ok, data }: BridgeResult): boolean =>
  !ok || (data as Partial<QueuedActionResult>).state === "completed";

export function createTwoAims(request: RequestBridge) {
  const turns = createTurns();
  /** Whom the phone has named; until it names somebody, whom it was last told that the game has. */
  let phonesPlayer: Player | undefined;
  let hasPhoneNamed = false;
  /** Whom the game had named before it was to name the phone's player. */
  let pcsPlayer: Player | undefined;
  let isBorrowed = false;
  let borrowings = 0;
  /** What ends the wait for a command of the PC's that the game has put off, by where the game tells of it. */
  const putOff = new Map<string, () => void>();

  const name = (player: RosterPlayer): Promise<BridgeResult> =>
    request({
      method: "POST",
      path: "/action",
      payload: {
        action: NAMING,
        payload: { target_player: `${player.index}|${player.name}` },
        timeout: NAME_MS / 1000,
      } satisfies ActionRequest,
      timeoutMs: NAME_MS,
    });

  /** Gives why the game does not name the PC's player again. */
  const giveBack = sharedRun(async (): Promise<BridgeResult | undefined> => {
    if (!isBorrowed) return undefined;
    const status = await request({ path: "/status" });
    if (!status.ok) return status;
    const players = playersOf(status);
    // Where nobody was named, or he has left, it is safest that the user himself is.
    const player =
      (pcsPlayer && findPlayer(pcsPlayer, status)) ??
      players.find(({ index }) => index === (status.data.host_player_index ?? 0));
    const named = player && (await name(player));
    if (named && !isDone(named)) return notNamed(player, named);
    isBorrowed = false;
    return undefined;
  });

  /** In the phone's turn, which lasts until the game names the PC's player again. */
  async function borrowing(
    status: BridgeResult,
    run: () => Promise<BridgeResult>,
  ): Promise<Turn<BridgeResult>> {
    // While it is still borrowed, the game's word says nothing of the PC.
    if (!isBorrowed) pcsPlayer = namedIn(status, status);
    isBorrowed = true;
    borrowings++;
    const answer = await run();
    return { answer, over: untilRun(answer).then(giveBack) };
  }

  /** Whom a command reaches that was put off is decided when it runs. */
  async function untilRun(answer: BridgeResult): Promise<void> {
    const path = putOffTo(answer);
    for (let waited = 0; path && waited < PUT_OFF_MS; waited += READ_MS) {
      await sleep(READ_MS, undefined, { ref: false });
      if (hasRun(await request({ path }))) return;
    }
  }

  /** The phone's choice of a player. */
  async function nameForPhone(command: BridgeRequest): Promise<BridgeResult> {
    const answer = await request(command);
    if (isDone(answer)) {
      const now = await request({ path: "/status" });
      phonesPlayer = namedIn(answer, now) ?? namedIn(now, now);
      hasPhoneNamed = true;
    }
    return answer;
  }

  async function fromPhone(command: BridgeRequest): Promise<Turn<BridgeResult>> {
    const isNaming = commandOf(command).action === NAMING;
    if (!isNaming && !phonesPlayer) {
      const answer = request(command);
      return { answer, over: Promise.race([answer, sleep(HOLD_MS, undefined, { ref: false })]) };
    }
    const status = await request({ path: "/status" });
    if (!status.ok) return { answer: status, over: Promise.resolve() };
    if (isNaming) return borrowing(status, () => nameForPhone(command));

    const wanted = phonesPlayer as Player;
    const player = findPlayer(wanted, status);
    if (!player) {
      phonesPlayer = undefined;
      hasPhoneNamed = false;
      return { answer: hasLeft(wanted), over: Promise.resolve() };
    }
    if (!isBorrowed && namedIn(status, status) === player) {
      const answer = request(command);
      return { answer, over: answer.then(untilRun) };
    }
    return borrowing(status, async () => {
      const reply = await name(player);
      if (isDone(reply)) return request(command);
      await untilRun(reply);
      return notNamed(wanted, reply);
    });
  }

  async function fromPage(command: BridgeRequest): Promise<Turn<BridgeResult>> {
    const isNaming = commandOf(command).action === NAMING;
    const answer = (isNaming ? undefined : await giveBack()) ?? (await request(command));
    if (isNaming && isDone(answer)) isBorrowed = false;
    const path = putOffTo(answer);
    if (!path) return { answer, over: Promise.resolve() };
    // The page follows it; the game may tell of its outcome only once.
    const told = new Promise<void>((resolve) => putOff.set(path, resolve));
    const over = Promise.race([told, sleep(PUT_OFF_MS, undefined, { ref: false })]);
    return { answer, over: over.finally(() => putOff.delete(path)) };
  }

  return {
    async requestFromPage(asked: BridgeRequest = {}): Promise<BridgeResult> {
      if (isCommand(asked) && !takesNoTurn(asked)) return turns.together(() => fromPage(asked));
      const before = borrowings;
      const wasBorrowed = isBorrowed;
      const result = await request(asked);
      if (hasRun(result)) putOff.get(asked.path ?? "")?.();
      // The game may have answered while it had named the phone's player.
      const isMixed = isStatus(asked) && (wasBorrowed || before !== borrowings);
      return isMixed ? withNamed(pcsPlayer, result) : result;
    },

    async requestFromPhone(asked: BridgeRequest = {}): Promise<BridgeResult> {
      if (isCommand(asked) && !takesNoTurn(asked)) return turns.alone(() => fromPhone(asked), HOLD_MS, BUSY);
      const result = await request(asked);
      if (!isStatus(asked) || !result.ok) return result;
      if (hasPhoneNamed) return withNamed(phonesPlayer, result);
      phonesPlayer = namedIn(result, result);
      return result;
    },
  };
}
