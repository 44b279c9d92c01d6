import assert from "node:assert/strict";
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type TestContext, test } from "node:test";
import { createBridgeClient } from "../app/host/bridge/bridge_client.ts";
import { INSTANCE_HEADER } from "../app/shared/bridge.ts";
import { type PracticeGameOptions, startPracticeGame } from "./game.ts";

function temporaryFile(t: TestContext): string {
  const folder = mkdtempSync(join(tmpdir(), "practice-"));
  t.after(() => rmSync(folder, { recursive: true }));
  return join(folder, "ZORV", "bridge-endpoint.json");
}

/** A game, and the application's own client to play it with. */
async function start(t: TestContext, options: PracticeGameOptions = {}) {
  const game = await startPracticeGame({ ports: [0], ...options });
  t.after(game.stop);
  const client = createBridgeClient({ ports: [game.port], endpointFile: options.endpointFile ?? "" });
  const act = (action: string, payload = {}, timeoutMs = 5000) =>
    client.request({ method: "POST", path: "/action", payload: { action, payload, timeout: 5 }, timeoutMs });
  return { game, client, act, read: (path: string) => client.request({ path }) };
}

/** Long enough for a request to get there on a busy machine: one that is given up before changes what the next one gets. */
const GIVES_UP_MS = 1000;

async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await new Promise(setImmediate);
}

test("the application finds the game, reads its status and reports its session", async (t) => {
  const endpointFile = temporaryFile(t);
  const { game, client, read } = await start(t, { endpointFile, party: ["Eve", "Finn"] });
  const { data } = await read("/status");
  assert.deepEqual(data.players, game.state.players);
  await game.firstStatusRead;
  assert.equal(game.requests.at(-1)?.headers[INSTANCE_HEADER.toLowerCase()], game.instance);

  game.state.status.snapshot_ready = false;
  assert.equal((await read("/status")).data.snapshot_ready, false);

  const session = { method: "POST", path: "/desktop-session", payload: { client_id: "a", active: true } };
  assert.ok((await client.request(session)).data.desktop_session);
  assert.equal(game.state.desktop_sessions.get("a"), true);

  const later = await start(t, { endpointFile });
  await game.stop();
  assert.ok(existsSync(endpointFile), "the file is the later game's");
  await later.game.stop();
  assert.ok(!existsSync(endpointFile));
});

test("the first free port is taken", async (t) => {
  const { game } = await start(t);
  const second = await start(t, { ports: [game.port, 0] });
  assert.notEqual(second.game.port, game.port);
  await assert.rejects(startPracticeGame({ ports: [game.port] }), /free port/);
});

test("a request that is wrong gets its answer, and the game goes on", async (t) => {
  const { game, act } = await start(t);
  const long = JSON.stringify({ action: "a".repeat(9 * 1024 * 1024) });
  for (const [method, path, status, body, instance] of [
    ["POST", "/action", 400, "{"],
    ["POST", "/action", 400, "[]"],
    ["POST", "/action", 400, long],
    ["GET", "/action", 404],
    ["GET", "/action_result?id=0", 404],
    ["GET", "/status", 409, undefined, "f".repeat(32)],
    ["POST", "/action", 200, "{}"],
  ] as const) {
    const headers = { [INSTANCE_HEADER]: instance ?? game.instance };
    const reply = await fetch(`http://127.0.0.1:${game.port}${path}`, {
      method,
      headers,
      body: body ?? null,
    });
    const { ok, message } = (await reply.json()) as Record<string, unknown>;
    assert.deepEqual([reply.status, ok, typeof message], [status, false, "string"], `${method} ${path}`);
  }
  assert.match(String((await act("toString")).data.message), /"toString"/);
});

