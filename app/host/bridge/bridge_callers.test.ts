import assert from "node:assert/strict";
import { after, test } from "node:test";
import { type PracticeGame, startPracticeGame } from "../../../practice/game.ts";
import { PATIENCE_MS, until } from "../../../test/until.ts";
import { STATUS_LAG_MS } from "../../shared/bridge.ts";
import { justNamed, SEEN_MS, UNSURE } from "../../shared/player_value.ts";
import { createBridgeCallers } from "./bridge_callers.ts";
import { createBridgeClient } from "./bridge_client.ts";

const games: PracticeGame[] = [];
after(() => Promise.all(games.map(({ stop }) => stop())));

const commandFor = (action: string, payload: object = {}) => ({
  method: "POST",
  path: "/action",
  payload: { action, payload, timeout: 5 },
});
const namingOf = (target_player: string) => commandFor("set_target_player", { target_player });

/** Alice's game with Bob, Cara and Dan. */
async function startGame() {
  const game = await startPracticeGame({ ports: [0] });
  games.push(game);
  return { game, ...startHost(game) };
}

/** The ways to the game. Time stands still unless a story lets it pass. */
function startHost({ port }: PracticeGame) {
  const clock = { time: 0 };
  // Whoever finds no game in time sends nothing, which is no matter of whom it would reach.
  const { request } = createBridgeClient({ ports: [port], endpointFile: "", probeWaitMs: PATIENCE_MS });
  const { requestFromPage, requestFromPhone, usesTools } = createBridgeCallers(request, () => clock.time);
  const phoneAt = (address: string) => {
    const ask = async (asked: object) => (await requestFromPhone(asked, address)).data;
    return {
      ask,
      look: async () => (await ask({ method: "GET", path: "/status" })).selected_player,
      name: (player: string) => ask(namingOf(player)),
      /** Whom a command reaches that is for the named player, or why it was not sent. */
      reach: async () => {
        const { ok, message } = await ask(commandFor("max_eridium"));
        return ok ? String(message).split(":")[0] : message;
      },
    };
  };
  return {
    clock,
    phoneAt,
    usesTools,
    phone: phoneAt("a phone"),
    page: {
      look: async () => (await requestFromPage({ path: "/status" })).data.selected_player,
      name: (player: string) => requestFromPage(namingOf(player)),
      /** For a command alone; without a player, people have their choice back. */
      borrow: async (player = "") => (await requestFromPage({ ...namingOf(player), named: player })).data.ok,
      other: (action: string) => requestFromPage(commandFor(action)),
      reach: async (named: string) => {
        const { data, ...reply } = await requestFromPage({ ...commandFor("max_eridium"), named });
        return reply.named === undefined ? String(data.message).split(":")[0] : `${reply.named} instead`;
      },
    },
  };
}

const CHOOSE_FIRST = "Choose a player first.";
const instead = (name: string) => `${name} is named now. Nothing was sent: look, then try again.`;

test("a command reaches whom its sender has seen, whoever named him, or nobody", async () => {
  const { phone, page, phoneAt, clock } = await startGame();
  await page.name("1|Bob");
  assert.equal(await phone.reach(), instead("Bob"), "nobody has shown him yet");
  clock.time += SEEN_MS;
  assert.equal(await phone.reach(), "Bob");

  await phone.name("2|Cara");
  assert.deepEqual([await phone.reach(), await page.reach("1|Bob")], ["Cara", "2|Cara instead"]);
  assert.equal(await page.reach("2|Cara"), "Cara");

  await page.name("3|Dan");
  assert.equal(await page.reach(""), "3|Dan instead", "the page shows nobody as named");
  const other = phoneAt("another phone");
  assert.equal(await other.look(), "Dan");
  assert.deepEqual([await other.reach(), await phone.reach()], ["Dan", instead("Dan")]);

  // They may be one phone on two ways, which shows whom it was told of last.
  await page.name("1|Bob");
  assert.equal(await other.look(), "Bob");
  await page.name("3|Dan");
  clock.time += SEEN_MS;
  assert.equal(await phone.reach(), instead("Dan"));

  // Two at home are not.
  const [mine, yours] = [phoneAt("192.168.1.5"), phoneAt("192.168.1.6")];
  await mine.name("1|Bob");
  await page.name("3|Dan");
  assert.equal(await yours.look(), "Dan");
  await page.name("1|Bob");
  assert.equal(await mine.reach(), "Bob");
});

