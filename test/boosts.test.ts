import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { backpackFor } from "../practice/features/items.ts";
import type { PracticeGame } from "../practice/game.ts";
import { openPage, says } from "./page_steps.ts";
import { startSession } from "./session.ts";

let page: Page;
let game: PracticeGame;

/** While the game's time stands still, what it has queued stays there. */
let stoppedAt = 0;

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob", "Cara"], () => stoppedAt || Date.now()));
});

/** The commands that reach the game while something is done, by name. */
async function sentDuring(run: () => Promise<unknown>): Promise<string[]> {
  const commands = () =>
    game.requests.filter(({ path }) => path === "/action").map(({ body }) => body.action);
  const before = commands().length;
  await run();
  return commands().slice(before).map(String);
}

const choose = (panel: string, value: string) =>
  page.select(`[data-zorv-panel="${panel}"] > .workspace-inline-target select`, value);

const answer = (text: string) => says(page, "#boostOutput", text);

test("a boost for everybody names one player after the other, and counts", async () => {
  await openPage(page, "Currency & Vault Keys");
  await choose("boost-currency", "scope:all");
  const sent = await sentDuring(async () => {
    await page.click('[data-action="max_currency"]');
    await answer("max_currency finished for All players: 3 ok, 0 failed.");
  });
  assert.deepEqual(sent, Array(3).fill(["set_target_player", "max_currency"]).flat());
  const cash = ["Alice", "Bob", "Cara"].map((name) => game.state.characters.get(name)?.currencies.Cash);
  assert.deepEqual(cash, Array(3).fill(2_147_483_647));
});

test("a run follows who changes slot, and passes over who leaves", async () => {
  const { players } = game.state;
  const sent = await sentDuring(async () => {
    const held = game.holdNext("max_eridium");
    await page.click('[data-action="max_eridium"]');
    const goOn = await held;
    game.state.players = [
      { index: 0, name: "Alice" },
      { index: 1, name: "Cara" },
    ];
    await page.click("#statusBtn");
    await says(page, "#liveSummary", "2 players");
    goOn();
    await answer("max_eridium finished for All players: 2 ok, 1 failed.");
  });
  assert.equal(sent.filter((action) => action === "max_eridium").length, 2);
  const named = game.requests.findLast(({ body }) => body.action === "set_target_player");
  assert.deepEqual(named?.body.payload, { target_player: "1|Cara" });
  game.state.players = players;
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "3 players");
});

test("a run ends before the next player when the user says so, or names somebody", async () => {
  const stops: [string, () => Promise<unknown>][] = [
    ["Cancelled.", () => page.click("#boostCancelBtn")],
    [
      "Cancelled — named player changed while scoped boost was running.",
      () => page.select("#targetSelect", "2|Cara"),
    ],
  ];
  for (const [reason, stop] of stops) {
    await choose("boost-currency", "scope:all");
    const sent = await sentDuring(async () => {
      const held = game.holdNext("max_eridium");
      await page.click('[data-action="max_eridium"]');
      const goOn = await held;
      await stop();
      goOn();
      await answer(reason);
      await answer("max_eridium cancelled for All players after 0 ok, 0 failed.");
    });
    assert.equal(sent.filter((action) => action === "max_eridium").length, 1, reason);
    assert.ok(await page.$("#boostCancelBtn:disabled"));
  }
});

test("while the game has not confirmed the named player, nothing is sent for him", async () => {
  await openPage(page, "Players & Targets");
  stoppedAt = Date.now();
  game.answerNext("queued", "set_target_player");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].bad", "The named player selection is queued.");
  const sent = await sentDuring(async () => {
    for (const button of ["#kickTargetBtn", "#setLevelBtn", "#mayhemBoostBtn", '[data-action="devperk_1"]']) {
      await page.$eval("#boostOutput", (pane) => {
        pane.textContent = "";
      });
      await page.$eval(button, (button) => (button as HTMLElement).click());
      await answer("The game has not confirmed the named player.");
    }
  });
  assert.deepEqual(sent, []);
  // Now the game runs it, and the next status says so.
  stoppedAt = 0;
  await says(page, "[data-named-player].ok", "Named player: 1 | Bob");
});

test("why the host could not be named is told where the boost is", async () => {
  await page.click('[data-boost-scope="local"]');
  game.answerNext("refused", "set_target_player");
  const sent = await sentDuring(async () => {
    await page.$eval('[data-action="max_sdu"]', (button) => (button as HTMLElement).click());
    await answer("The practice game was told to refuse this.");
  });
  assert.deepEqual(sent, ["set_target_player"]);
});

test("a backpack is emptied only once its items are known, and they can be given back", async () => {
  await openPage(page, "Party & Chaos");
  await choose("streamer-chaos", "scope:all");
  // An older mod would still tell it in two parts.
  for (const part of ["read_inventory", "read_backpack_serials"]) game.answerNext("refused", part);
  await page.click('[data-action="chaos_empty_backpack"]');
  await answer("chaos_empty_backpack finished for All players: 2 ok, 1 failed.");
  await answer("0 | Alice: FAILED — The backpack could not be read first");
  const { backpacks, deleted_items } = game.state;
  assert.deepEqual(
    ["Alice", "Bob", "Cara"].map((name) => backpacks.get(name)),
    [undefined, [], []],
  );
  const items = backpackFor("Bob", 24);
  assert.deepEqual(deleted_items.get("Bob"), items);

  await choose("streamer-chaos", "player:1|Bob");
  await says(page, "#devTargetSummary", "Party action target: Named player | 1 | Bob");
  await page.click('[data-action="chaos_undo_empty_backpack"]');
  await says(page, "#deletedBackpackStatus", "24 item(s) from 1 player(s) — Cara (24).");
  assert.deepEqual(game.state.backpacks.get("Bob"), items);
});

test("Max All is one command for all of them", async () => {
  await openPage(page, "Levels, XP & Skills");
  await choose("boost-max-all", "scope:nonhost");
  const sent = await sentDuring(async () => {
    await page.click('[data-action="max_all"]');
    await answer('"ok_count": 2');
  });
  assert.deepEqual(sent, ["max_all"]);
  assert.deepEqual(game.requests.findLast(({ body }) => body.action === "max_all")?.body, {
    action: "max_all",
    payload: { party_indices: [1, 2] },
    timeout: 85,
  });

  // It ends a run over several players, whose last words must not hide its answer.
  const held = game.holdNext("max_sdu");
  await page.$eval('[data-action="max_sdu"]', (button) => (button as HTMLElement).click());
  const goOn = await held;
  await page.click('[data-action="max_all"]');
  await answer('"ok_count": 2');
  goOn();
  await says(page, "#activityOutput", "max_sdu cancelled for Other players after 0 ok, 0 failed.");
  await answer('"ok_count": 2');
  assert.ok(await page.$("#boostCancelBtn:disabled"));
});
