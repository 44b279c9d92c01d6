/** How replies are read, whoever gives them: the game through its bridge, or the host. */

import { type BridgeResult, UNKNOWN_COMMAND } from "../../shared/bridge.ts";
import { recordOf, textOf } from "../../shared/loose_values.ts";

type Reply = Record<string, unknown>;

const isObject = (value: unknown): value is Reply => typeof value === "object" && value !== null;
const isMessage = (value: unknown): value is string => typeof value === "string" && value.trim() !== "";

/** Where no answer of the game's came, in the form of one. */
export const failedReply = (message: string): BridgeResult<{ ok: boolean; message: string }> => ({
  ok: false,
  status: 0,
  data: { ok: false, message },
});

/** The game's reply out of its envelope; what has none comes back as it is. */
export const unwrapActionData = (reply: unknown): unknown =>
  isObject(reply) && isObject(reply.data) ? reply.data : reply;

/** The innermost message, or else what went wrong in the game; empty when the reply says nothing in words. */
export function messageIn(reply: unknown): string {
  if (!isObject(reply)) return "";
  const inner = isObject(reply.data) ? reply.data : {};
  return [inner.message, reply.message, inner.error].find(isMessage) ?? "";
}

/** The game's mod is older than the command: in its own words, that tells the player nothing. */
export const isUnknownCommand = (reply: unknown): boolean => UNKNOWN_COMMAND.test(messageIn(reply));

/** A reply may hold whole lists. */
const LONGEST_DETAILS = 2000;

/** For the log: the message, and on the same line all else that came with it. */
export function loggedReply(result: unknown): string {
  const { ok, message, ...details } = recordOf(unwrapActionData(result));
  const told = Object.keys(details).length ? JSON.stringify(details) : "";
  return [textOf(message) || (ok === false ? "refused" : "done"), told.slice(0, LONGEST_DETAILS)]
    .join(" ")
    .trim();
}

/** Whether a command worked. One that the game has put off counts, so that nobody sends it again. */
export function actionSucceeded(result: unknown): boolean {
  if (!isObject(result)) return false;
  const reply = isObject(result.data) && Object.keys(result.data).length > 0 ? result.data : result;
  if (reply.queued === true) return true;
  return typeof reply.ok === "boolean" ? reply.ok : Boolean(result.ok);
}
