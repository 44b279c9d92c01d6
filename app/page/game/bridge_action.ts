import {
  type ActionReply,
  type ActionRequest,
  type BridgeResult,
  isResultPath,
  type QueuedActionResult,
  replyWaitMs,
} from "../../shared/bridge.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { bridgeState } from "./bridge_state.ts";

export type Payload = Record<string, unknown>;

type Reply = BridgeResult<ActionReply>;

/**
 * Sends one command to the game, once, and follows one that the game puts off until it has run: whom it reaches is
 * decided then. Showing and logging the reply are the caller's.
 */
export async function bridgeAction(
  action: string,
  payload: Payload = {},
  timeoutMs = 15_000,
  onPutOff = () => {},
  /** Whom it reaches, where that is the game's named player. */
  named?: string,
): Promise<Reply> {
  const timeout = Math.max(1, Math.ceil(timeoutMs / 1000));
  const reply = await zorv.bridgeRequest({
    method: "POST",
    path: "/action",
    payload: { action, payload, timeout } satisfies ActionRequest,
    timeoutMs: replyWaitMs(timeout),
    ...(named !== undefined && { named }),
  });
  return reply.data.queued === true ? whenRun(reply, onPutOff) : reply;
}

const READ_MS = 250;

/** A paused game may take its time, but nobody waits for ever. */
const LONGEST_MS = 180_000;

async function whenRun(reply: Reply, onPutOff: () => void): Promise<Reply> {
  const { result_url: path } = reply.data;
  if (!isResultPath(path)) return reply;
  const endsAt = performance.now() + LONGEST_MS;
  for (let reads = 1; bridgeState.bridgeOnline && performance.now() < endsAt; reads++) {
    const { status, data } = await zorv.bridgeRequest({ method: "GET", path });
    const { state, result } = data as Partial<QueuedActionResult>;
    if (state === "completed") return { ...reply, status, data: recordOf(result) };
    // It has been forgotten.
    if (status === 404) break;
    if (reads === 4) onPutOff();
    await new Promise((resolve) => setTimeout(resolve, READ_MS));
  }
  return { ...reply, ok: false, data: { ok: false }, unanswered: true };
}
