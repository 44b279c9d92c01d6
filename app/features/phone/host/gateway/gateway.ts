/** Lets paired phones of the same network in. The game's own bridge stays out of their reach. */

import { once } from "node:events";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { codeOf, messageOf } from "../../../../shared/errors.ts";
import { sharedRun } from "../../../../shared/shared_run.ts";
import type { MobileGatewayInfo } from "../../shared/mobile_gateway.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createGuesses } from "./guesses.ts";
import { computerName, listLanAddresses } from "./lan_addresses.ts";
import type { PairingCode } from "./pairing_code.ts";
import { hangUpSoon, readBody } from "./request_body.ts";
import { type CodeSubmission, createRoutes, type Reply, refused } from "./routes.ts";

const SERVICE = "zorv-mobile-gateway";
const EVERY_NETWORK = "0.0.0.0";
/** A request names its path alone, or an address by which it has found us. */
const ANY_HOST = "http://gateway";
const PAIRING_HEADER = "x-zorv-pairing-code";

/** Somebody who connects and says nothing, or says it very slowly, is left. */
const HEADERS_MS = 15_000;
const REQUEST_MS = 120_000;
const MOST_CONNECTIONS = 256;

const HEADERS = {
  "Content-Type": "application/json; charset=utf-8",
  "Access-Control-Allow-Origin": "*",
  "Access-Control-Allow-Headers": "Content-Type, X-ZORV-Pairing-Code, X-ZORV-Device",
  "Access-Control-Allow-Methods": "GET, POST, OPTIONS",
  "Cache-Control": "no-store",
};

const addressOf = ({ socket }: IncomingMessage): string => socket.remoteAddress ?? "";

interface GatewayOptions {
  /** The first free one is taken. */
  ports: readonly number[];
  code: PairingCode;
  /** Where the game is, in words. */
  bridgeInfo(): string;
  services: PhoneServices;
  submission: CodeSubmission;
  now?: () => number;
}

export function createMobileGateway({
  ports,
  code,
  bridgeInfo,
  services,
  submission,
  now = Date.now,
}: GatewayOptions) {
  const guesses = createGuesses(now, code.current);
  let server: Server | undefined;
  let [port = 0] = ports;
  let startedAt: string | null = null;
  let lastError = "";

  const info = (): MobileGatewayInfo => ({
    ok: true,
    service: SERVICE,
    enabled: server !== undefined,
    host: EVERY_NETWORK,
    port,
    pairingCode: code.current(),
    codeNotice: code.notice(),
    lanAddresses: listLanAddresses(),
    computerName: computerName(),
    bridgeBase: bridgeInfo(),
    startedAt,
    lastError,
  });
  const routes = createRoutes(info, services, submission);
  const presence = (): Reply => ({
    status: 200,
    body: { ok: true, service: SERVICE, port, lanAddresses: listLanAddresses() },
  });

  /** Why the phone is not let in. */
  function closedFor(request: IncomingMessage): Reply | undefined {
    const address = addressOf(request);
    const minutes = guesses.minutesLeft(address);
    if (minutes) return refused(429, `Too many wrong pairing codes. Try again in ${minutes} minute(s).`);
    const given = String(request.headers[PAIRING_HEADER] ?? "").trim();
    if (!code.matches(given)) {
      guesses.wrong(address, given);
      return refused(401, "Invalid or missing pairing code.");
    }
    guesses.right(address);
    return undefined;
  }

  async function replyTo(request: IncomingMessage): Promise<Reply> {
    const { method = "GET", url = "/" } = request;
    const { pathname, search } = new URL(URL.canParse(url, ANY_HOST) ? url : "/", ANY_HOST);
    const asked = `${method} ${pathname}`;
    if (method === "OPTIONS") return { status: 200, body: { ok: true } };
    if (asked === "GET /ping" || asked === "GET /mobile/ping") return presence();
    const closed = closedFor(request);
    if (closed) return closed;
    const route = Object.hasOwn(routes, asked) && routes[asked];
    if (!route) return refused(404, "Not found");
    const { reads } = route;
    let body = "";
    try {
      if (reads) body = await readBody(request, reads.largest);
    } catch (error) {
      return refused(reads?.tooLarge ?? 400, messageOf(error));
    }
    // The code may have changed while he spoke.
    return closedFor(request) ?? route.answer({ path: pathname + search, body, from: addressOf(request) });
  }

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const reply = await replyTo(request).catch((error): Reply => {
      lastError = messageOf(error);
      return refused(500, lastError);
    });
    const text = Buffer.from(JSON.stringify(reply.body));
    response.writeHead(reply.status, { ...HEADERS, "Content-Length": text.length }).end(text);
    hangUpSoon(request);
  }

  async function listen(at: number): Promise<Server> {
    const limits = { headersTimeout: HEADERS_MS, requestTimeout: REQUEST_MS };
    const made = createServer(limits, (request, response) => {
      // Whoever asks again and again would otherwise never notice that it is closed.
      response.shouldKeepAlive &&= made.listening;
      handle(request, response).catch(() => request.socket.destroy());
    });
    made.maxConnections = MOST_CONNECTIONS;
    await once(made.listen(at, EVERY_NETWORK), "listening");
    // A connection that could not be taken, say: the others go on.
    made.on("error", (error) => {
      lastError = messageOf(error);
    });
    return made;
  }

  async function open(): Promise<void> {
    const choices = [port, ...ports.slice(1)];
    for (const [at, choice] of choices.entries()) {
      try {
        server = await listen(choice);
        port = (server.address() as AddressInfo).port;
        startedAt = new Date(now()).toISOString();
        lastError = "";
        return;
      } catch (error) {
        const isTaken = ["EADDRINUSE", "EACCES"].includes(codeOf(error));
        if (!isTaken || at === choices.length - 1) throw error;
      }
    }
  }

  const start = sharedRun(async () => {
    try {
      await code.load();
      if (!server) await open();
      return info();
    } catch (error) {
      lastError = messageOf(error);
      throw error;
    }
  });

  return {
    info,
    start,
    /** Answers that are on their way are still given. */
    async stop() {
      await start.current()?.catch(() => {});
      const closing = server;
      server = undefined;
      if (closing) await new Promise((resolve) => closing.close(resolve));
      if (!server) startedAt = null;
      return info();
    },
    /** For good, and at once. */
    end(): void {
      server?.close();
      server?.closeAllConnections();
    },
  };
}