test("a phone's own pages command whom its tools show, unless they have looked themselves", async () => {
  const { page, phoneAt, usesTools, clock } = await startGame();
  const [own, tools] = [phoneAt("192.168.1.5"), phoneAt("its tools")];
  usesTools("its tools", "192.168.1.5");
  for (const name of ["1|Bob", "2|Cara"]) {
    await page.name(name);
    await tools.look();
    clock.time += SEEN_MS;
    assert.equal(await own.reach(), name.slice(2));
  }
  assert.equal(await own.look(), "Cara");
  await page.name("3|Dan");
  await tools.look();
  clock.time += SEEN_MS;
  assert.equal(await own.reach(), instead("Dan"), "they may still show Cara");

  // Away from home, two phones may have scanned the same code.
  const away = phoneAt("away from home");
  usesTools("its tools", "away from home");
  assert.equal(await away.reach(), "Dan");
  usesTools("another one's tools", "away from home");
  assert.equal(await away.reach(), instead("Dan"));
});

test("quick taps hit nobody who comes under the finger", async () => {
  const { phone, page, clock } = await startGame();
  await phone.name("1|Bob");
  assert.equal(await phone.reach(), "Bob");
  await page.name("2|Cara");
  assert.equal(await phone.reach(), instead("Cara"));
  for (const tap of [2, 3, 4, 5]) {
    clock.time += 200;
    assert.equal(await phone.reach(), justNamed("Cara"), `${tap}`);
  }
  await page.name("3|Dan");
  assert.equal(await phone.look(), "Dan");
  assert.equal(await phone.reach(), justNamed("Dan"));
  clock.time += SEEN_MS;
  assert.equal(await phone.reach(), "Dan", "also for who never stops tapping");
});

test("nobody takes the place of a player who has left", async () => {
  const { game, phone, page, clock } = await startGame();
  const everybody = game.state.players;
  await page.name("3|Dan");
  await phone.name("1|Bob");
  const others = everybody.filter(({ name }) => name !== "Bob");
  // Nobody is there while a map loads, which says nothing of him.
  game.state.players = [];
  game.state.status = { selected_player: "Dan", selected_player_index: 3 };
  assert.equal(await page.look(), "Bob");
  game.state.status = {};
  // The game goes back at once to the one before him.
  Object.assign(game.state, { players: others, selected_player: "Dan" });
  assert.deepEqual([await phone.reach(), await page.reach("1|Bob")], [UNSURE, "3|Dan instead"]);
  game.state.players = everybody;
  await phone.name("1|Bob");
  clock.time += STATUS_LAG_MS;
  game.state.players = others;
  assert.deepEqual([await phone.reach(), await page.reach("1|Bob")], [CHOOSE_FIRST, " instead"]);
  clock.time += SEEN_MS;
  assert.equal(await phone.reach(), CHOOSE_FIRST, "nor does the user himself");
  // This game names a place, and another one is there now, whose name may not have arrived yet.
  const join = (name: string) => {
    game.state.players = [
      { index: 0, name: "Alice" },
      { index: 2, name },
    ];
  };
  join("");
  await page.name("2");
  join("Cara");
  await page.name("2|Cara");
  join("");
  game.state.selected_player = "";
  assert.equal(await page.reach("2|Cara"), "2 instead", "also right after another one without a name");
  const newcomers = [
    ["Eve", "2|Eve", "Eve"],
    ["", "2", "Unknown player"],
  ] as const;
  for (const [name, value, called] of newcomers) {
    join("Cara");
    await phone.name("2|Cara");
    clock.time += STATUS_LAG_MS;
    join(name);
    game.state.selected_player = name;
    assert.deepEqual(
      [await page.reach("2|Cara"), await phone.reach()],
      [`${value} instead`, instead(called)],
    );
  }
});

