/**
 * The practice game: it answers on the loopback address as the game's bridge does, and tests tell it what to
 * answer. What it knows and can do stands in `state.ts`.
 */

import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { appendFileSync, readFileSync, rmSync } from "node:fs";
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { dirname, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { parseRecord } from "../app/host/bridge/json_exchange.ts";
import { writeFileWhole } from "../app/host/files/write_whole.ts";
import {
  type ActionReply,
  BRIDGE_HOST,
  BRIDGE_PROTOCOL,
  BRIDGE_SERVICE,
  type BridgeEndpointFile,
  type BridgeInfo,
  bridgePorts,
  INSTANCE_HEADER,
  type QueuedActionResult,
} from "../app/shared/bridge.ts";
import { messageOf } from "../app/shared/errors.ts";
import type { Payload, SaveFolder } from "./feature.ts";
import { perform, startGameState, statusOf } from "./state.ts";

export interface PracticeGameOptions {
  /** The first free one is taken; 0 is any. */
  ports?: readonly number[];
  /** The players' names, the host first. */
  party?: readonly string[];
  /** Where to write down how the game is reached; nowhere when left out. The log of its mods lies beside it. */
  endpointFile?: string;
  /** The characters that the host can play; without them, no mission can be replayed by way of its save. */
  saves?: SaveFolder;
  /** Milliseconds. Who holds the clock need not wait for anything. */
  now?: () => number;
}

export type PracticeGame = Awaited<ReturnType<typeof startPracticeGame>>;

interface LoggedRequest {
  method: string;
  /** With its query. */
  path: string;
  headers: IncomingHttpHeaders;
  /** Empty when none came that could be read. */
  body: Payload;
  time: number;
}

/**
 * - `usual`: run and answered; for the exception to what is said of every command
 * - `queued`: accepted, and run by the first request that comes 300 ms later, or before the next command that is run
 * - `refused`: not run
 * - `unknown`: not run, as by a mod that is older than the command
 * - `password`: not run until the command comes with a password
 * - `silence`: not run, and no answer until the caller gives up
 * - `broken`: not run, and answered with what is no JSON
 * - `garbled`: run, and answered with what is no JSON
 * - `late`: run and answered as soon as the caller has given up
 * - `lost`: run at once, and no answer until the caller gives up
 */
type Answer =
  | "usual"
  | "queued"
  | "refused"
  | "unknown"
  | "password"
  | "silence"
  | "broken"
  | "garbled"
  | "late"
  | "lost";

export const sdkLogBeside = (endpointFile: string): string => join(dirname(endpointFile), "unrealsdk.log");

/** In all practice games, what every request for this gets until that is taken back. */
export const standingAnswers = new Set<{ to: string; answer: Answer }>();

interface Reply {
  status: number;
  text: string;
}

type Route = (request: LoggedRequest) => Reply;

const NO_JSON: Reply = { status: 200, text: "<h1>This is no JSON" };
const LONGEST_BODY = 8 * 1024 * 1024;
const QUEUE_MS = 300;

/** All that practice games have said in words, and their players' names: what the page shows of it isn't its own. */
export const gameWords = new Set<string>();

function json(body: object, status = 200): Reply {
  const text = JSON.stringify(body, (key, value) => {
    if (typeof value === "string" && (key === "message" || key === "name")) gameWords.add(value);
    return value;
  });
  return { status, text };
}

const refusal = (status: number, message: string): Reply => json({ ok: false, message }, status);

async function readBody(request: IncomingMessage): Promise<Payload> {
  let text = "";
  request.setEncoding("utf8");
  // What is too long is heard out, or its sender would miss the refusal, but not kept. Cut off, it is no record.
  for await (const part of request) if (text.length < LONGEST_BODY) text += part;
  return text ? parseRecord(text) : {};
}

async function listenOnFirstFree(server: Server, ports: readonly number[]): Promise<number> {
  for (const port of ports) {
    try {
      await once(server.listen(port, BRIDGE_HOST), "listening");
      return (server.address() as AddressInfo).port;
    } catch {
      // Another program has it; the next one may be free.
    }
  }
  throw new Error(`The practice game found no free port among ${ports.join(", ")}.`);
}

export async function startPracticeGame({
  ports = bridgePorts(process.env),
  party = ["Alice", "Bob", "Cara", "Dan"],
  endpointFile,
  saves,
  now = Date.now,
}: PracticeGameOptions = {}) {
  const server = createServer();
  const port = await listenOnFirstFree(server, ports);
  const instance = randomBytes(16).toString("hex");
  const identity = { service: BRIDGE_SERVICE, protocol: BRIDGE_PROTOCOL, port, instance };

  const state = startGameState(party, saves);
  const requests: LoggedRequest[] = [];
  const script: { to: string; answer?: Answer; held?: (goOn: () => void) => void }[] = [];
  const queue = new Map<string, { command: Payload; dueAt: number; result?: ActionReply }>();
  let statusWasRead = () => {};
  const firstStatusRead = new Promise<void>((resolve) => {
    statusWasRead = resolve;
  });

  let commandMs = 0;
  let held = Promise.resolve();
  let silence = Promise.resolve();
  let lastTurn = Promise.resolve();
  /** Commands run one after the other, as on the game's own thread. */
  function takeTurn(): Promise<void> {
    lastTurn = lastTurn.then(async () => {
      await held;
      if (commandMs) await sleep(commandMs, undefined, { ref: false });
    });
    return lastTurn;
  }

  const payloadOf = (command: Payload) => (command.payload ?? {}) as Payload;
  function run(command: Payload): ActionReply {
    const reply = perform(state, String(command.action), payloadOf(command), now());
    // Before the reply goes out: whoever gets it looks there at once.
    writeLog();
    return reply;
  }
  /** However long a command takes, it is for whoever was named when the game began with it. */
  function runBegun(player: string, route: () => Reply | null): Reply | null {
    const named = state.selected_player;
    if (named === player) return route();
    state.selected_player = player;
    const reply = route();
    state.selected_player = named;
    return reply;
  }
  function writeLog(): void {
    const lines = state.sdk_log.splice(0).map((line) => `${line}\n`);
    if (endpointFile && lines.length) appendFileSync(sdkLogBeside(endpointFile), lines.join(""));
  }

  const routes: Record<string, Route> = {
    "GET /bridge-info": () => json({ ...identity, started: true } satisfies BridgeInfo),
    "GET /status"() {
      statusWasRead();
      const waiting = [...queue.values()].filter(({ result }) => !result);
      return json({ port, queue: waiting.length, ...statusOf(state, now()) });
    },
    "GET /quick_menu": () => json(state.quick_menu),
    "POST /action": ({ body }) => json(run(body)),
    "GET /action_result"({ path }) {
      const command = queue.get(path.replace("/action_result?id=", ""));
      if (!command) return refusal(404, "No such command was queued.");
      const { result } = command;
      const reply: QueuedActionResult = result ? { state: "completed", result } : { state: "queued" };
      return json(reply);
    },
    "POST /desktop-session"({ body }) {
      state.desktop_sessions.set(String(body.client_id), body.active === true);
      return json({ ok: true, message: "", desktop_session: { guard: "ready", error: "" } });
    },
  };

  const answers: Record<Answer, (request: LoggedRequest, route: Route) => Reply | null> = {
    usual: (request, route) => route(request),
    queued({ body }) {
      const id = randomBytes(16).toString("hex");
      queue.set(id, { command: body, dueAt: now() + QUEUE_MS });
      return json({ queued: true, message: "Queued.", result_url: `/action_result?id=${id}` }, 202);
    },
    refused: () => refusal(200, "The practice game was told to refuse this."),
    unknown: ({ body }) => refusal(200, `Unknown action: ${body.action}`),
    password({ body }) {
      const action = String(body.action);
      const kind = action.startsWith("chaos_") ? "backpack" : "bulk_loot";
      if (payloadOf(body)[`${kind}_password`]) return json(run(body));
      // This command stays locked until then, and no other.
      script.unshift({ answer: "password", to: action });
      const asked = { password_required: true, password_kind: kind, backpack_target: state.selected_player };
      return json({ ok: false, message: "This needs the action password.", ...asked });
    },
    silence: () => null,
    broken: () => NO_JSON,
    garbled(request, route) {
      route(request);
      return NO_JSON;
    },
    late: (request, route) => route(request),
    lost(request, route) {
      route(request);
      return null;
    },
  };

  async function replyTo(incoming: IncomingMessage, callerLeft: Promise<void>): Promise<Reply | null> {
    const { method = "", url: path = "", headers } = incoming;
    const request: LoggedRequest = { method, path, headers, body: {}, time: now() };
    try {
      request.body = await readBody(incoming);
    } catch {
      return refusal(400, "The body is no JSON record, or too long.");
    } finally {
      requests.push(request);
    }
    await silence;
    // Nobody is there any more who would hear of it.
    if (incoming.socket.destroyed) return null;

    const meant = headers[INSTANCE_HEADER.toLowerCase()];
    if (meant !== undefined && meant !== instance) return refusal(409, "This is another game.");
    const [pathname = ""] = path.split("?");
    const route = routes[`${method} ${pathname}`];
    if (!route) return refusal(404, `The practice game has no ${method} ${pathname}.`);

    const isMeant = ({ to }: { to: string }) => to === pathname || to === request.body.action;
    const at = script.findIndex(isMeant);
    const [next] = at < 0 ? [] : script.splice(at, 1);
    const answer = next?.answer ?? [...standingAnswers].findLast(isMeant)?.answer;
    const namedBefore = state.selected_player;
    if (next?.held) await new Promise<void>(next.held);
    if (answer === "late") await callerLeft;
    if (pathname === "/action") await takeTurn();
    // Nothing runs in a game that has ended meanwhile.
    if (!server.listening) return null;

    const goesOn = pathname === "/action" && answer !== "queued";
    for (const command of queue.values()) {
      if (!command.result && (goesOn || command.dueAt <= now())) command.result = run(command.command);
    }
    const reply = () => (answer ? answers[answer](request, route) : route(request));
    const isSlow = next?.held && request.body.action !== "set_target_player";
    return isSlow ? runBegun(namedBefore, reply) : reply();
  }

  server.on("request", async (request, response) => {
    const callerLeft = new Promise<void>((resolve) => response.once("close", resolve));
    const reply = await replyTo(request, callerLeft).catch((error) => refusal(500, messageOf(error)));
    if (reply) response.writeHead(reply.status, { "Content-Type": "application/json" }).end(reply.text);
  });

  async function stop(): Promise<void> {
    try {
      // A game started later may have written down itself.
      if (endpointFile && readFileSync(endpointFile, "utf8").includes(instance)) rmSync(endpointFile);
    } catch {
      // It is gone already.
    }
    const closed = new Promise((resolve) => server.close(resolve));
    server.closeAllConnections();
    await closed;
  }

  try {
    const endpoint: BridgeEndpointFile = { ...identity, host: BRIDGE_HOST };
    if (endpointFile) await writeFileWhole(endpointFile, JSON.stringify(endpoint));
  } catch (error) {
    await stop();
    throw error;
  }

  return {
    port,
    instance,
    /** Free to change at any time. */
    state,
    /** All requests, the oldest first. */
    requests: requests as readonly LoggedRequest[],
    /** Settles when a client first asks for the status. */
    firstStatusRead,
    /** Chooses the answer to the next request for `to`: a route, or a command by its name. */
    answerNext(answer: Answer, to = "/action"): void {
      script.push({ answer, to });
    },
    /** Chooses the answer to every request for `to`, until the function that it gives is called. */
    answerEvery(answer: Answer, to = "/action"): () => void {
      const standing = { answer, to };
      standingAnswers.add(standing);
      return () => {
        standingAnswers.delete(standing);
      };
    },
    /** From now on every command takes this long, and first waits for those that came before it. */
    answerAfter(milliseconds: number): void {
      commandMs = milliseconds;
    },
    /** From now on every command waits until the function that it gives is called. */
    holdCommands(): () => void {
      let goOn = () => {};
      held = new Promise((resolve) => {
        goOn = resolve;
      });
      return goOn;
    },
    /** From now on it answers nobody, as while it loads a map, until the function that it gives is called. */
    fallSilent(): () => void {
      let goOn = () => {};
      silence = new Promise((resolve) => {
        goOn = resolve;
      });
      return goOn;
    },
    /** Settles when the next request for `to` has come. That one waits until the function given is called. */
    holdNext: (to: string) => new Promise<() => void>((held) => script.push({ to, held })),
    stop,
  };
}
