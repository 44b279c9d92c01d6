import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { startPracticeGame } from "../../../../practice/game.ts";
import { createBridgeClient } from "../../../host/bridge/bridge_client.ts";
import { createDesktopPriority, type PakPriority } from "./desktop_priority.ts";

type Request = Parameters<typeof createDesktopPriority>[0]["request"];

const answering =
  (status: number, data: Record<string, unknown>): Request =>
  async () => ({ ok: status === 200, status, data });

test("the game's answer says how this session stands", async () => {
  const session = (fields: object) => answering(200, { ok: true, desktop_session: fields });
  const cases: [Request, ok: boolean, message: string][] = [
    [session({ guard: "ready", error: "" }), true, ""],
    [
      session({ guard: "unsupported_peer" }),
      false,
      "The competing SDK version needs a compatibility update.",
    ],
    [session({ guard: "unsupported_peer", error: "Peer found." }), false, "Peer found."],
    [session({ guard: "recovery_failed" }), false, ""],
    [
      answering(404, { ok: false, message: "No such route" }),
      false,
      "Install the bundled SDK and restart Borderlands 4 to enable desktop priority.",
    ],
    [
      answering(0, { ok: false, message: "Game bridge unavailable: gone" }),
      false,
      "Game bridge unavailable: gone",
    ],
    [answering(200, { ok: true }), false, "Waiting for the game bridge."],
    [async () => Promise.reject(new Error("Broken")), false, "Broken"],
  ];
  for (const [request, ok, message] of cases) {
    const priority = createDesktopPriority({ request });
    await priority.heartbeat();
    const { runtime } = priority.info();
    assert.deepEqual([runtime.ok, runtime.message], [ok, message]);
  }
});

test("a desktop reports until it stops, and never after", async (context: TestContext) => {
  const game = await startPracticeGame({ ports: [0] });
  context.after(game.stop);
  const client = createBridgeClient({ endpointFile: "/none", ports: [game.port] });
  const priority = createDesktopPriority({ request: client.request, intervalMs: 5 });
  priority.start();
  priority.start();
  const sessions = () => game.requests.filter(({ path }) => path === "/desktop-session");
  while (sessions().length < 3) await new Promise((resolve) => setTimeout(resolve, 5));
  assert.equal(priority.info().runtime.guard, "ready");
  assert.deepEqual(priority.info().pak, { ok: true, status: "waiting", message: "" });

  await Promise.all([priority.stop(), priority.stop(), priority.heartbeat()]);
  priority.start();
  await priority.heartbeat();
  const said = sessions().map(({ body }) => body.active);
  assert.deepEqual([said.indexOf(false), said.at(-1)], [said.length - 1, false]);
  const clients = [...game.state.desktop_sessions.keys()];
  assert.equal(clients.length, 1);
  assert.match(clients[0] ?? "", /^[0-9a-f]{32}$/);
});

test("a game that has stopped answering does not hold up the end", async ({ mock }) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const priority = createDesktopPriority({ request: () => new Promise(() => {}) });
  void priority.heartbeat();
  const stopped = priority.stop();
  mock.timers.tick(3500);
  await stopped;
});

test("every game folder that was checked is given back once, in order", async () => {
  const told: string[] = [];
  const targets = [
    { ok: false, gameRoot: "/none" },
    { ok: true, gameRoot: "/two" },
    { ok: true, gameRoot: "/one" },
    { ok: true, gameRoot: "/two" },
    { ok: true, gameRoot: "/moved", runningMismatch: true, message: "Another one runs." },
  ];
  const errors: unknown[] = [];
  const paks: PakPriority = {
    bundleRoot: "/ours",
    resolveTarget: async () => targets.shift() ?? { ok: false },
    gameRunning: () => false,
    async reconcile(bundleRoot, gameRoot) {
      told.push(`${bundleRoot} in ${gameRoot}`);
      return { ok: true, status: "clear", message: "" };
    },
    async release(gameRoot) {
      told.push(`release ${gameRoot}`);
      throw new Error(gameRoot);
    },
  };
  const priority = createDesktopPriority({
    request: answering(0, {}),
    paks,
    onError: (error) => errors.push(error),
  });
  await priority.checkPaks();
  assert.deepEqual(priority.info().pak, {
    ok: false,
    status: "unverified",
    message: "Select the active Borderlands 4 installation.",
  });
  await Promise.all([priority.checkPaks(), priority.checkPaks()]);
  assert.equal(priority.info().pak.status, "clear");
  for (let left = targets.length; left > 0; left--) await priority.checkPaks();
  assert.equal(priority.info().pak.message, "Another one runs.");
  await Promise.all([priority.stop(), priority.stop()]);
  assert.deepEqual(told, ["/ours in /two", "/ours in /one", "/ours in /two", "release /two", "release /one"]);
  assert.equal(errors.length, 2);
});