test("a queued command runs later, whether or not its result is read", async (t) => {
  let now = 0;
  const { game, act, read } = await start(t, { now: () => now });
  game.answerNext("queued", "set_target_player");
  assert.equal((await act("drop_rate_on")).status, 200);
  const { status, data } = await act("set_target_player", { target_player: "1|Bob" });
  assert.deepEqual([status, data.queued], [202, true]);
  assert.match(String(data.result_url), /^\/action_result\?id=[0-9a-f]{32}$/);
  assert.equal((await read("/status")).data.queue, 1);
  assert.notEqual((await read(String(data.result_url))).data.state, "completed");

  now += 300;
  const after = (await read("/status")).data;
  assert.deepEqual([after.queue, after.selected_player], [0, "Bob"]);
  const { state, result } = (await read(String(data.result_url))).data;
  assert.deepEqual([state, (result as { selected_player: string }).selected_player], ["completed", "Bob"]);
});

test("a locked command runs once it comes with the password that was asked for", async (t) => {
  const { game, act } = await start(t);
  game.answerNext("password");
  const items = { serial_text: "@Ua" };
  const { data } = await act("give_serial_all", items);
  assert.deepEqual([data.ok, data.password_required, data.password_kind], [false, true, "bulk_loot"]);
  assert.equal((await act("drop_rate_on")).data.ok, true);
  assert.equal((await act("give_serial_all", { ...items, backpack_password: "x" })).data.ok, false);
  assert.equal(game.state.deliveries.length, 0);
  assert.equal((await act("give_serial_all", { ...items, bulk_loot_password: "x" })).data.ok, true);
  assert.equal((await act("give_serial_all", items)).data.ok, true);
});

test("refusal, broken reply and silence leave the game as it was, and silence ends with it", async (t) => {
  const { game, act, read } = await start(t);
  for (const answer of ["refused", "broken", "silence"] as const) game.answerNext(answer);
  game.answerNext("refused", "/status");
  assert.equal((await act("drop_rate_on")).status, 200);
  assert.equal((await act("drop_rate_on")).status, 0);
  assert.equal((await act("drop_rate_on", {}, GIVES_UP_MS)).status, 0);
  assert.equal(game.state.drop_rate.active, false);
  assert.equal((await read("/status")).data.ok, false);
  assert.equal((await read("/status")).data.ok, true);

  game.answerNext("unknown", "read_inventory");
  assert.equal((await act("read_inventory")).data.message, "Unknown action: read_inventory");
  assert.equal((await act("read_inventory")).data.ok, true);

  game.answerNext("silence");
  const unanswered = act("drop_rate_on", {}, 60_000);
  await until(() => game.requests.at(-1)?.path === "/action");
  await game.stop();
  assert.equal((await unanswered).status, 0);
});

test("a late command runs once its caller has given up, a lost one at once, and neither is answered", async (t) => {
  const { game, act } = await start(t);
  const isOn = () => game.state.drop_rate.active;
  game.answerNext("late");
  const late = act("drop_rate_on", {}, GIVES_UP_MS);
  await until(() => game.requests.at(-1)?.path === "/action");
  assert.equal(isOn(), false);
  assert.equal((await late).status, 0);
  await until(isOn);

  game.answerNext("lost");
  const lost = act("drop_rate_off", {}, 60_000);
  await until(() => !isOn());
  assert.equal(await Promise.race([lost, "no answer yet"]), "no answer yet");
});

test("an answer to every request for a command stands until it is taken back", async (t) => {
  const { game, act } = await start(t);
  const isTaken = async (action: string) => (await act(action)).data.ok;
  const takeBack = game.answerEvery("refused", "drop_rate_on");
  assert.deepEqual([await isTaken("drop_rate_on"), await isTaken("drop_rate_on")], [false, false]);
  assert.equal(await isTaken("drop_rate_off"), true);
  takeBack();
  assert.equal(await isTaken("drop_rate_on"), true);
});

test("on a slow game a command waits for those that came before it", async (t) => {
  const { game, act } = await start(t);
  game.answerAfter(200);
  const first = act("drop_rate_on");
  await until(() => game.requests.at(-1)?.path === "/action");
  assert.equal(game.state.drop_rate.active, false);
  game.answerAfter(0);
  const second = act("drop_rate_off");
  const replies = await Promise.all([first, second]);
  assert.deepEqual([replies.map(({ data }) => data.ok), game.state.drop_rate.active], [[true, true], false]);
});