test("a phone keeps its player when he changes his slot, but never takes one of the same name for him", async () => {
  const { game, phone } = await startGame();
  const join = (...names: string[]) => {
    game.state.players = names.map((name, index) => ({ index, name }));
  };
  await phone.name("2|Cara");
  join("Alice", "Cara");
  assert.equal(await phone.reach(), "Cara");
  join("Alice", "Bob", "Cara");
  assert.deepEqual([await phone.look(), await phone.reach()], ["Cara", "Cara"]);

  join("Alice", "Cara", "Cara");
  game.state.status = { selected_player_index: 2 };
  await phone.look();
  join("Alice", "Cara");
  game.state.status = {};
  assert.match(String(await phone.reach()), /Nothing was sent/);
});

test("whoever is named for a command alone makes room again for whom people have chosen last", async () => {
  const { game, phone, page, clock } = await startGame();
  const named = () => game.state.selected_player;
  await page.borrow();
  assert.equal(await page.reach(""), "Alice", "nobody has been named yet: the user means himself");
  await page.name("1|Bob");
  assert.ok(await page.borrow("2|Cara"));
  assert.deepEqual([named(), await page.look(), await phone.look()], ["Cara", "Bob", "Bob"]);
  assert.ok(await page.borrow());
  assert.equal(named(), "Bob");

  await page.borrow("2|Cara");
  await phone.name("3|Dan");
  assert.equal(await page.reach("2|Cara"), "3|Dan instead");
  await page.borrow("2|Cara");
  game.answerNext("refused", "set_target_player");
  await phone.name("1|Bob");
  await page.borrow();
  assert.equal(named(), "Dan", "the phone's last choice was refused");

  await page.borrow("2|Cara");
  clock.time += STATUS_LAG_MS;
  game.state.selected_player = "Bob";
  await page.borrow();
  assert.deepEqual([named(), await page.look()], ["Bob", "Bob"], "he was chosen in the game");
  await page.borrow("1|Bob");
  const before = game.requests.length;
  await page.borrow("1|Bob");
  assert.equal(game.requests.length, before, "each of his next commands would wait for it");

  await page.name("");
  assert.deepEqual([named(), await page.look()], ["Alice", ""]);
  await page.borrow("2|Cara");
  await page.borrow();
  assert.deepEqual([named(), await page.look(), await page.reach("")], ["Alice", "", "Alice"]);
  await page.name("1|Bob");
  clock.time += STATUS_LAG_MS;
  game.state.selected_player = "Alice";
  assert.equal(await page.look(), "Alice", "she is not named for want of somebody else");

  await page.name("3|Dan");
  await page.borrow("2|Cara");
  await page.borrow();
  game.state.players = ["Alice", "Cara", "Dan"].map((name, index) => ({ index, name }));
  game.state.status = { selected_player: "Cara", selected_player_index: 1 };
  assert.equal(await page.look(), "Dan", "Bob has left, and the status is a moment late");

  clock.time += STATUS_LAG_MS;
  game.state.status = {};
  for (const name of ["Cara", "Dan"]) {
    game.state.selected_player = name;
    assert.equal(await page.look(), name, "people choose in the game as well");
  }
  await page.borrow("1|Cara");
  clock.time += STATUS_LAG_MS;
  game.state.players = ["Alice", "Eve", "Dan"].map((name, index) => ({ index, name }));
  game.state.selected_player = "Eve";
  assert.equal(await page.look(), "Dan", "Eve has only come into Cara's slot");
  await page.borrow();
  assert.equal(named(), "Dan");

  game.state.selected_player = "";
  assert.equal(await page.look(), "", "a new game has nobody named");
});

test("a phone reaches whom people have chosen, also while the page has another one named for a command", async () => {
  const { page, phone } = await startGame();
  await phone.name("1|Bob");
  await page.borrow("0|Alice");
  assert.equal(await phone.reach(), "Bob");
  assert.equal(await page.reach("0|Alice"), "1|Bob instead");
  await page.borrow("0|Alice");
  assert.equal(await page.reach("0|Alice"), "Alice");
});

