import assert from "node:assert/strict";
import { test } from "node:test";
import { perform, startGameState, statusOf } from "../state.ts";
import { atLevel, codeOfText } from "./item_codes.ts";

const HOUR_MS = 3_600_000;

const code = (number: number): string => atLevel(codeOfText(`9004, 0, 1, 30|| {${number}}|`), 30);
const codes = (count: number): string => Array.from({ length: count }, (_, at) => code(at)).join("\n");

const chosen = {
  level: true,
  level_amount: 50,
  cash: true,
  cash_amount: 1000,
  uvhm: true,
  loot: true,
  auto_accept: true,
  auto_kick: false,
  kick_delay_minutes: 0,
  kick_exempt_names: "",
  loot_mode: "random70",
  random_count: 30,
  guaranteed_codes: codes(2),
  codes: codes(200),
};

interface Lobby {
  enabled: boolean;
  session_joins: number;
  history: { name: string; results: { step: string; ok: boolean; message: string }[] }[];
}

function play() {
  const state = startGameState(["Alice", "Bob"]);
  let now = 0;
  return {
    state,
    do: (action: string, payload = {}) => perform(state, action, payload, now),
    after(milliseconds: number): Lobby {
      now += milliseconds;
      return statusOf(state, now).afk_lobby as Lobby;
    },
  };
}

test("a lobby runs for ten hours, and tells of its 200 guests what each has got", () => {
  const game = play();
  assert.equal(game.do("afk_lobby_start", chosen).ok, true);
  game.after(10 * HOUR_MS);
  const { session_joins, history } = game.after(120_000);
  assert.equal(session_joins, 201, "Bob, who was there, and twenty an hour");
  assert.equal(history.length, 201);
  for (const { name, results } of history) {
    const given = results.map(({ step, message }) => `${step}: ${message}`).join(", ");
    assert.match(given, /^Character level: 50, Cash, on every join: 1,000, UVHM: 1–7, Items: /, name);
  }
  assert.equal(history.filter(({ results }) => results.some(({ ok }) => !ok)).length, 8);
  // They have gone again; Bob plays on.
  assert.deepEqual(
    game.state.players.slice(0, 2).map(({ name }) => name),
    ["Alice", "Bob"],
  );
  assert.ok(game.state.players.length <= 3);
  game.do("afk_lobby_stop");
  assert.equal(game.after(HOUR_MS).session_joins, 201);
});

test("the host tries it on himself, and many items need the password once", () => {
  const game = play();
  const many = { ...chosen, loot_mode: "all" };
  const asked = game.do("afk_lobby_start", { ...many, test_host: true });
  assert.deepEqual([asked.ok, asked.password_kind], [false, "bulk_loot"]);
  const started = game.do("afk_lobby_start", { ...many, test_host: true, bulk_loot_password: "secret" });
  assert.ok(!JSON.stringify(started).includes("secret"));
  const { enabled, history } = game.after(120_000);
  assert.deepEqual([enabled, history.map(({ name }) => name)], [false, ["Alice"]]);
  assert.equal(game.do("afk_lobby_start", many).ok, true);
});
