import assert from "node:assert/strict";
import { once } from "node:events";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type TestContext, test } from "node:test";
import { type BridgeResult, replyWaitMs } from "../../shared/bridge.ts";
import { type BridgeClientOptions, type BridgeEndpoint, createBridgeClient } from "./bridge_client.ts";
import { endpointFilePath } from "./bridge_identity.ts";
import { exchangeJson, type JsonExchange } from "./json_exchange.ts";

const INSTANCE = "0123456789abcdef".repeat(2);
const OTHER_INSTANCE = "f".repeat(32);

/** A small game: tests change what it says and read what it was asked. */
async function startGame(t: TestContext) {
  const game = {
    port: 0,
    info: {} as Record<string, unknown>,
    reply: { status: 200, body: '{"ok":true}' },
    asked: [] as string[],
    last: { headers: {} as IncomingHttpHeaders, body: "" },
    /** Before it replies to anything but who it is. */
    work() {},
    stop: () => server.close(),
  };
  const server = createServer(async (request, response) => {
    let body = "";
    for await (const part of request) body += part;
    game.asked.push(`${request.method} ${request.url}`);
    if (request.url === "/bridge-info") return response.end(JSON.stringify(game.info));
    game.last = { headers: request.headers, body };
    game.work();
    return response.writeHead(game.reply.status).end(game.reply.body);
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  t.after(() => server.close());
  game.port = (server.address() as AddressInfo).port;
  game.info = { service: "zorv-sdk-bridge", protocol: 1, started: true, port: game.port, instance: INSTANCE };
  return game;
}

type Game = Awaited<ReturnType<typeof startGame>>;

function createClient(t: TestContext, games: Game[], options: BridgeClientOptions = {}) {
  const folder = mkdtempSync(join(tmpdir(), "bridge-"));
  t.after(() => rmSync(folder, { recursive: true }));
  const endpointFile = join(folder, "bridge-endpoint.json");
  const clock = { now: 0 };
  const ports = games.map(({ port }) => port);
  return {
    ...createBridgeClient({ endpointFile, ports, now: () => clock.now, ...options }),
    clock,
    writeDown: (file: unknown) =>
      writeFileSync(endpointFile, typeof file === "string" ? file : JSON.stringify(file)),
  };
}

const command = { method: "POST", path: "/action", payload: { action: "heal" } };

test("reads rest on a bridge verified within two seconds; a command verifies it first", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  assert.equal(client.info(), "Not connected (automatic discovery)");

  assert.deepEqual(await client.request(), { ok: true, status: 200, data: { ok: true } });
  client.clock.now = 1999;
  await client.request({ path: "/quick_menu" });
  await client.request(command);
  assert.equal(game.last.body, '{"action":"heal"}');
  assert.equal(game.last.headers["x-zorv-instance"], INSTANCE);
  client.clock.now = 3999;
  await client.request();

  assert.deepEqual(game.asked, [
    "GET /bridge-info",
    "GET /status",
    "GET /quick_menu",
    "GET /bridge-info",
    "POST /action",
    "GET /bridge-info",
    "GET /status",
  ]);
  assert.equal(client.info(), `http://127.0.0.1:${game.port}`);
});

test("a click reaches a game that stands still to load; one that nobody knows holds nothing up", async (t) => {
  const game = await startGame(t);
  let standsStillMs = 1500;
  const exchange = (asked: JsonExchange) =>
    asked.timeoutMs < standsStillMs ? Promise.reject(new Error("too late")) : exchangeJson(asked);
  const client = createClient(t, [game], { exchange });

  assert.equal((await client.request(command)).ok, false);
  standsStillMs = 0;
  assert.equal((await client.request(command)).ok, true);
  standsStillMs = 5000;
  assert.equal((await client.request(command)).ok, true);
  standsStillMs = 60_000;
  assert.equal((await client.request(command)).ok, false);
});

test("a command that takes the game half a minute is answered, and was sent once", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  t.mock.timers.enable({ apis: ["setTimeout"] });
  game.work = () => t.mock.timers.tick(30_000);
  assert.equal((await client.request({ ...command, timeoutMs: replyWaitMs(30) })).ok, true);
  assert.deepEqual(game.asked, ["GET /bridge-info", "POST /action"]);
});

test("callers share a search, but a command never rests on one that began before it", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  const probes = () => game.asked.filter((asked) => asked === "GET /bridge-info").length;

  await Promise.all([client.request(), client.request(), client.request()]);
  assert.equal(probes(), 1);
  client.clock.now = 5000;
  await Promise.all([client.request(), client.request(command), client.request(command)]);
  assert.equal(probes(), 3);
});

test("the game's file is asked first, and only believed when all of it is right", async (t) => {
  const games = [await startGame(t), await startGame(t)] as const;
  const [listedFirst, writtenDown] = games;
  const file = {
    service: "zorv-sdk-bridge",
    protocol: 1,
    host: "127.0.0.1",
    port: writtenDown.port,
    instance: INSTANCE,
  };
  const chosen = async (content: unknown) => {
    const client = createClient(t, [...games]);
    client.writeDown(content);
    return (await client.discover())?.port;
  };

  assert.equal(await chosen(file), writtenDown.port);
  const refused = [
    { ...file, service: "other" },
    { ...file, protocol: "1" },
    { ...file, host: "localhost" },
    { ...file, port: String(file.port) },
    { ...file, port: 80 },
    { ...file, instance: INSTANCE.toUpperCase() },
    { ...file, instance: OTHER_INSTANCE },
    "{",
    "null",
  ];
  for (const content of refused) assert.equal(await chosen(content), listedFirst.port);

  // An old file must not hide the bridge that now answers on its port.
  listedFirst.info = {};
  assert.equal(await chosen({ ...file, instance: OTHER_INSTANCE }), writtenDown.port);
});

