/** What a paired phone in the same network reaches, by method and path. */

import { parseForeignJson } from "../../../../host/services/foreign_json.ts";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import type { codeSubmission } from "../../../code_submission/host/index.ts";
import type { MobileGatewayInfo } from "../../shared/mobile_gateway.ts";
import type { PhoneServices } from "../phone_services.ts";

const MIB = 1024 * 1024;

const READ_MS = 10_000;
const ACTION_MS = 45_000;
/** Everything to its highest, for a whole party. */
const MAX_ALL_MS = 185_000;

export interface Reply {
  status: number;
  body: unknown;
}

export const refused = (status: number, message: string): Reply => ({ status, body: { ok: false, message } });

interface Asked {
  /** With its query. */
  path: string;
  body: string;
  /** The phone's address. */
  from: string;
}

interface Route {
  /** The longest body that it reads, with the status that answers a longer one. */
  reads?: { largest: number; tooLarge: number };
  answer(asked: Asked): Promise<Reply> | Reply;
}

export type CodeSubmission = Pick<ReturnType<typeof codeSubmission>, "prepareQeb" | "submitQeb">;

export function createRoutes(
  info: () => MobileGatewayInfo,
  { desktopRequest, requestBridge, getSerialBookmarks }: PhoneServices,
  { prepareQeb, submitQeb }: CodeSubmission,
): Readonly<Record<string, Route>> {
  async function toGame(request: BridgeRequest, from: string): Promise<Reply> {
    const { status, data } = await requestBridge(request, from);
    return { status: status || 503, body: data };
  }

  const reading: Route = {
    answer: ({ path, from }) => toGame({ method: "GET", path, timeoutMs: READ_MS }, from),
  };

  /** Answers a JSON body. */
  const forBody = (largest: number, answer: (body: unknown, from: string) => Promise<Reply>): Route => ({
    reads: { largest, tooLarge: 400 },
    async answer({ body, from }) {
      try {
        return await answer(parseForeignJson(body), from);
      } catch (error) {
        return refused(400, messageOf(error));
      }
    },
  });
  const forCode = (run: (request: unknown) => Promise<{ ok: boolean }>): Route =>
    forBody(12 * MIB, async (request) => {
      const result = await run(request);
      return { status: result.ok ? 200 : 400, body: result };
    });

  return {
    "GET /mobile/info": { answer: () => ({ status: 200, body: info() }) },
    "GET /mobile/bookmarks": {
      async answer() {
        const bookmarks = await getSerialBookmarks();
        return { status: 200, body: { ok: true, bookmarks, count: bookmarks.length } };
      },
    },
    "POST /desktop": forBody(2 * MIB, async (request, from) => {
      const { status, data } = await desktopRequest(request, from);
      return { status, body: data };
    }),
    "POST /mobile/qeb/prepare": forCode(prepareQeb),
    "POST /mobile/qeb/submit": forCode(submitQeb),
    "GET /status": reading,
    "GET /quick_menu": reading,
    "POST /action": {
      reads: { largest: 2 * MIB, tooLarge: 413 },
      answer({ path, body, from }) {
        const payload = parseForeignJson(body);
        const timeoutMs = recordOf(payload).action === "max_all" ? MAX_ALL_MS : ACTION_MS;
        return toGame({ method: "POST", path, payload, timeoutMs }, from);
      },
    },
  };
}
