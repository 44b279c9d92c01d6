import assert from "node:assert/strict";
import { join } from "node:path";
import { after, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { type PracticeGame, startPracticeGame } from "../../../practice/game.ts";
import { temporaryFolder } from "../../../test/temporary_folder.ts";
import { PATIENCE_MS } from "../../../test/until.ts";
import { selectedTargetFromStatus, targetNameFromValue } from "../../shared/player_value.ts";
import { createBridgeClient } from "./bridge_client.ts";
import { createNamedPlayer, type NamedPlayer } from "./named_player.ts";

const COMMANDS = Number(process.env.COMMANDS ?? 2000);

const games: PracticeGame[] = [];
after(() => Promise.all(games.map(({ stop }) => stop())));

const commandFor = (action: string, payload: object = {}) => ({
  method: "POST",
  path: "/action",
  payload: { action, payload, timeout: 5 },
});
const namingOf = (target_player: string) => commandFor("set_target_player", { target_player });

/** Alice's game with Bob, Cara and Dan, and the ways to it. Time stands still unless a story lets it pass. */
async function startGame() {
  const game = await startPracticeGame({ ports: [0] });
  games.push(game);
  const clock = { time: 0 };
  const { request } = createBridgeClient({
    ...{ ports: [game.port], endpointFile: "" },
    // Whoever finds no game in time sends nothing, which is no matter of whom it would reach.
    probeWaitMs: PATIENCE_MS,
  });
  const { requestFromPage, requestFromPhone } = createNamedPlayer(request, () => clock.time);
  const phoneAt = (address: string) => {
    const ask = async (asked: object) => (await requestFromPhone(asked, address)).data;
    return {
      look: async () => (await ask({ method: "GET", path: "/status" })).selected_player,
      name: (player: string) => ask(namingOf(player)),
      /** Whom a command reaches that is for the named player, or why it was not sent. */
      reach: async () => {
        const { ok, reading, message } = await ask(commandFor("read_equipped_serials"));
        return ok ? reading : message;
      },
      ask,
    };
  };
  return {
    ...{ game, clock, phoneAt },
    phone: phoneAt("a phone"),
    page: {
      name: (player: string) => requestFromPage(namingOf(player)),
      reach: async (named: string) => {
        const { data, ...reply } = await requestFromPage({ ...commandFor("read_equipped_serials"), named });
        return reply.named === undefined ? data.reading : `${reply.named} instead`;
      },
    },
  };
}

const instead = (name: string) => `${name} is named now. Nothing was sent: look, then try again.`;

test("a command reaches whom its sender has seen, whoever named him, or nobody", async () => {
  const { phone, page, phoneAt, clock } = await startGame();
  await page.name("1|Bob");
  assert.equal(await phone.reach(), instead("Bob"), "nobody has shown him yet");
  assert.equal(
    await phone.reach(),
    instead("Bob"),
    "it is the same press of the button, or the next at once",
  );
  clock.time += 1000;
  assert.equal(await phone.reach(), "Bob");

  await phone.name("2|Cara");
  assert.deepEqual([await phone.reach(), await page.reach("1|Bob")], ["Cara", "2|Cara instead"]);
  assert.equal(await page.reach("2|Cara"), "Cara");

  await page.name("3|Dan");
  const other = phoneAt("another phone");
  assert.equal(await other.look(), "Dan");
  assert.deepEqual([await other.reach(), await phone.reach()], ["Dan", instead("Dan")]);
});

test("nobody takes the place of a player who has left", async () => {
  const { game, phone, page } = await startGame();
  await phone.name("1|Bob");
  game.state.players = game.state.players.filter(({ name }) => name !== "Bob");
  assert.deepEqual([await phone.reach(), await page.reach("1|Bob")], [instead("Nobody"), " instead"]);
  await phone.name("2|Cara");
  // This game names a place, and another one is there now.
  game.state.players = [
    { index: 0, name: "Alice" },
    { index: 2, name: "Eve" },
  ];
  game.state.selected_player = "Eve";
  assert.deepEqual([await page.reach("2|Cara"), await phone.reach()], ["2|Eve instead", instead("Eve")]);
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
    // Of the others the game has nothing left to do.
    if (answer === "queued") assert.equal(await phone.reach(), notYet);
    // What is named later is named last, whatever became of the one before.
    await phone.name("1|Bob");
    assert.equal(await phone.reach(), "Bob", answer);
  }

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
  const { players } = game.state;
  game.state.players = [];
  assert.equal(await phone.look(), "");
  assert.equal(await phone.reach(), instead("Nobody"), "a map is loading");
  game.state.players = players;
  clock.time += 1000;
  assert.equal(await phone.reach(), instead("Bob"));

  game.answerNext("refused", "set_target_player");
  await phone.name("3|Dan");
  assert.equal(await phone.reach(), instead("Bob"));
});

