import type { BridgeRequest, BridgeResult } from "../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import type { BridgeClient } from "./bridge_client.ts";

export interface CommandFailure {
  action: string;
  status: number;
  message: string;
}

/** Who hears of what passes between the page, the phone and the game. */
export interface BridgeListener {
  players(names: string[]): void;
  commandFailure(failure: CommandFailure): unknown;
}

/** The second argument is asked right before the request goes out, and can keep it back. */
export type RequestBridge = (request?: BridgeRequest, lastLook?: () => boolean) => Promise<BridgeResult>;

const textOr = (value: unknown, otherwise: string): string =>
  typeof value === "string" && value ? value : otherwise;

const actionOf = (payload: unknown): unknown => (payload as { action?: unknown } | null | undefined)?.action;

/** A command that the game refused. One that never reached it says nothing about the game. */
export function commandFailure(
  { method, path, payload }: BridgeRequest,
  { ok, status, data }: BridgeResult,
): CommandFailure | undefined {
  const answered = status !== 0 && path === "/action" && method?.toUpperCase() === "POST";
  if (!answered || (ok && data.ok !== false)) return undefined;
  return {
    action: textOr(actionOf(payload), ""),
    status,
    message: textOr(data.message, textOr(data.error, "Game command failed")),
  };
}

/** The players whom an exchange names: the party, and whom a command is for, who may have left it. */
export function playersNamed({ payload }: BridgeRequest, { data }: BridgeResult): string[] {
  const { target_player } = recordOf(recordOf(payload).payload);
  const target = textOf(target_player).replace(/^\d*(\||$)/, "");
  return [target, ...recordsOf(data.players).map(({ name }) => textOf(name))].filter(Boolean);
}

/** The one road of the host's callers to the game. Commands for one player come by way of `named_player.ts`. */
export function createRequestBridge(
  client: Pick<BridgeClient, "request">,
  listener?: BridgeListener,
): RequestBridge {
  return async (request = {}, lastLook) => {
    const result = await client.request(request, lastLook);
    listener?.players(playersNamed(request, result));
    const failure = commandFailure(request, result);
    // The player waits for the game's answer, not for the report, and must get it even if reporting fails.
    if (failure) (async () => listener?.commandFailure(failure))().catch(() => {});
    return result;
  };
}
