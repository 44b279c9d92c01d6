import assert from "node:assert/strict";
import { once } from "node:events";
import { connect, createServer, Server } from "node:net";
import { after, test } from "node:test";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import type { SerialBookmark } from "../../../saved_items/shared/index.ts";
import type { PhoneDesktopReply } from "../../shared/desktop_api.ts";
import { createMobileGateway } from "./gateway.ts";
import { createGuesses } from "./guesses.ts";

const MINUTE = 60_000;
const ends: (() => void)[] = [];
after(() => {
  for (const end of ends) end();
});

/** A gateway with the code 123456, on any port. */
async function openGateway(ports: readonly number[] = [0]) {
  const clock = { time: 0 };
  const code = { now: "123456" };
  const asked: BridgeRequest[] = [];
  const game = { status: 200, data: { ok: true, name: "Zoë" } as Record<string, unknown> };
  const gateway = createMobileGateway({
    ports,
    code: {
      current: () => code.now,
      notice: () => "",
      matches: (given) => given === code.now,
      load: async () => {},
      replace: async () => {},
    },
    bridgeInfo: () => "Not connected (automatic discovery)",
    services: {
      desktopRequest: async (request) =>
        ({ ok: true, status: 200, data: { ok: true, reply: request } }) as unknown as PhoneDesktopReply,
      async requestBridge(request = {}) {
        asked.push(request);
        return { ok: game.status === 200, ...game };
      },
      getSerialBookmarks: async () => [{ id: "a" } as SerialBookmark],
    },
    submission: {
      prepareQeb: async () => ({ ok: false, message: "Enter one item code." }),
      submitQeb: async () => ({ ok: true, message: "Thanks!" }),
    },
    now: () => clock.time,
  });
  ends.push(gateway.end);
  const { port } = await gateway.start();
  const address = `http://127.0.0.1:${port}`;
  async function ask(method: string, path: string, body?: string | Buffer, pairing = code.now) {
    const reply = await fetch(address + path, {
      method,
      headers: pairing ? { "X-ZORV-Pairing-Code": pairing } : {},
      ...(body !== undefined && { body }),
    });
    return {
      status: reply.status,
      headers: reply.headers,
      body: (await reply.json()) as Record<string, unknown>,
    };
  }
  return { gateway, port, clock, code, game, asked, ask };
}

test("each route answers who has the code, and hardly any who has not", async () => {
  const { ask, asked, game, port } = await openGateway();
  const cases: [method: string, path: string, paired: number, stranger: number, body?: string][] = [
    ["OPTIONS", "/anything", 200, 200],
    ["GET", "/ping", 200, 200],
    ["GET", "/mobile/ping", 200, 200],
    ["GET", "/mobile/info", 200, 401],
    ["POST", "/mobile/info", 404, 401],
    ["GET", "/", 404, 401],
    ["GET", "/mobile/bookmarks", 200, 401],
    ["GET", "/status?full=1", 200, 401],
    ["GET", "/quick_menu", 200, 401],
    ["GET", "/bridge-info", 404, 401],
    ["POST", "/desktop", 200, 401, "{}"],
    ["POST", "/desktop", 400, 401, "{"],
    ["POST", "/mobile/qeb/prepare", 400, 401, "{}"],
    ["POST", "/mobile/qeb/submit", 200, 401, "{}"],
    ["POST", "/mobile/qeb/submit", 400, 401, "["],
    ["POST", "/action", 200, 401, '{"action":"max_all"}'],
    ["POST", "/action", 500, 401, "no JSON"],
  ];
  for (const [method, path, paired, stranger, body] of cases) {
    const said = `${method} ${path} ${body}`;
    assert.equal((await ask(method, path, body)).status, paired, said);
    const refusal = await ask(method, path, body, "");
    assert.equal(refusal.status, stranger, `${said} from a stranger`);
    if (stranger === 401) assert.equal(refusal.body.message, "Invalid or missing pairing code.");
  }
  assert.deepEqual(asked, [
    { method: "GET", path: "/status?full=1", timeoutMs: 10_000 },
    { method: "GET", path: "/quick_menu", timeoutMs: 10_000 },
    { method: "POST", path: "/action", payload: { action: "max_all" }, timeoutMs: 185_000 },
  ]);
  await ask("POST", "/action", '{"action":"heal"}');
  assert.equal(asked.at(-1)?.timeoutMs, 45_000);

  game.status = 0;
  const unreachable = await ask("GET", "/status", undefined, " 123456 ");
  assert.deepEqual([unreachable.status, unreachable.body], [503, game.data]);
  const { headers, body } = await ask("GET", "/mobile/info");
  assert.deepEqual(
    [headers.get("access-control-allow-origin"), headers.get("cache-control")],
    ["*", "no-store"],
  );
  assert.deepEqual([body.enabled, body.port, body.pairingCode, body.host], [true, port, "123456", "0.0.0.0"]);
  assert.match(String(body.lastError), /JSON/);
});

