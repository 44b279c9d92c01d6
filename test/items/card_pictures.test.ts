import assert from "node:assert/strict";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, test } from "node:test";
import type { Page } from "puppeteer-core";
import { pngSize } from "../../app/features/item_cards/host/png_size.ts";
import { CARD_WIDTH } from "../../app/features/item_cards/shared/card_document.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser, restart } from "../session.ts";

const THORNWICK = codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
const CARD = '[data-field="validatorBulkInput"] .bl4-item-card';
const POPOUT = ".item-card-preview";

let game: PracticeGame | undefined;
after(() => game?.stop());

const { home, page } = await newUser(async ({ endpointFile }) => {
  game = await startPracticeGame({ endpointFile });
});

async function viewCard(page: Page, caption: string): Promise<void> {
  await pastWelcome(page);
  await openPage(page, "Item Validation");
  await page.locator("#validatorBulkInput").fill(THORNWICK);
  await says(page, CARD, caption);
  await page.click(`${CARD} .item-card-view-button`);
  await page.waitForSelector(POPOUT);
}

test("an item has the card that the game draws, and is looked at closely", async () => {
  await viewCard(page, "Game card · standalone stats");
  const width = () => page.$eval(`${POPOUT} img`, (picture) => picture.getBoundingClientRect().width);
  assert.equal(await width(), CARD_WIDTH);
  await page.focus(`${POPOUT} [aria-label="Card zoom"]`);
  await page.keyboard.press("End");
  await says(page, POPOUT, "200%");
  assert.equal(await width(), 2 * CARD_WIDTH);

  await page.keyboard.press("Escape");
  assert.equal(await page.$(POPOUT), null);
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), "View card");
});

test("a card that was shown once is there without the game, and is saved as a picture", async () => {
  // In place of the system's dialog: the user chooses this file.
  const file = join(home.folder, "card.png");
  await writeFile(join(home.folder, "zenity"), `#!/bin/sh\necho '${file}'\n`, { mode: 0o755 });
  Object.assign(home.env, { PATH: `${home.folder}:${process.env.PATH}` });
  await game?.stop();

  const page = await restart();
  await viewCard(page, "Cached game card · previous session");
  await page.locator(`${POPOUT} ::-p-text(Save card screenshot)`).click();
  await says(page, POPOUT, `Saved: ${file}`);
  assert.equal(pngSize(await readFile(file)).width, CARD_WIDTH);
});
