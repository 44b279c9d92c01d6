import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

const thornwick = (seed: number) => codeOfText(`13, 0, 1, 50| 2, ${seed}|| {1} {2} {3} {4} {5}|`);
const CARDS = '[data-field="validatorBulkInput"]';

let page: Page;
before(async () => {
  ({ page } = await newUser());
  await pastWelcome(page);
});

const type = (field: string, text: string) => page.locator(field).fill(text);
const cardsReach = (count: number) =>
  page.waitForFunction(
    (tiles, count) => document.querySelectorAll(tiles).length === count,
    {},
    `${CARDS} .bl4-item-card`,
    count,
  );

test("whoever converts an item sees what it is", async () => {
  await openPage(page, "Serial Converter");
  await type("#serialToolsInput", "13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
  const card = '[data-field="serialToolsSerialized"] [data-rarity="legendary"]';
  for (const known of ["Bolted Weighty Thornwick", "SMG", "Lvl 50", "7,200", "Vladof"]) {
    await says(page, card, known);
  }
});

test("a pasted list shows its items, and what is wrong with a code", async () => {
  await openPage(page, "Item Validation");
  await type("#validatorBulkInput", `${thornwick(1)}\n\`${thornwick(2)}\` @Ugr\n${thornwick(1)}`);
  await says(page, `${CARDS} summary`, "Item cards (3)");
  await cardsReach(2);
  await says(page, `${CARDS} .serial-card-note`, "This item code ends too early");
});

test("a long list comes in parts", async () => {
  const codes = Array.from({ length: 95 }, (_, seed) => thornwick(seed));
  await type("#validatorBulkInput", codes.join("\n"));
  for (const count of [40, 80, 95]) {
    await cardsReach(count);
    const more = await page.$(`${CARDS} button`);
    assert.equal(more !== null, count < 95);
    await more?.click();
  }
  await page.click("#validatorClearBtn");
  await page.waitForSelector(CARDS, { hidden: true });
});
