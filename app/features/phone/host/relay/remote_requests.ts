import type { BridgeResult } from "../../../../shared/bridge.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createAcceptedRequests } from "./accepted_requests.ts";
import { phoneStatus, UNSUPPORTED, vetAction } from "./remote_commands.ts";

const GAME_MS = 25_000;
/** How long the game itself may take for a command. */
const COMMAND_SECONDS = 8;

/** For all phones: their own pages say nothing of themselves. */
const AWAY = "away from home";

/** All others only read. */
const COMMANDS: readonly unknown[] = ["/action", "/desktop"];

type Route = (payload: unknown) => Promise<unknown>;

/** Answers what the paired phone asks through the relay. Whatever has been answered once is never done again. */
export function createRemoteRequests(services: PhoneServices, profile: string, now = Date.now) {
  const { takeOnce, forget } = createAcceptedRequests(profile, now);

  const askGame = (path: string, payload?: object): Promise<BridgeResult> =>
    services.requestBridge({ method: payload ? "POST" : "GET", path, payload, timeoutMs: GAME_MS }, AWAY);

  const routes = new Map<unknown, Route>([
    ["/quick_menu", () => askGame("/quick_menu")],
    ["/desktop", (request) => services.desktopRequest(request, AWAY)],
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

  return {
    async answer(request: unknown): Promise<unknown> {
      const { id, time, route, payload } = recordOf(request);
      takeOnce(id, time, COMMANDS.includes(route));
      const run = routes.get(route);
      if (!run) throw new Error(UNSUPPORTED);
      return run(payload);
    },
    forget,
  };
}