test("a busy game that puts off each naming is believed as soon as it tells of him", async () => {
  const { game, page } = await startGame();
  for (const [slot, name] of ["Alice", "Bob", "Cara"].entries()) {
    game.answerNext("queued", "set_target_player");
    await page.borrow(`${slot}|${name}`);
    await page.other("hoard_stop");
    assert.equal(await page.reach(`${slot}|${name}`), name);
  }
});

test("of two namings at once, the game hears the second when it has answered the first", async () => {
  const { game, phone, page } = await startGame();
  const held = game.holdNext("set_target_player");
  const first = phone.name("1|Bob");
  const goOn = await held;
  const second = page.name("2|Cara");
  const other = page.other("hoard_stop");
  const heard = () => game.requests.flatMap(({ body }) => body.action ?? []);
  await until("what was sent after it is there", () => heard().includes("hoard_stop"));
  assert.deepEqual(heard(), ["set_target_player", "hoard_stop"]);
  goOn();
  await other;
  await Promise.all([first, second]);
  assert.equal(await page.reach("2|Cara"), "Cara");
});

test("while it is open whom the game will have named, nothing is sent for him", async () => {
  const { game, phone, page, clock } = await startGame();
  await phone.name("1|Bob");
  const notYet = "The game has not said yet who is named. Nothing was sent: try again, or choose a player.";
  const held = game.holdNext("set_target_player");
  const naming = page.name("2|Cara");
  const goOn = await held;
  assert.equal(await phone.reach(), notYet);
  goOn();
  await naming;

  await phone.name("1|Bob");
  for (const answer of ["queued", "garbled"] as const) {
    game.answerNext(answer, "set_target_player");
    await page.name("2|Cara");
    // The game's status may not know of it yet.
    game.state.status = { queue: 0, selected_player: "Bob", selected_player_index: 1 };
    assert.equal(await page.look(), answer === "queued" ? "Cara" : "Bob", "people have chosen her");
    assert.equal(await phone.reach(), notYet, answer);
    game.state.status = {};
    clock.time += STATUS_LAG_MS;
    // Of the others the game has nothing left to do.
    if (answer === "queued") assert.equal(await phone.reach(), notYet);
    // What is named later is named last, whatever became of the one before.
    await phone.name("1|Bob");
    assert.equal(await phone.reach(), "Bob", answer);
  }

  // She may leave before the game comes to it.
  const { players } = game.state;
  game.answerNext("queued", "set_target_player");
  await page.name("2|Cara");
  game.state.players = players.filter(({ name }) => name !== "Cara");
  await page.other("hoard_stop");
  clock.time += STATUS_LAG_MS;
  assert.deepEqual([await page.look(), await phone.look(), await phone.reach()], ["Bob", "Bob", "Bob"]);
  game.state.players = players;

  // What the game has put off may name somebody again whom another one has just replaced.
  await page.name("2|Cara");
  await page.name("1|Bob");
  game.answerNext("queued", "set_target_player");
  await page.name("2|Cara");
  await page.other("hoard_stop");
  clock.time += STATUS_LAG_MS;
  assert.deepEqual([await page.reach("1|Bob"), await page.reach("2|Cara")], ["2|Cara instead", "Cara"]);
  await phone.name("1|Bob");

  // Of two that wait, the second may fail, and a status from before them tells of the same player.
  await phone.name("2|Cara");
  for (const player of ["1|Bob", "2|Cara"]) {
    game.answerNext("queued", "set_target_player");
    await page.name(player);
  }
  game.state.status = { queue: 0, selected_player: "Cara", selected_player_index: 2 };
  assert.equal(await phone.reach(), notYet);
  game.state.status = {};
  await phone.name("1|Bob");

  // The game also keeps what it was told before this program started.
  game.answerNext("queued", "set_target_player");
  await page.name("2|Cara");
  const next = startHost(game);
  assert.deepEqual([await next.phone.look(), await next.phone.reach()], ["Bob", notYet]);

  // Somebody names another one while the host looks who it is, and while it makes sure that the game is there.
  for (const step of ["/status", "/bridge-info"]) {
    await phone.name("1|Bob");
    const held = game.holdNext(step);
    const reached = phone.reach();
    const goOn = await held;
    const naming = page.name("2|Cara");
    if (step === "/status") await naming;
    goOn();
    await naming;
    assert.match(String(await reached), /Nothing was sent/, step);
  }

  await phone.name("1|Bob");
  clock.time += STATUS_LAG_MS;
  game.state.players = [];
  assert.equal(await phone.look(), "");
  assert.equal(await phone.reach(), instead("Nobody"), "a map is loading");
  game.state.players = players;
  clock.time += SEEN_MS;
  assert.equal(await phone.reach(), instead("Bob"));

  game.answerNext("refused", "set_target_player");
  await phone.name("3|Dan");
  assert.equal(await phone.reach(), instead("Bob"));
});

