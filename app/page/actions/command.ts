/** One command of the player's: from the click to the answer. */

import type { ActionReply, BridgeResult } from "../../shared/bridge.ts";
import { messageOf } from "../../shared/errors.ts";
import type { HostResult } from "../../shared/page_api.ts";
import { sharedRun } from "../../shared/shared_run.ts";
import { withoutPasswords } from "../../shared/without_passwords.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { bridgeAction, type Payload } from "../game/bridge_action.ts";
import { bridgeState } from "../game/bridge_state.ts";
import {
  actionSucceeded,
  isUnknownCommand,
  loggedReply,
  messageIn,
  unwrapActionData,
} from "../game/replies.ts";
import { bridgeStatus, gameFound, isStatusLate } from "../game/status.ts";
import { humanActionLabel } from "./action_label.ts";
import { sendWithPassword } from "./action_password.ts";
import { type Answer, type Told, toldProblem } from "./answers.ts";
import { takeTurn } from "./turns.ts";

type Reply = BridgeResult<ActionReply>;

/** The game's last reply, or the page's own word where the command ended without one; `replies.ts` reads both. */
export type ActionResult = Reply | HostResult;

export interface Command {
  action: string;
  /**
   * For the game's named player: has it name whom that is to be, right before each request, and gives who he is. A game
   * that is paused puts that off, too.
   */
  player?: (onPutOff: () => void) => Promise<string>;
  /** A function is asked right before each request. It hears who the named player is. */
  payload?: Payload | ((named: string) => Payload | Promise<Payload>);
  /** Names it in the log, where the game itself has no name for it. */
  label?: string;
  waitMs?: number;
  /** Brings it to the game, where one request can't hold it. */
  post?: typeof bridgeAction;
  /** Why the player no longer wants it by the time that its turn comes; `stop_switch.ts` has one. */
  withdrawn?: () => string;
  /** Where the player reads how it goes. */
  answer: Answer;
  /** Draws what the game has replied. */
  show?: (reply: unknown) => void;
  /** What he reads in the end, where the game's own message says too little. */
  outcome?: (result: ActionResult) => Told | Promise<Told>;
}

/** Whom a command reaches, and when. `party` has the ones for players. */
export type Route = (command: Command) => Promise<ActionResult>;

/** By a choice on the page. While the game is silent, the player may already choose for his next click. */
export interface ChosenRoute {
  atClick: () => Route;
}

/** What the fields held at the click. */
export const sentWith = ({ payload = {} }: Command): Payload =>
  typeof payload === "function" ? {} : payload;

const WAIT_MS = 30_000;

/** The player begins to wonder. */
const WONDER_MS = 4000;

/** What reaches nobody in particular does not hold up the others for ever. */
export const HOLD_MS = 10_000;

const GAME_CLOSED =
  "The game is not connected. Start Borderlands 4 with the SDK mod and load a character, then try again.";

const GAME_SILENT =
  "The game does not answer, as while it loads a map. Nothing was sent: try again once it goes on.";

/** Empty while the game is there. */
export const gameProblem = (): string =>
  bridgeState.bridgeOnline ? "" : bridgeState.isGameSilent ? GAME_SILENT : GAME_CLOSED;

/** Any status that tells of it will do: the game may have lost this question, and the next click must not come first. */
const look = sharedRun(() => Promise.race([bridgeStatus({ quiet: true }), gameFound()]));

/** A game that has just been started may not have told its status yet. Whoever asks meanwhile keeps his place. */
export async function isGameThere(): Promise<boolean> {
  if (!bridgeState.bridgeOnline) await look();
  return bridgeState.bridgeOnline;
}

/** Each command of the player's begins here. Without a route it reaches the game as it is. */
export async function runCommand(command: Command, route: Route = toGame): Promise<ActionResult> {
  // While the game is there, nothing may come between the click and the choice of players that it was meant for.
  if (!bridgeState.bridgeOnline) {
    tellOpen(command, SENDING);
    if (!(await isGameThere())) return refuse(command, gameProblem);
  }
  return route(command);
}

export const toGame: Route = (command) => inTurn(command, () => send(command), HOLD_MS);

/** For what stops something: it does not wait for the very commands that it is to stop. */
export const toGameAtOnce: Route = (command) => {
  tellOpen(command, SENDING);
  return send(command);
};

/** For the player it is on its way from the click on, also while others are before it. */
export function inTurn(
  command: Command,
  run: () => Promise<ActionResult>,
  holdMs?: number,
): Promise<ActionResult> {
  tellOpen(command, SENDING);
  const wonder = setTimeout(tellOpen, WONDER_MS, command, "Waiting for the commands before it...");
  return takeTurn(async () => {
    clearTimeout(wonder);
    return (await waiting(command, isGameThere)) ? run() : refuse(command, gameProblem);
  }, holdMs);
}

/** In its turn: sends the command, and says how that went. */
export async function send(command: Command): Promise<ActionResult> {
  const { action, label = humanActionLabel(action) } = command;
  appendActivity(`Sending ${label}...`);
  // What could not be sent has an answer too.
  const result = await ask(command).catch(
    (error): ActionResult => ({ ok: false, message: messageOf(error) }),
  );
  appendActivity(`${action}: ${loggedReply(result)}`);
  command.show?.(unwrapActionData(result));
  command.answer.tell(await toldOf(command, result));
  return result;
}

