import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { asksBeforeClosing, openPage, pressOnceFree, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
  await openPage(page, "Missions & Replay");
  await page.click("[data-mission-view=full]");
});

const press = (button: string) => pressOnceFree(page, button);

const reports = (text: string) => says(page, "#fullProgressOutput", text);

async function leaveStopped(): Promise<void> {
  await press("#fullProgressPreview");
  const step = game.holdNext("full_progress_step");
  await press("#fullProgressStart");
  const endStep = await step;
  await press("#fullProgressStop");
  endStep();
  await reports("Stopped.");
}

test("a full run shows how far it is, is stopped and goes on, and says what the lobby got", async () => {
  const dan = game.state.players.splice(-1);
  await readStatus(page);
  // He joins right before that: the page has not heard of him yet.
  game.state.players.push(...dan);
  await press("#fullProgressPreview");
  await says(page, "#fullProgressLobby", "Dan does not have it.");
  await says(page, "#fullProgressLobby", "Events of past seasons are left out.");
  await page.click("#fullProgressAck");
  await readStatus(page);
  await page.waitForSelector("#fullProgressStart:enabled");
  // What was looked at holds for those who were there: somebody else has to be looked at, too.
  const eve = { index: 4, name: "Eve" };
  game.state.players.push(eve);
  await page.waitForSelector("#fullProgressStart:disabled");
  await says(page, "#fullProgressHint", "Check the lobby first.");
  // Whoever leaves takes nothing with him.
  game.state.players.splice(-2);
  await page.waitForSelector("#fullProgressStart:enabled");
  // Also where the page hears only after the click that somebody has come.
  const tellLate = await game.holdNext("/status");
  game.state.players.push(eve);
  await press("#fullProgressStart");
  await reports("Not sent: the party has changed meanwhile.");
  tellLate();
  game.state.players.splice(-1, 1, ...dan);
  await press("#fullProgressPreview");
  game.answerAfter(20);
  await press("#fullProgressStart");
  await reports("1 / 9 stages finished");
  await asksBeforeClosing(page);
  await press("#fullProgressStop");
  await reports("Stopped.");
  game.answerAfter(0);
  await press("#fullProgressContinue");
  await reports("9 / 9 stages finished");
  await reports("Save and quit normally");
  await says(page, "#fullProgressDetails", "Back to Work, Part 2");
  await says(page, "#fullProgressDetails", "Unavailable");

  // Where the next one is refused, that is no news of it.
  await press("#fullProgressPreview");
  game.answerNext("refused", "full_progress_start");
  await press("#fullProgressStart");
  await reports("told to refuse");
  assert.doesNotMatch(await page.$eval("#fullProgressOutput", (told) => told.textContent ?? ""), /progress/);
});

test("a new run takes the place of a stopped one, once the game has let go of that", async () => {
  await leaveStopped();
  await press("#fullProgressClose");
  await reports("The run is closed.");
  await leaveStopped();

  await page.click("#fullProgressReplaceWork");
  const replace = async (): Promise<unknown[]> => {
    await page.waitForSelector("#fullProgressPreview:enabled");
    await press("#fullProgressPreview");
    await page.waitForSelector("#fullProgressStart:enabled");
    const before = game.requests.length;
    await press("#fullProgressStart");
    await page.waitForSelector("#fullProgressPreview:enabled");
    return game.requests.slice(before).flatMap(({ body }) => body.action ?? []);
  };
  game.answerNext("refused", "full_progress_close");
  assert.deepEqual(await replace(), ["full_progress_status", "full_progress_close"]);
  await reports("told to refuse");
  // What he has left open elsewhere makes room as well.
  game.state.mission_jobs.mission = { id: "left", state: "stopped", index: 0, players: [] };
  assert.deepEqual((await replace()).slice(0, 5), [
    "full_progress_status",
    "full_progress_close",
    "full_progress_status",
    "full_progress_preview",
    "full_progress_start",
  ]);
  await reports("9 / 9 stages finished");
});
