import type { ActionReply, ActionRequest, BridgeResult } from "../shared/bridge.ts";

export type Payload = Record<string, unknown>;

/** Sends one command to the game, once. Showing and logging the reply are the caller's. */
export const bridgeAction = (
  action: string,
  payload: Payload = {},
  timeoutMs = 15_000,
): Promise<BridgeResult<ActionReply>> =>
  zorv.bridgeRequest({
    method: "POST",
    path: "/action",
    payload: { action, payload, timeout: Math.max(1, Math.ceil(timeoutMs / 1000)) } satisfies ActionRequest,
    timeoutMs,
  });