async function ask(command: Command): Promise<ActionResult> {
  const reply = await sendWithPassword(command.action, (unlocking) =>
    waiting(command, async (onPutOff) => {
      const reply = await sendOnce(command, unlocking, onPutOff);
      // Somebody has named another one in between.
      return command.player && reply.named !== undefined ? sendOnce(command, unlocking, onPutOff) : reply;
    }),
  );
  return reply ? withoutPasswords(reply) : { ok: false, message: CANCELLED };
}

async function sendOnce(
  { action, player, payload = {}, waitMs = WAIT_MS, post = bridgeAction, withdrawn }: Command,
  unlocking: Payload,
  onPutOff: () => void,
): Promise<Reply> {
  const named = await player?.(onPutOff);
  const content = typeof payload === "function" ? await payload(named ?? "") : payload;
  if (withdrawn) {
    // On its way to a silent game it would still wait, and nobody could take it back any more.
    const silence = await whySilent();
    const change = withdrawn() || silence;
    if (change) throw new Error(change);
  }
  // Since the click, somebody else may have come into his slot.
  const who = named && content.target_player ? { target_player: named } : {};
  return post(action, { ...content, ...who, ...unlocking }, waitMs, onPutOff, named);
}

/** Empty once the game answers. Busy, it may still leave out its status. */
async function whySilent(): Promise<string> {
  const { status, unanswered, silent } = await zorv.bridgeRequest({ path: "/bridge-info" });
  if (status) return "";
  return unanswered || silent ? GAME_SILENT : GAME_CLOSED;
}

const SENDING = "Sending...";

const tellOpen = ({ answer }: Pick<Command, "answer">, text: string): void =>
  answer.tell({ text, kind: "warning", isOpen: true });

/** Whoever plays alone pauses the game before he clicks here. */
export const tellPutOff = (answer: Answer): void =>
  tellOpen({ answer }, "The game is paused or busy. It will do this as soon as it goes on.");

/** Only while it is the game that has to answer: between two requests, the player may be asked for the password. */
async function waiting<Result>(
  command: Command,
  run: (onPutOff: () => void) => Promise<Result>,
): Promise<Result> {
  const wonder = setTimeout(tellOpen, WONDER_MS, command, "The game has not answered yet...");
  const onPutOff = () => {
    clearTimeout(wonder);
    tellPutOff(command.answer);
  };
  try {
    return await run(onPutOff);
  } finally {
    clearTimeout(wonder);
  }
}

/** Says why a command is not sent, for as long as that is so. */
export function refuse({ action, answer }: Command, problem: string | (() => string)): ActionResult {
  const told =
    typeof problem === "string" ? { text: problem, kind: "warning" as const } : toldProblem(problem);
  answer.tell(told);
  appendActivity(`${action}: ${told.text}`);
  return { ok: false, message: told.text };
}

const CANCELLED = "Backpack action cancelled.";

/** The user would not give the password. */
export const isCancelled = (result: ActionResult): boolean => messageIn(result) === CANCELLED;

const UNANSWERED = "The game has not answered. It may still do it: look there before you try again.";
const UNREAD = "The game has not answered. Try again.";

const OLD_MOD = "The game mod does not know this yet. Update it and restart BL4.";

/** By its name, a command that only asks how things stand: nothing comes of a lost one. */
const isQuestion = (action: string): boolean => /^read_|_(status|preview|list|catalog)$/.test(action);

/** No usable reply has come, although the command went out. */
export const isUnanswered = (result: ActionResult): boolean =>
  "unanswered" in result && result.unanswered === true;

export const toldOf = ({ action, outcome }: Command, result: ActionResult): Told | Promise<Told> =>
  outcome ? outcome(result) : outcomeOf(result, action);

/** For what the game's own menu and keys switch as well: once it is otherwise there, the answer goes. */
export function outcomeWhile(isSo: () => boolean, result: ActionResult): Told {
  const told = outcomeOf(result);
  const answeredAt = performance.now();
  const problem = () => (isStatusLate(answeredAt) || isSo() ? told.text : "");
  return actionSucceeded(result) ? { ...told, problem } : told;
}

/** In words: what else the game has replied is in the log. */
export function outcomeOf(result: ActionResult, action = ""): Told {
  if (isUnanswered(result)) return { text: isQuestion(action) ? UNREAD : UNANSWERED, kind: "warning" };
  if ("status" in result && result.status === 0) {
    return { text: result.silent ? GAME_SILENT : GAME_CLOSED, kind: "warning" };
  }
  const kind = actionSucceeded(result) ? "ok" : "warning";
  const message = messageIn(result);
  if (isUnknownCommand(result)) return { text: OLD_MOD, kind };
  if (message) return { text: message, kind, isData: "data" in result && result.named === undefined };
  return { text: kind === "ok" ? "Done." : "The game refused, and did not say why.", kind };
}
