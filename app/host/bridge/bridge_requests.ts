import { type BridgeRequest, type BridgeResult, bridgeOperations } from "../../shared/bridge.ts";
import { recordOf, recordsOf, textOf } from "../../shared/loose_values.ts";
import { handlersOf } from "../operation_registry.ts";
import { type BridgeClient, waitWithin } from "./bridge_client.ts";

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

export type RequestBridge = (request?: BridgeRequest) => Promise<BridgeResult>;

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

/** The one road of the host's callers to the game. The page and the phone share it: see `two_aims.ts`. */
export function createRequestBridge(
  client: Pick<BridgeClient, "request">,
  listener?: BridgeListener,
): RequestBridge {
  return async (request = {}) => {
    const result = await client.request(request);
    listener?.players(playersNamed(request, result));
    const failure = commandFailure(request, result);
    // The player waits for the game's answer, not for the report, and must get it even if reporting fails.
    if (failure) (async () => listener?.commandFailure(failure))().catch(() => {});
    return result;
  };
}

/** The phone reads two routes and sends commands; all else is for the page alone. */
export function vetPhoneRequest(request: BridgeRequest | null | undefined): BridgeRequest {
  const { path, payload, timeoutMs } = request ?? {};
  const method = String(request?.method || "GET").toUpperCase();
  const allowed =
    method === "GET"
      ? path === "/status" || path === "/quick_menu"
      : method === "POST" && path === "/action" && typeof actionOf(payload) === "string";
  if (!allowed) throw new Error("Unsupported game bridge route");
  return { ...request, method, timeoutMs: waitWithin(timeoutMs, 8000, 190_000) };
}

export const bridgeHandlers = (fromPage: RequestBridge, fromPhone: RequestBridge) =>
  handlersOf(bridgeOperations, {
    bridgeRequest: {
      // An absent record arrives as null: the way from the page knows no other word for it.
      page: (_context, request) => fromPage(request ?? {}),
      phone: async (_context, request) => fromPhone(vetPhoneRequest(request)),
    },
  });
