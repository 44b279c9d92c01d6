import assert from "node:assert/strict";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { codeOfText } from "../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { type Home, newHome, startApplication } from "./application.ts";
import { openPage, pastWelcome, says } from "./page_steps.ts";

const THORNWICK = codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
const CARD = '[data-field="validatorBulkInput"] .bl4-item-card';
const POPOUT = ".item-card-preview";

let home: Home;
let game: PracticeGame;
let page: Page;
let saved: string;

before(async () => {
  home = await newHome();
  saved = join(home.folder, "card.png");
  // In place of the system's dialog: the user chooses this file.
  await writeFile(join(home.folder, "zenity"), `#!/bin/sh\necho '${saved}'\n`, { mode: 0o755 });
  Object.assign(home.env, { PATH: `${home.folder}:${process.env.PATH}` });
  game = await startPracticeGame({ endpointFile: home.endpointFile });
});
after(() => game.stop());

async function showCard(): Promise<void> {
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await openPage(page, "Item Validation");
  await page.locator("#validatorBulkInput").fill(THORNWICK);
}

const shownWidth = () => page.$eval(`${POPOUT} img`, (picture) => picture.getBoundingClientRect().width);

test("an item has the card that the game draws, to be looked at closely", async () => {
  await showCard();
  await says(page, CARD, "Game card · standalone stats");
  await page.click(`${CARD} .item-card-view-button`);
  await page.waitForSelector(POPOUT);
  assert.equal(await shownWidth(), 546);
  await page.focus(`${POPOUT} [aria-label="Card zoom"]`);
  await page.keyboard.press("End");
  await says(page, POPOUT, "200%");
  assert.equal(await shownWidth(), 2 * 546);
});

test("the card is saved as a picture", async () => {
  await page.locator(`${POPOUT} ::-p-text(Save card screenshot)`).click();
  await says(page, POPOUT, `Saved: ${saved}`);
  const picture = await readFile(saved);
  assert.equal(picture.toString("latin1", 1, 4), "PNG");
  assert.equal(picture.readUInt32BE(16), 546);
});

test("Escape leads back to where the player was", async () => {
  await page.keyboard.press("Escape");
  assert.equal(await page.$(POPOUT), null);
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), "View card");
});

test("a card that was shown once is there without the game", async () => {
  await game.stop();
  await showCard();
  await says(page, CARD, "Cached game card · previous session");
});
