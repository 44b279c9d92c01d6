import assert from "node:assert/strict";
import { after, test } from "node:test";
import { type PracticeGame, startPracticeGame } from "../../../practice/game.ts";
import { PATIENCE_MS } from "../../../test/until.ts";
import { createBridgeClient } from "./bridge_client.ts";
import type { RequestBridge } from "./bridge_requests.ts";
import { createTwoAims } from "./two_aims.ts";

const games: PracticeGame[] = [];
after(() => Promise.all(games.map(({ stop }) => stop())));

/** One side's way to the game. */
const sideOf = (request: RequestBridge) => {
  const command = async (action: string, payload: object = {}) => {
    const { data } = await request({
      method: "POST",
      path: "/action",
      payload: { action, payload, timeout: 5 },
    });
    return data;
  };
  return {
    command,
    name: (player: string) => command("set_target_player", { target_player: player }),
    /** Whom a command reaches that is for the named player. */
    reach: async () => (await command("read_equipped_serials")).reading,
    named: async () => (await request({ path: "/status" })).data.selected_player,
    request,
  };
};

async function startGame() {
  const game = await startPracticeGame({ ports: [0] });
  games.push(game);
  // Whoever finds no game in time sends nothing, which is no matter of the aims.
  const { request } = createBridgeClient({
    ...{ ports: [game.port], endpointFile: "" },
    probeWaitMs: PATIENCE_MS,
  });
  const { requestFromPage, requestFromPhone } = createTwoAims(request);
  return { game, pc: sideOf(requestFromPage), phone: sideOf(requestFromPhone) };
}

test("the PC and the phone have a named player each", async () => {
  const { game, pc, phone } = await startGame();
  await pc.name("1|Bob");
  assert.equal(await phone.named(), "Bob", "until it names somebody itself");
  assert.equal((await phone.name("2|Cara")).selected_player, "Cara");
  game.answerAfter(2);
  const sides = Array.from({ length: 5 }, async () => {
    // More at once would wait longer for their turn than a phone does, where the machine is slow.
    for (let round = 0; round < 5; round++) {
      assert.deepEqual(await Promise.all([pc.named(), phone.named()]), ["Bob", "Cara"]);
      assert.deepEqual(await Promise.all([pc.reach(), phone.reach(), pc.reach()]), ["Bob", "Cara", "Bob"]);
    }
  });
  await Promise.all(sides);
  await pc.name("3|Dan");
  assert.deepEqual(
    [await phone.reach(), await pc.reach(), game.state.selected_player],
    ["Cara", "Dan", "Dan"],
  );
});

test("the phone reaches whom it was shown, also when the PC names another one meanwhile", async () => {
  const { pc, phone } = await startGame();
  await pc.name("1|Bob");
  await phone.named();
  await pc.name("2|Cara");
  assert.deepEqual([await phone.reach(), await pc.reach()], ["Bob", "Cara"]);
});

test("a player whom the game calls otherwise than its party does is found all the same", async () => {
  const { game, pc, phone } = await startGame();
  await pc.name("1|Bob");
  game.state.status = { selected_player: "Bob (guest)" };
  assert.equal(await phone.named(), "Bob (guest)");
  assert.deepEqual([await phone.reach(), await pc.reach()], ["Bob", "Bob"]);
});

test("a command that the game has put off still reaches the one whom it was for", async () => {
  const { game, pc, phone } = await startGame();
  await pc.name("1|Bob");
  await phone.name("2|Cara");
  const outcome = async (reply: Record<string, unknown>) => {
    const path = String(reply.result_url);
    for (;;) {
      const { data } = await pc.request({ path });
      if (data.state === "completed") return (data.result as { reading?: string }).reading;
    }
  };
  game.answerNext("queued", "read_equipped_serials");
  const putOff = await phone.command("read_equipped_serials");
  assert.equal(await pc.reach(), "Bob");
  assert.equal(await outcome(putOff), "Cara");

  game.answerNext("queued", "read_equipped_serials");
  const pcs = await pc.command("read_equipped_serials");
  const [reached, phones] = await Promise.all([outcome(pcs), phone.reach()]);
  assert.deepEqual([reached, phones], ["Bob", "Cara"]);
});

test("while the game keeps the phone's player, no command of the PC's reaches him", async () => {
  const { game, pc, phone } = await startGame();
  await pc.name("1|Bob");
  await phone.name("2|Cara");
  assert.equal(await pc.reach(), "Bob");
  game.answerNext("usual", "set_target_player");
  game.answerNext("refused", "set_target_player");
  assert.equal(await phone.reach(), "Cara");
  game.answerNext("refused", "set_target_player");
  const { ok, message } = await pc.command("read_equipped_serials");
  assert.equal(ok, false);
  assert.match(String(message), /^The game has not named Bob, so nothing was sent: /);
  assert.equal(await pc.named(), "Bob");
  assert.equal(await pc.reach(), "Bob");
});

test("nobody takes the place of a player who has left", async () => {
  const { game, pc, phone } = await startGame();
  await phone.name("1|Bob");
  game.state.players = game.state.players.filter(({ name }) => name !== "Bob");
  assert.equal(await phone.named(), "");
  assert.match(String((await phone.command("max_currency")).message), /^Bob has left the party\./);
  await pc.name("Dan");
  assert.equal(await phone.named(), "Dan");
  assert.equal(await phone.reach(), "Dan");
});

test("what stops something waits for nobody", async () => {
  const { game, pc, phone } = await startGame();
  const letGo = game.holdNext("max_currency");
  const long = pc.command("max_currency");
  const goOn = await letGo;
  const waiting = phone.command("max_currency");
  await phone.command("hoard_stop");
  goOn();
  await Promise.all([long, waiting]);
});