test("once the bridge is known, a command waits for no program on another port", async (t) => {
  const games = [await startGame(t), await startGame(t)] as const;
  const [other, bridge] = games;
  const client = createClient(t, [...games]);
  other.info = {};
  await client.request(command);
  other.asked = [];
  await client.request(command);
  assert.deepEqual(other.asked, []);
  assert.equal(bridge.asked.filter((asked) => asked === "POST /action").length, 2);
});

test("a port that does not prove itself is not spoken to", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  const claims = [
    { service: "other" },
    { protocol: 2 },
    { started: "true" },
    { port: game.port + 1 },
    { instance: `${INSTANCE}0` },
  ];
  const { info } = game;
  for (const claim of claims) {
    game.info = { ...info, ...claim };
    assert.deepEqual(await client.request(command), {
      ok: false,
      status: 0,
      data: {
        ok: false,
        message:
          `Game bridge unavailable: No verified game bridge found on localhost ports ${game.port}. ` +
          "Load Borderlands 4 with the SDK mod; see the SDK log for port reservation/bind failures. " +
          "Actions are not automatically retried; check status before retrying.",
      },
    });
  }
  assert.ok(game.asked.every((asked) => asked === "GET /bridge-info"));
});

test("an older bridge is accepted on the first default port alone, and gets no instance", async (t) => {
  for (const [port, status] of [
    [49774, 200],
    [27874, 0],
  ]) {
    const sent: JsonExchange[] = [];
    const client = createClient(t, [], {
      ports: [49774, 27874, 27875, 27876],
      exchange: async (exchange) => {
        sent.push(exchange);
        if (exchange.url !== `http://127.0.0.1:${port}/status`) return { status: 404, text: "{}" };
        const text = JSON.stringify({ name: "Plovrin external bridge", ok: true, started: true, port });
        return { status: 200, text };
      },
    });
    assert.equal((await client.request()).status, status);
    if (status) assert.deepEqual(sent.at(-1)?.headers, {});
  }
});

test("a reply is passed on with its status; a doubtful one makes the next read verify again", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  const cases: [status: number, body: string, reply: Omit<BridgeResult, "data">, verifies: boolean][] = [
    [202, '{"queued":true}', { ok: true, status: 202 }, false],
    [500, '{"error":"x"}', { ok: false, status: 500 }, false],
    [401, '{"error":"x"}', { ok: false, status: 401 }, true],
    [409, '{"error":"x"}', { ok: false, status: 409 }, true],
    [200, "<p>", { ok: false, status: 0, unanswered: true }, true],
    [200, "null", { ok: false, status: 0, unanswered: true }, true],
  ];
  for (const [status, body, expected, verifies] of cases) {
    game.reply = { status, body };
    const { data, ...reply } = await client.request();
    assert.deepEqual(reply, expected);
    if (reply.status) assert.deepEqual(data, JSON.parse(body));
    else
      assert.match(
        String(data.message),
        /^Game bridge unavailable: the reply is not a JSON record\. Actions/,
      );

    game.asked = [];
    await client.discover();
    assert.equal(game.asked.length, verifies ? 1 : 0, `${status} ${body}`);
  }
});

test("a malformed route is refused before anything is sent", async (t) => {
  const game = await startGame(t);
  const client = createClient(t, [game]);
  for (const path of ["", "status", "//status", "http://127.0.0.1/", ["/status"], null]) {
    assert.deepEqual(await client.request({ path: path as string }), {
      ok: false,
      status: 400,
      data: { ok: false, message: "Invalid bridge route" },
    });
  }
  assert.deepEqual(game.asked, []);
});

test("the host hears when the game comes, changes or goes, and not of a lost request", async (t) => {
  const game = await startGame(t);
  const heard: (string | undefined)[] = [];
  const onEndpointChange = (endpoint: BridgeEndpoint | null) => heard.push(endpoint?.instance);
  const client = createClient(t, [game], { onEndpointChange });

  await client.request();
  game.reply = { status: 409, body: "{}" };
  await client.request();
  await client.request(command);
  assert.deepEqual(heard, [INSTANCE]);
  game.info.instance = OTHER_INSTANCE;
  await client.request(command);
  await client.discover();
  game.stop();
  const { unanswered, silent } = await client.request();
  assert.deepEqual([unanswered, silent], [undefined, undefined], "it is closed, and does not load a map");
  await client.request(command);
  await client.request(command);
  assert.deepEqual(heard, [INSTANCE, OTHER_INSTANCE, undefined]);
});

test("the game's file lies in the local application data", () => {
  const rest = ["ZORV", "bridge-endpoint.json"];
  assert.equal(endpointFilePath({ LOCALAPPDATA: "local" }, "home"), join("local", ...rest));
  for (const env of [{}, { LOCALAPPDATA: "" }]) {
    assert.equal(endpointFilePath(env, "home"), join("home", "AppData", "Local", ...rest));
  }
});