test("a new code puts the phones with the old one out at once", async () => {
  const { ask, code, asked, port } = await openGateway();
  code.now = "654321";
  assert.equal((await ask("GET", "/mobile/info", undefined, "123456")).status, 401);
  assert.equal((await ask("GET", "/mobile/info")).status, 200);

  // He has begun before, and goes on now.
  const socket = connect(port, "127.0.0.1");
  const head = "POST /action HTTP/1.1\r\nHost: x\r\nX-ZORV-Pairing-Code: 654321\r\nExpect: 100-continue\r\n";
  socket.write(`${head}Content-Length: 2\r\n\r\n`);
  await once(socket, "data");
  code.now = "111111";
  socket.write("{}");
  assert.match(String(await once(socket, "data")), /^HTTP\/1\.1 401 /);
  assert.deepEqual(asked, []);
  socket.destroy();
});

test("whoever tries codes is kept out for ten minutes, also with the right one", async () => {
  const { ask, clock, code } = await openGateway();
  const tryCode = async (pairing: string) => (await ask("GET", "/mobile/info", undefined, pairing)).status;
  // A phone whose code was replaced does not guess.
  for (let at = 0; at < 150; at++) assert.equal(await tryCode("111111"), 401);
  for (let at = 1; at < 100; at++) assert.equal(await tryCode(String(200_000 + at)), 401);
  assert.deepEqual([await tryCode(code.now), await tryCode("300000")], [429, 429]);
  clock.time = 10 * MINUTE - 1;
  assert.equal(await tryCode(code.now), 429);
  clock.time = 10 * MINUTE;
  assert.equal(await tryCode(code.now), 200);

  const guesses = createGuesses(
    () => clock.time,
    () => code.now,
  );
  const minutesLeft = () => ["10.0.0.7", "10.0.0.9", "phone"].map(guesses.minutesLeft);
  guesses.right("phone");
  const tryFrom = (address: string, first: number) => {
    for (let at = 0; at < 100; at++) guesses.wrong(address, String(first + at));
  };
  tryFrom("10.0.0.7", 100_000);
  assert.deepEqual(minutesLeft(), [10, 0, 0]);
  // One computer, under one address after the other.
  for (const other of [2, 3]) tryFrom(`10.0.0.${other}`, other * 100_000);
  assert.deepEqual(minutesLeft(), [10, 10, 0]);

  // Nobody knows the new code yet, whoever had the old one.
  code.now = "654321";
  assert.deepEqual(minutesLeft(), [10, 10, 10]);
  clock.time += 10 * MINUTE;
  for (const [at, who] of ["phone", "10.0.0.2", "10.0.0.3"].entries()) tryFrom(who, (at + 1) * 100_000);
  guesses.right("10.0.0.9");
  assert.deepEqual(minutesLeft(), [10, 0, 10]);
});

