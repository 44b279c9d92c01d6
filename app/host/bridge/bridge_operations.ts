/** The game's bridge, as the page and the phone's tools reach it. */

import { type BridgeRequest, bridgeOperations } from "../../shared/bridge.ts";
import { recordOf } from "../../shared/loose_values.ts";
import { handlersOf } from "../operation_registry.ts";
import type { BridgeCallers } from "./bridge_callers.ts";
import { waitWithin } from "./bridge_client.ts";

/** The phone reads two routes and sends commands; all else is for the page alone. */
export function vetPhoneRequest(request: BridgeRequest | null | undefined): BridgeRequest {
  const { path, payload, timeoutMs } = request ?? {};
  const method = String(request?.method || "GET").toUpperCase();
  const allowed =
    method === "GET"
      ? path === "/status" || path === "/quick_menu"
      : method === "POST" && path === "/action" && typeof recordOf(payload).action === "string";
  if (!allowed) throw new Error("Unsupported game bridge route");
  return { ...request, method, timeoutMs: waitWithin(timeoutMs, 8000, 190_000) };
}

export const bridgeHandlers = ({ requestFromPage, requestFromPhone }: BridgeCallers) =>
  handlersOf(bridgeOperations, {
    bridgeRequest: {
      // An absent record arrives as null: the way from the page knows no other word for it.
      page: (_context, request) => requestFromPage(request ?? {}),
      phone: async ({ sender }, request) => requestFromPhone(vetPhoneRequest(request), String(sender.id)),
    },
  });
