import assert from "node:assert/strict";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import type { BridgeRequest } from "../../../../shared/bridge.ts";
import type { PhoneServices } from "../phone_services.ts";
import { createRemoteRequests } from "./remote_requests.ts";

const START = 1_800_000_000_000;

function requestsOf(data: Record<string, unknown> = { ok: true }) {
  const profile = temporaryFolder();
  const asked: BridgeRequest[] = [];
  const clock = { now: START };
  const services: PhoneServices = {
    desktopRequest: async (request) => ({
      ok: false,
      status: 400,
      data: { ok: false, message: `${request}` },
    }),
    async requestBridge(request = {}) {
      asked.push(request);
      return { ok: true, status: 200, data };
    },
    getSerialBookmarks: async () => [],
  };
  /** The one before may have crashed. */
  const start = () => createRemoteRequests(services, profile, () => clock.now);
  const { answer, forget } = start();
  let last = 0;
  const ask = (route: string, payload?: unknown, rest: object = {}) =>
    answer({ id: `${++last}`, time: clock.now, route, payload, ...rest });
  return { ask, answer, forget, start, asked, clock, profile };
}

test("each route reaches what it is for", async () => {
  const shown = {
    ok: true,
    players: [{ name: "Alice" }],
    selected_player: "Alice",
    host_player_index: 0,
    player_readback: { available: false },
    afk_lobby: { active: true },
    serial_delivery: { complete: true },
    challenge_bulk: { active: false },
    uvh_boost: { active: false },
    location_bookmarks: [{ name: "Camp" }],
  };
  const status = { ...shown, diagnostics: { log: "C:\\" } };
  const { ask, asked } = requestsOf(status);
  assert.deepEqual(await ask("/status"), {
    ok: true,
    status: 200,
    data: {
      remote_commands_supported: true,
      ...shown,
      desktop_tools_supported: true,
    },
  });
  assert.deepEqual(await ask("/quick_menu"), { ok: true, status: 200, data: status });
  assert.deepEqual(await ask("/mobile/bookmarks"), {
    ok: true,
    status: 200,
    data: { ok: true, bookmarks: [], count: 0 },
  });
  assert.deepEqual(await ask("/desktop", "begin"), {
    ok: false,
    status: 400,
    data: { ok: false, message: "begin" },
  });
  await ask("/action", { action: "max_all", payload: null, timeout: 900 });
  await ask("/action", { action: "shift_overlay_control", payload: { mode: "background_show" } });
  const [game, menu, ...commands] = asked;
  assert.deepEqual([game?.path, menu?.path], ["/status", "/quick_menu"]);
  assert.deepEqual(
    commands.map(({ method, path, payload }) => [method, path, payload]),
    [
      ["POST", "/action", { action: "max_all", payload: {}, timeout: 8 }],
      [
        "POST",
        "/action",
        { action: "shift_overlay_control", payload: { mode: "background_show" }, timeout: 8 },
      ],
    ],
  );
});

test("a phone away from home can do what its pages offer most", async () => {
  const { ask, asked } = requestsOf();
  const offered = [
    ["afk_lobby_start", "afk_lobby_stop"],
    ["set_target_player", "max_all", "max_player_level", "max_spec_level", "max_sdu", "set_level"],
    ["max_currency", "max_eridium", "give_currency"],
    ["give_serial_selected", "give_serial_all", "give_serial_nonhost", "repeat_last_drop"],
    ["travel_to_map", "travel_to_station", "spawn_itempool", "hoard_start", "hoard_stop"],
  ].flat();
  for (const action of offered) await ask("/action", { action });
  const modes = ["open", "close", "background_start", "background_stop"];
  for (const mode of modes) await ask("/action", { action: "shift_overlay_control", payload: { mode } });
  assert.equal(asked.length, offered.length + modes.length);
});

test("what the phone's pages never send does not reach the game", async () => {
  const { ask, asked } = requestsOf();
  const unsupported = "This command is not supported by the remote phone controller";
  const cases: [route: string, payload: unknown, reason: string][] = [
    ["/ping", { action: "max_all" }, unsupported],
    ["constructor", {}, unsupported],
    ["/action", undefined, unsupported],
    ["/action", { action: "afk_config_upload" }, unsupported],
    ["/action", { action: ["max_all"] }, unsupported],
    ["/action", { action: "max_all", payload: [] }, "Invalid command payload"],
    ["/action", { action: "max_all", payload: "all" }, "Invalid command payload"],
    ["/action", { action: "shift_overlay_control", payload: { mode: "Open" } }, "Unsupported SHiFT command"],
  ];
  for (const [route, payload, message] of cases) await assert.rejects(ask(route, payload), { message });
  assert.deepEqual(asked, []);
});

test("a request counts once, and only while it is new", async () => {
  const { ask, answer, asked, clock } = requestsOf();
  for (const time of [START - 45_000, START + 45_000]) await ask("/quick_menu", undefined, { time });
  const expired = [
    { time: START - 45_001 },
    { time: START + 46_000 },
    { time: "now" },
    { id: "x".repeat(65) },
    { id: 7 },
  ];
  for (const rest of expired)
    await assert.rejects(ask("/quick_menu", undefined, rest), /^Error: Expired request$/);
  for (const nothing of [undefined, [], "text"]) await assert.rejects(answer(nothing), /Expired/);

  const again = { message: "Request already processed; refresh status" };
  await assert.rejects(ask("/action", { action: "none" }, { id: "phone-1" }), /not supported/);
  await assert.rejects(ask("/quick_menu", undefined, { id: "phone-1" }), again, "a refused one as well");
  const both = [
    ask("/quick_menu", undefined, { id: "phone-2" }),
    ask("/quick_menu", undefined, { id: "phone-2" }),
  ];
  assert.deepEqual(
    (await Promise.allSettled(both)).map(({ status }) => status),
    ["fulfilled", "rejected"],
  );
  clock.now += 90_000;
  await assert.rejects(ask("/quick_menu", undefined, { id: "phone-2" }), again);
  clock.now += 1;
  await ask("/quick_menu", undefined, { id: "phone-2" });
  assert.equal(asked.length, 4);
});

test("a command counts once, also for the next start, and a phone whose clock is wrong gets in at once", async () => {
  const { answer, forget, start, asked, clock, profile } = requestsOf();
  const command = (id: string, time = clock.now) => ({
    id,
    time,
    route: "/action",
    payload: { action: "max_all" },
  });
  const again = { message: "Request already processed; refresh status" };
  // The phone's clock is fast, and its commands hold for longer than most.
  const [first, second] = [command("first 1\n", START + 45_000), command("second", START + 125_000)];
  await answer(first);
  clock.now += 85_000;
  await answer(second);
  const reading = { id: "reading", time: clock.now, route: "/status" };
  await answer(reading);

  await assert.rejects(start().answer(first), again);
  const next = start();
  await assert.rejects(next.answer(second), again);
  await next.answer(reading);
  for (const off of [-45_000, 45_000]) await next.answer(command(`off by ${off}`, clock.now + off));
  clock.now += 80_000;
  await assert.rejects(start().answer(second), again);

  for (let round = 0; round < 100; round++) {
    clock.now += 10_000;
    await next.answer(command(`${round}`));
  }
  const noted = readdirSync(profile).flatMap((name) => readFileSync(join(profile, name), "utf8").split("\n"));
  assert.ok(noted.length < 30, "what no longer counts is not kept");

  forget();
  assert.deepEqual(readdirSync(profile), []);
  await start().answer(command("99"));
  assert.equal(asked.filter(({ path }) => path === "/action").length, 105);
});
