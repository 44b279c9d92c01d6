import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { pngSize } from "../app/features/item_cards/host/picture_size.ts";
import { CARD_WIDTH, ITEM_PLACE } from "../app/features/item_cards/shared/card_document.ts";
import { codeOfText } from "../practice/features/item_codes.ts";
import { startPracticeGame } from "../practice/game.ts";
import { newHome, startApplication } from "./application.ts";
import { answerFileDialogs } from "./file_dialogs.ts";
import { openPage, pastWelcome, says } from "./page_steps.ts";
import { until } from "./until.ts";

const THORNWICK = codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
const TILE = '[data-field="validatorBulkInput"] .bl4-item-card';
const POPOUT = ".item-card-preview";

const home = await newHome();
const game = await startPracticeGame({ endpointFile: home.endpointFile });
after(game.stop);

let page: Page;
before(async () => {
  ({ page } = await startApplication(home));
});

const builtCard = () => page.evaluate((serial) => zorv.nativeItemPreview(serial), THORNWICK);
let drawn: Awaited<ReturnType<typeof builtCard>>;

async function viewCard(caption: string): Promise<void> {
  await pastWelcome(page);
  await openPage(page, "Item Validation");
  await page.locator("#validatorBulkInput").fill(THORNWICK);
  await says(page, TILE, caption);
  await page.click(`${TILE} .item-card-view-button`);
  await page.waitForSelector(POPOUT);
}

test("the game's card of an item is drawn once", async () => {
  drawn = await builtCard();
  assert.ok(drawn.ok, JSON.stringify(drawn));
  assert.equal(drawn.cached, false);
  assert.equal(pngSize(Buffer.from(drawn.image?.base64 ?? "", "base64")).width, CARD_WIDTH);
  assert.deepEqual(await builtCard(), { ...drawn, cached: true });
  const picture = await page.evaluate((serial) => zorv.captureNativeCard({ serial }), THORNWICK);
  assert.deepEqual(picture, drawn.image);
});

test("a player looks at his card as closely as he likes, and is back where he was", async () => {
  await viewCard("Game card · standalone stats");
  const isWide = (width: number) =>
    until(`the card is ${width} px wide`, () =>
      page.$eval(`${POPOUT} img`, (card, width) => card.getBoundingClientRect().width === width, width),
    );
  await isWide(CARD_WIDTH);
  // A list of whole cards would fill the memory.
  await page.waitForSelector(`${POPOUT} img[src^="data:image/png"]`);
  assert.equal(await page.$eval(`${TILE} img`, ({ naturalWidth }) => naturalWidth), ITEM_PLACE.width);
  await page.focus(`${POPOUT} [aria-label="Card zoom"]`);
  await page.keyboard.press("End");
  await says(page, POPOUT, "200%");
  await isWide(2 * CARD_WIDTH);

  await page.keyboard.press("Escape");
  assert.equal(await page.$(POPOUT), null);
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), "View card");
  // Also from there, the key leads on, and from the card itself, which then covers nothing.
  const callFinder = async () => {
    await page.keyboard.down("Control");
    await page.keyboard.press("k");
    await page.keyboard.up("Control");
    assert.equal(await page.evaluate(() => document.activeElement?.id), "appFinderInput");
  };
  await callFinder();
  for (const key of ["Escape", "Enter"] as const) await page.keyboard.press(key);
  await page.waitForSelector(POPOUT);
  await callFinder();
  assert.equal(await page.$(POPOUT), null);
});

test("the card stays when the game and the application have ended, and is saved as a picture", async () => {
  // In place of the system's dialog: the player chooses this file.
  const file = join(home.folder, "card.png");
  const { choose } = await answerFileDialogs(home);
  await choose("");
  await game.stop();

  ({ page } = await startApplication(home));
  assert.deepEqual(await builtCard(), { ...drawn, cached: true, offline: true });
  await viewCard("Cached game card · previous session");
  const save = page.locator(`${POPOUT} ::-p-text(Save card screenshot)`);
  await save.click();
  await page.waitForSelector(`${POPOUT} [role=status]:empty`);
  await choose(file);
  await save.click();
  await says(page, POPOUT, `Saved: ${file}`);
  assert.deepEqual(await readFile(file, "base64"), drawn.ok && drawn.image?.base64);
});