test("a game that tells less of him, or a moment late, is commanded all the same", async () => {
  const { game, page, clock } = await startGame();
  const dan = { selected_player: "Dan", selected_player_index: 3 };
  const statuses = [
    dan,
    { selected_player_index: undefined },
    { ...dan, selected_player: undefined },
    { players: undefined },
  ];
  for (const status of statuses) {
    game.state.status = {};
    clock.time += STATUS_LAG_MS;
    await page.name("3|Dan");
    await page.name("1|Bob");
    Object.assign(game.state, { status });
    assert.equal(await page.reach("1|Bob"), "Bob", JSON.stringify(status));
  }
  game.state.status = dan;
  clock.time += STATUS_LAG_MS;
  assert.equal(await page.reach("1|Bob"), "3|Dan instead");

  // She was chosen in the game, and nobody has been told of that yet.
  await page.name("2|Cara");
  game.state.status = { selected_player: "Alice", selected_player_index: 0 };
  const tries = [await page.reach("2|Cara")];
  await page.name("2|Cara");
  tries.push(await page.reach("2|Cara"));
  assert.deepEqual(tries, ["0|Alice instead", "Cara"]);

  // Nothing will ever say whether the game has heard this.
  Object.assign(game.state, { status: { selected_player: undefined } });
  game.answerNext("broken", "set_target_player");
  await page.name("1|Bob");
  clock.time += STATUS_LAG_MS;
  assert.match(String(await page.reach("1|Bob")), / instead$/);
  await page.name("1|Bob");
  assert.equal(await page.reach("1|Bob"), "Bob");
});

test("what is for no named player needs none", async () => {
  const { game, phone, page } = await startGame();
  await page.name("1|Bob");
  const commands: [action: string, payload?: object][] = [
    ["hoard_stop"],
    ["quick_menu_clear_page", { page: 1 }],
    ["shiny_all"],
    ["max_all", { party_indices: [2] }],
  ];
  for (const [action, payload] of commands) {
    assert.equal((await phone.ask(commandFor(action, payload))).ok, true, action);
  }
  assert.equal(game.state.characters.get("Cara")?.level, 70);
});

test("where nobody is named, a phone is refused only what is left to the named player", async () => {
  const { phone } = await startGame();
  const bob = { target_player: "1|Bob" };
  const god = { op: "set", feature: "god_mode", enabled: true };
  const cases: [action: string, payload: object, isSent: boolean][] = [
    ["drop_rate_on", {}, true],
    ["cxp_toggle", { multiplier: 2 }, true],
    ["max_all", { party_indices: [] }, false],
    ["mayhem_boost", bob, true],
    ["set_drop_player_lock", { enabled: false }, true],
    ["set_drop_player_lock", { enabled: true }, false],
    ["mayhem_boost", { target_player: "" }, false],
    ["farming_lab", { op: "off" }, true],
    ["farming_lab", { ...god, target_scope: "all" }, true],
    ["farming_lab", { ...god, target_scope: "selected", ...bob }, true],
    ["farming_lab", { ...god, target_scope: "selected" }, false],
    // The game does not read there whom it is to throw out.
    ["kick_player", bob, false],
  ];
  for (const [action, payload, isSent] of cases) {
    const { ok, message } = await phone.ask(commandFor(action, payload));
    const name = `${action} ${JSON.stringify(payload)}`;
    if (isSent) assert.equal(ok, true, name);
    else assert.equal(message, CHOOSE_FIRST, name);
  }
});
