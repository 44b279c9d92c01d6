import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import type { Home } from "../application.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";
import { until } from "../until.ts";

const thornwick = (seed: number) => codeOfText(`13, 0, 1, 50| 2, ${seed}|| {1} {2} {3} {4} {5}|`);
const CARDS = '[data-field="validatorBulkInput"]';

let home: Home;
let page: Page;
/** It comes late. */
let game: PracticeGame | undefined;
before(async () => {
  ({ home, page } = await newUser());
  await pastWelcome(page);
});
after(() => game?.stop());

const POPOUT = ".item-card-preview";
const tileOf = (code: string) => `${CARDS} [title=${JSON.stringify(code)}]`;
async function openCard(code: string): Promise<void> {
  await type("#validatorBulkInput", code);
  await page.locator(`${tileOf(code)} .item-card-view-button`).click();
  await page.waitForSelector(`${POPOUT}[data-preview-mode=pinned]`);
}

const type = (field: string, text: string) => page.locator(field).fill(text);
const cardsReach = (count: number) =>
  page.waitForFunction(
    (tiles, count) => document.querySelectorAll(tiles).length === count,
    {},
    `${CARDS} .saved-item-card`,
    count,
  );

test("whoever converts an item sees what it is, and why there is no picture of it", async () => {
  await openPage(page, "Serial Converter");
  await type("#serialToolsInput", "13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
  const card = '[data-field="serialToolsSerialized"] [data-rarity="legendary"]';
  for (const known of ["Bolted Weighty Thornwick", "SMG", "Lvl 50", "7,200", "Vladof"]) {
    await says(page, card, known);
  }
  await says(page, "#cardRefusal:not([hidden])", "Open a supported BL4 game session to generate item cards.");

  // What lies above it would jump if it went with this card, and came again with the next one.
  const stays = page.evaluate(
    () =>
      new Promise((resolve) => {
        const look = () =>
          document.querySelector("[data-refused-card]") ??
          resolve(document.getElementById("cardRefusal")?.checkVisibility());
        new MutationObserver(look).observe(document.body, { childList: true, subtree: true });
      }),
  );
  await type("#serialToolsInput", "13, 0, 1, 50| 2, 1755|| {1} {2} {3} {4} {5}|");
  assert.equal(await stays, true);
});

test("a pasted list shows its items, and what is wrong with a code", async () => {
  await openPage(page, "Item Validation");
  await type("#validatorBulkInput", `${thornwick(1)}\n\`${thornwick(2)}\` @Ugr\n${thornwick(1)}`);
  await says(page, `${CARDS} summary`, "Item cards (3)");
  await cardsReach(2);
  await says(page, `${CARDS} .code-card:last-child`, "This item code ends too early");
});

test("the game's own cards come as soon as it runs", async () => {
  game = await startPracticeGame({ endpointFile: home.endpointFile });
  // The first card starts a browser.
  await page.waitForSelector(`${CARDS} img[alt="Bolted Weighty Thornwick"]`);
  await says(page, CARDS, "Game card · standalone stats");
});

test("what the game refuses is said once for all cards, and goes with its reason", async () => {
  assert.ok(game);
  const { players } = game.state;
  game.state.card_export.refusal = "New game cards require a solo session";
  await type("#validatorBulkInput", `${thornwick(201)}\n${thornwick(202)}`);
  await says(page, "#cardRefusal:not([hidden])", "Update the game mod and restart BL4");
  const texts = await page.$$eval(`${CARDS} .bl4-item-card`, (cards) =>
    cards.map((card) => card.textContent),
  );
  assert.doesNotMatch(texts.join(), /Update/);

  game.state.card_export.refusal = "";
  game.state.players = players.slice(0, 1);
  await page.waitForSelector("#cardRefusal", { hidden: true });
  await page.waitForSelector(`${CARDS} .code-card:last-child img`);
});

test("a card that the game fails to build comes later, and until then it is read in words", async () => {
  assert.ok(game);
  const { card_export } = game.state;
  card_export.refusal = "The game is busy.";
  await openCard(thornwick(301));
  for (const told of ["Brambles", "It was only ever pruned once.", "The game is busy."]) {
    await says(page, POPOUT, told);
  }
  await until("its type, its fire rate and its element have their pictures", () =>
    page.$$eval(`${POPOUT} img`, (icons) => icons.filter(({ naturalWidth }) => naturalWidth).length === 3),
  );
  card_export.refusal = "";
  await page.waitForSelector(`${POPOUT} img[alt="Bolted Weighty Thornwick"]`);
  await page.keyboard.press("Escape");
});

test("a card that the game puts off is asked for once", async () => {
  assert.ok(game);
  game.answerNext("queued", "native_card_preview");
  const code = thornwick(302);
  await type("#validatorBulkInput", code);
  await page.waitForSelector(`${tileOf(code)} .item-card-thumbnail`);
  const asked = game.requests.filter(({ body }) => recordOf(body.payload).serial === code);
  assert.equal(asked.length, 1);
});

test("in a list as well, a card says what it is, and has its other layout", async () => {
  assert.ok(game);
  const row = {
    label: "Brambles",
    value: "More thorns",
    description: "",
    image: "",
    comparison: "",
    ident: "",
  };
  game.state.card_export.more = { primary_stat_entries: Array(30).fill(row) };
  await openCard(thornwick(303));
  await says(page, POPOUT, "Game card · standalone stats · expanded layout");
  await page.locator(`${POPOUT} ::-p-text(Compact layout)`).click();
  await page.waitForSelector(`${POPOUT} ::-p-text(Expanded layout)`);
  await page.keyboard.press("Escape");
  game.state.card_export.more = {};
});

test("a long list comes in parts, and only what is near is drawn", async () => {
  const codes = Array.from({ length: 95 }, (_, seed) => thornwick(seed));
  await type("#validatorBulkInput", codes.join("\n"));
  for (const count of [40, 80, 95]) {
    await cardsReach(count);
    const more = await page.$(`${CARDS} .serial-card-grid > button`);
    assert.equal(more !== null, count < 95);
    await more?.evaluate((button) => (button as HTMLElement).click());
  }
  const last = `${CARDS} .code-card:nth-child(n + 85)`;
  await page.waitForSelector(`${CARDS} .item-card-thumbnail`);
  assert.equal(await page.$(`${last} .item-card-thumbnail`), null);
  await page.$eval(`${CARDS} .code-card:last-child`, (tile) => tile.scrollIntoView());
  await page.waitForSelector(`${last} .item-card-thumbnail`);

  await page.click("#validatorClearBtn");
  await page.waitForSelector(CARDS, { hidden: true });
});