test("what is for no named player needs none", async () => {
  const { game, phone, page } = await startGame();
  await page.name("1|Bob");
  const commands: [action: string, payload?: object][] = [
    ["hoard_stop"],
    ["quick_menu_clear_page", { page: 1 }],
    ["max_all", { party_indices: [2] }],
  ];
  for (const [action, payload] of commands) {
    assert.equal((await phone.ask(commandFor(action, payload))).ok, true, action);
  }
  assert.equal(game.state.characters.get("Cara")?.level, 70);
});

/** Each player gets a kind of money that is for nobody else, by the command's name for it and the game's. */
const MONEY: Readonly<Record<string, [kind: string, name: string]>> = {
  Alice: ["cash", "Cash"],
  Bob: ["eridium", "eridium"],
  Cara: ["vaultcard1", "VaultCard01_Tokens"],
  Dan: ["vaultcard2", "VaultCard02_Tokens"],
  Eve: ["vaultcard3", "VaultCard03_Tokens"],
};

const oneOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T;
const chance = (percent: number) => Math.random() * 100 < percent;

test("however their commands cross, each reaches whom its sender saw, or nobody", async () => {
  const endpointFile = join(temporaryFolder(), "bridge-endpoint.json");
  const clock = { time: 0 };
  const astray: string[] = [];
  let arrived = 0;
  let sent = 0;
  let until = 0;

  let game = await startPracticeGame({ ports: [0], endpointFile });
  async function closeGame(): Promise<void> {
    await game.stop();
    for (const [player, { currencies }] of game.state.characters) {
      for (const [name, amount] of Object.entries(currencies)) {
        if (name === MONEY[player]?.[1]) arrived += amount;
        else if (amount) astray.push(`${player} has ${name}`);
      }
    }
  }

  const playerIn = () => oneOf(game.state.players.map(({ index, name }) => `${index}|${name}`));
  const moneyFor = (player: string) => {
    sent++;
    return commandFor("give_currency", { currency_kind: MONEY[targetNameFromValue(player)]?.[0], amount: 1 });
  };

  /** Names its user's player anew when another one has come in between, as the page does. */
  async function page({ requestFromPage }: NamedPlayer): Promise<void> {
    let named = "";
    while (sent < until) {
      const player = playerIn();
      if (!named || (player && chance(30))) {
        const { data } = await requestFromPage(namingOf(player ?? ""));
        named = data.ok === true ? player : "";
      } else {
        const reply = await requestFromPage({ ...moneyFor(named), named });
        if (reply.named !== undefined) await requestFromPage(namingOf(named));
      }
    }
  }

  async function phone({ requestFromPhone }: NamedPlayer, address: string): Promise<void> {
    // What it shows is from before this computer was started anew.
    let seen = playerIn() ?? "";
    const ask = async (asked: object) => (await requestFromPhone(asked, address)).data;
    while (sent < until) {
      const wish = oneOf(["look", "name", "give", "give", "give", "give"]);
      if (wish === "look" || !seen)
        seen = selectedTargetFromStatus(await ask({ method: "GET", path: "/status" }));
      else if (wish === "name") seen = selectedTargetFromStatus(await ask(namingOf(playerIn() ?? "")));
      else {
        const { message } = await ask(moneyFor(seen));
        const [, instead] = /^(.+) is named now/.exec(String(message)) ?? [];
        if (!instead) continue;
        seen = instead === "Nobody" ? "" : instead;
        clock.time += 1000;
      }
    }
  }

  /** Players come, go and change places; the game is busy, loads a map, and is closed. */
  async function world(): Promise<void> {
    while (sent < until) {
      const guests = Object.keys(MONEY).filter((name) => name !== "Alice" && chance(70));
      const party = ["Alice", ...guests.sort(() => Math.random() - 0.5)];
      game.state.players = party.map((name, index) => ({ index, name }));
      await sleep(oneOf([1, 50, 100]));
      const goOn = game.answerEvery(oneOf(["usual", "queued", "refused"]));
      if (chance(30)) game.state.players = [];
      await sleep(10);
      goOn();
      if (chance(5)) {
        await closeGame();
        game = await startPracticeGame({ ports: [game.port], endpointFile });
      }
    }
  }

  // The host is started anew ten times.
  for (until = COMMANDS / 10; until <= COMMANDS; until += COMMANDS / 10) {
    const { request } = createBridgeClient({ endpointFile, ports: [game.port], probeWaitMs: PATIENCE_MS });
    const host = createNamedPlayer(request, () => clock.time);
    await Promise.all([page(host), phone(host, "one phone"), phone(host, "another phone"), world()]);
  }
  await closeGame();
  assert.deepEqual(astray, []);
  assert.ok(arrived > sent / 10, `${arrived} of ${sent} have reached somebody`);
});
