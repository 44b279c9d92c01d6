import type { BridgeResult } from "../../../../shared/bridge.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { PhoneServices } from "../phone_services.ts";
import { phoneStatus, UNSUPPORTED, vetAction } from "./remote_commands.ts";

/** How far the phone's clock may be from ours. */
const CLOCK_MS = 45_000;
/** By then, a request that is sent again is too old. */
const REMEMBERED_MS = 2 * CLOCK_MS;
const MAX_ID_LENGTH = 64;

const GAME_MS = 25_000;
/** How long the game itself may take for a command. */
const COMMAND_SECONDS = 8;

type Route = (payload: unknown) => Promise<unknown>;

/** Answers what the paired phone asks through the relay. Whatever has been answered once is never done again. */
export function createRemoteRequests(services: PhoneServices, now: () => number = Date.now) {
  const seen = new Map<string, number>();

  const askGame = (path: string, payload?: object): Promise<BridgeResult> =>
    services.requestBridge(
      { method: payload ? "POST" : "GET", path, payload, timeoutMs: GAME_MS },
      "away from home",
    );

  const routes = new Map<unknown, Route>([
    ["/quick_menu", () => askGame("/quick_menu")],
    ["/desktop", services.desktopRequest],
    ["/action", async (sent) => askGame("/action", { ...vetAction(sent), timeout: COMMAND_SECONDS })],
    [
      "/status",
      async () => {
        const { ok, status, data } = await askGame("/status");
        return { ok, status, data: { ...phoneStatus(data), desktop_tools_supported: true } };
      },
    ],
    [
      "/mobile/bookmarks",
      async () => {
        const bookmarks = await services.getSerialBookmarks();
        return { ok: true, status: 200, data: { ok: true, bookmarks, count: bookmarks.length } };
      },
    ],
  ]);

  /** A relay could keep a request, and send it once more. */
  function takeOnce(id: unknown, time: unknown): void {
    const present = now();
    const isCurrent = typeof time === "number" && Math.abs(time - present) <= CLOCK_MS;
    if (typeof id !== "string" || id.length > MAX_ID_LENGTH || !isCurrent) throw new Error("Expired request");
    for (const [known, since] of seen) if (present - since > REMEMBERED_MS) seen.delete(known);
    if (seen.has(id)) throw new Error("Request already processed; refresh status");
    seen.set(id, present);
  }

  return {
    async answer(request: unknown): Promise<unknown> {
      const { id, time, route, payload } = recordOf(request);
      takeOnce(id, time);
      const run = routes.get(route);
      if (!run) throw new Error(UNSUPPORTED);
      return run(payload);
    },
    forget: () => seen.clear(),
  };
}
