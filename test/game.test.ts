import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import { BRIDGE_PORTS } from "../app/shared/bridge.ts";
import { startPracticeGame } from "../practice/game.ts";
import { type Application, type Home, newHome, startApplication } from "./application.ts";
import { pastWelcome, says } from "./page_steps.ts";

let home: Home;
let application: Application;
let game: Awaited<ReturnType<typeof startPracticeGame>>;

before(async () => {
  home = await newHome();
  game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", "<b>Bob</b>", "Cara"] });
  application = await startApplication(home);
  await pastWelcome(application.page);
});
after(async () => {
  await game?.stop();
  await home?.remove();
});

const summary = (text: string) => says(application.page, "#bridgeSummary", text);

test("a click in the page reaches the game, and the page shows what it did", async () => {
  const { page } = application;
  await summary("Game connected | Players: 3 | Selected: none | Waiting: 0");
  const rows = await page.$$eval("#partyList .name", (names) => names.map((name) => name.textContent));
  assert.deepEqual(rows, ["Alice", "<b>Bob</b>", "Cara"]);

  await page.locator("#partyList li:nth-child(2) button").click();
  await summary("Selected: <b>Bob</b>");
  const command = game.requests.find(({ path }) => path === "/action");
  assert.deepEqual(command?.body, {
    action: "set_target_player",
    payload: { target_player: "1|<b>Bob</b>" },
    timeout: 10,
  });
});

test("a refused command says why, and the buttons work again", async () => {
  const { page } = application;
  game.answerNext("refused", "set_target_player");
  await page.locator("#partyList li:nth-child(3) button").click();
  await page.waitForSelector("#targetSummary.bad");
  await page.waitForFunction(() => document.querySelectorAll("#partyList button:enabled").length === 2);
});

test("a game that stops is missed, and found again on another port", async () => {
  await game.stop();
  await summary("Game bridge unavailable");
  await application.page.waitForSelector("#offlineHelp:not([hidden])");
  game = await startPracticeGame({ ports: BRIDGE_PORTS.slice(2) });
  await summary("Game connected | Players: 4");
});
