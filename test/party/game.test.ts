import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { bridgePorts } from "../../app/shared/bridge.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { answered, openPage, says } from "../page_steps.ts";
import { startSession } from "../session.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession(["Alice", "<b>Bob</b>", "Cara"]));
});
after(() => game?.stop());

const summary = (text: string) => says(page, "#bridgeSummary", text);

test("a click in the page reaches the game, and the page shows what it did", async () => {
  await summary("Game connected | Players: 3 | Selected: none | Waiting: 0");
  await openPage(page, "Players & Targets");
  const rows = await page.$$eval("#targetSelect option", (options) => options.map(({ text }) => text));
  assert.deepEqual(rows, ["Choose player", "Me", "<b>Bob</b>", "Cara"]);

  await page.select("#targetSelect", "1|<b>Bob</b>");
  await summary("Selected: <b>Bob</b>");
  const command = game.requests.find(({ body }) => body.action === "set_target_player");
  assert.deepEqual(command?.body, {
    action: "set_target_player",
    payload: { target_player: "1|<b>Bob</b>" },
    timeout: 10,
  });
});

test("a player whom the game refuses is not the named one, and the page says why until the next pick", async () => {
  game.answerNext("refused", "set_target_player");
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player].bad", "The practice game was told to refuse this.");
  const before = game.requests.length;
  await page.click("#kickTargetBtn");
  await answered(page, "The game has not confirmed the named player.");
  assert.deepEqual(
    game.requests.slice(before).filter(({ path }) => path === "/action"),
    [],
  );
  game.answerNext("unknown", "set_target_player");
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player].bad", "The game mod does not know this yet.");
  await page.select("#targetSelect", "0|Alice");
  await says(page, "[data-named-player].ok", "Named player: Me");
  await page.click("#kickTargetBtn");
  await answered(page, "You can't throw yourself out.");
});

test("a game that stops is missed, and found again on another port", async () => {
  await game.stop();
  await summary("Game bridge unavailable");
  await page.waitForSelector("#offlineHelp:not([hidden])");
  game = await startPracticeGame({ ports: bridgePorts(process.env).slice(2) });
  await summary("Game connected | Players: 4");
});
