import { setTimeout as sleep } from "node:timers/promises";
import type { ActionReply, QueuedActionResult } from "../../shared/bridge.ts";
import { recordOf } from "../../shared/loose_values.ts";
import type { RequestBridge } from "./bridge_requests.ts";

const LONGEST_MS = 20_000;
const READ_WAIT_MS = 8000;
const READ_PAUSE_MS = 250;

export interface Clock {
  now?: () => number;
  wait?: (milliseconds: number) => Promise<unknown>;
}

/** What has become of a command that the game has put off; nothing when it still has not run after some time. */
export async function resultOfPutOff(
  path: string,
  requestBridge: RequestBridge,
  { now = () => performance.now(), wait = sleep }: Clock = {},
): Promise<ActionReply | undefined> {
  const endsAt = now() + LONGEST_MS;
  while (now() < endsAt) {
    const read = await requestBridge({ method: "GET", path, timeoutMs: READ_WAIT_MS });
    const { state, result } = read.data as Partial<QueuedActionResult>;
    if (state === "completed") return recordOf(result);
    await wait(READ_PAUSE_MS);
  }
  return undefined;
}
