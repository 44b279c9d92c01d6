import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, openPage } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob"]));
  await openPage(page, "Unlocks & Capacity");
});

const line = (text: string) => answered(page, text);
const sizesOf = (name: string) => game.state.capacities.get(name);

/** The tick that is due, as the page keeps it. */
const dueTick = () =>
  page.evaluate(() => (window as unknown as { state: Record<string, unknown> }).state.autoInventoryTimer);

test("automatic sizing reaches who comes later, and ends with the click that ends it", async () => {
  await page.click("#autoInventorySizes");
  await line("Backpack 999, bank 1500 for Alice, Bob.");
  // Half a number is no size.
  await page.click("#backpackSize", { count: 3 });
  await page.keyboard.type("3");
  game.state.players.push({ index: 2, name: "Cara" });
  await line("Backpack 999, bank 1500 for Cara.");
  await page.keyboard.type("00");
  await page.keyboard.press("Tab");
  await page.keyboard.type("80");
  await page.keyboard.press("Tab");
  await line("Backpack 300, bank 80 for Alice, Bob, Cara.");

  // The game is still at it when the player has had enough.
  const goOn = await game.holdNext("auto_inventory_sizes");
  await page.click("#autoInventorySizes");
  await line("Auto inventory disabled.");
  const lastOne = game.holdNext("auto_inventory_sizes");
  goOn();
  (await lastOne)();
  const sent = game.requests.filter(({ body }) => body.action === "auto_inventory_sizes");
  const sizes = { backpack_size: 300, bank_size: 80 };
  assert.deepEqual(
    sent.slice(-2).map(({ body }) => body.payload),
    [true, false].map((enabled) => ({ enabled, ...sizes })),
  );
  assert.equal(await dueTick(), null);
  await line("Auto inventory disabled.");
});

test("sizes are set for the chosen players, or for all", async () => {
  await page.select('[data-zorv-panel="boost-scope"] select', "scope:nonhost");
  await page.locator("#backpackSize").fill("");
  await page.locator("#bankSize").fill("5000000");
  await page.click("#setInventorySelectedBtn");
  await line("Done for Bob, Cara.");
  assert.equal(sizesOf("Alice")?.bank_size, 80);
  assert.deepEqual(sizesOf("Bob"), { backpack_size: 999, bank_size: 999_999 });
  const shown = await page.$$eval("#backpackSize, #bankSize", (fields) =>
    fields.map((field) => (field as HTMLInputElement).value),
  );
  assert.deepEqual(shown, ["999", "999999"]);

  await page.locator("#backpackSize").fill("200");
  await page.click("#setInventoryAllBtn");
  await line("Backpack 200, bank 999999 for Alice, Bob, Cara.");
});

test("a game that is away is waited for, and the log says so once", async () => {
  await game.stop();
  await page.click("#autoInventorySizes");
  await line("Bridge offline / waiting for players");
  const first = await dueTick();
  await until("the next tick is due", async () => (await dueTick()) !== first);
  // What the panel shows of it comes a moment later.
  const log = await page.evaluate(
    () => (window as unknown as { state: { activity: string[] } }).state.activity,
  );
  assert.equal(log.filter((line) => line.includes("Bridge offline / waiting for players")).length, 1);
});