test("what is too large, broken or never said ends in an answer or in nothing, and the gateway goes on", async () => {
  const { ask, port } = await openGateway();
  const large = Buffer.alloc(3 * 1024 * 1024, "a");
  for (const [path, status] of [
    ["/desktop", 400],
    ["/action", 413],
  ] as const) {
    const reply = await ask("POST", path, large);
    assert.deepEqual([reply.status, reply.body.message], [status, "Request body too large"]);
  }
  assert.equal((await ask("POST", "/mobile/qeb/submit", large)).status, 400, "that is no JSON");
  assert.equal((await ask("POST", "/desktop", "[".repeat(100_000))).status, 400);

  const head = "POST /desktop HTTP/1.1\r\nHost: x\r\nX-ZORV-Pairing-Code: 123456\r\n";
  const endless = `${head}Transfer-Encoding: chunked\r\n\r\n200001\r\n${"a".repeat(0x200001)}\r\n`;
  const said = async (text: string, answer: RegExp) => {
    const socket = connect(port, "127.0.0.1");
    socket.on("error", () => {});
    socket.write(text);
    const [reply] = await once(socket, "data");
    assert.match(String(reply), answer);
    socket.destroy();
  };
  await said(endless, /^HTTP\/1\.1 400 .*too large/s);
  await said("GET // HTTP/1.1\r\nHost: [\r\n\r\n", /^HTTP\/1\.1 401 /);
  await said("\0\r\n\r\n", /^HTTP\/1\.1 400 /);
  for (let at = 0; at < 50; at++) {
    const socket = connect(port, "127.0.0.1", () => socket.end(`${head}Content-Length: 9\r\n\r\n{`));
    socket.on("error", () => {});
  }
  assert.equal((await ask("GET", "/mobile/info")).status, 200);
});

test("once it is closed, it is so as well for who goes on asking over the same connection", async () => {
  const { gateway, port } = await openGateway();
  const socket = connect(port, "127.0.0.1");
  const say = async (text: string) => {
    socket.write(text);
    return String((await once(socket, "data"))[0]);
  };
  const head = "Host: x\r\nX-ZORV-Pairing-Code: 123456\r\n";
  await say(`POST /action HTTP/1.1\r\n${head}Expect: 100-continue\r\nContent-Length: 2\r\n\r\n`);
  const stopped = gateway.stop();
  assert.match(await say("{}"), /^HTTP\/1\.1 200 /);
  assert.match(await say(`GET /status HTTP/1.1\r\n${head}\r\n`), /^Connection: close/m);
  assert.equal((await stopped).startedAt, null);
});

test("it listens on the first free port, once, and says so when there is none", async (context) => {
  const taken = createServer().listen(0, "0.0.0.0");
  ends.push(() => taken.close());
  await once(taken, "listening");
  const { port: busy } = taken.address() as { port: number };

  const { gateway, port } = await openGateway([busy, 0]);
  assert.notEqual(port, busy);
  const [one, other] = await Promise.all([gateway.start(), gateway.start()]);
  assert.deepEqual([one?.port, other?.port, one?.startedAt], [port, port, new Date(0).toISOString()]);
  const stopped = await gateway.stop();
  assert.deepEqual([stopped.enabled, stopped.startedAt, stopped.port], [false, null, port]);
  assert.equal((await gateway.start()).port, port, "phones know it by now");

  await assert.rejects(openGateway([busy]), /EADDRINUSE/);

  // Windows keeps whole ranges of ports for others.
  const { listen } = Server.prototype;
  const kept = Object.assign(new Error("listen EACCES"), { code: "EACCES" });
  context.mock.method(Server.prototype, "listen", function (this: Server, at: number, ...rest: []) {
    if (at !== 1) return listen.call(this, at, ...rest);
    process.nextTick(() => this.emit("error", kept));
    return this;
  });
  assert.notEqual((await openGateway([1, 0])).port, 1);
});
