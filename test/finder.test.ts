import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { newHome, startApplication } from "./application.ts";
import { changeLayout, openPage, pastWelcome, says } from "./page_steps.ts";

let page: Page;

before(async () => {
  ({ page } = await startApplication(await newHome()));
  await pastWelcome(page);
});

async function callFinder(): Promise<void> {
  await page.keyboard.down("Control");
  await page.keyboard.press("k");
  await page.keyboard.up("Control");
}

async function find(words: string): Promise<void> {
  // Whoever types elsewhere keeps the key.
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await callFinder();
  await page.keyboard.type(words);
}

const results = () =>
  page.$$eval("#appFinderResults > *", (options) => options.map(({ textContent }) => textContent?.trim()));
const focused = () => page.evaluate(() => document.activeElement?.id);

/** Until the control has the focus, is in sight and marked. */
const isPointedOut = (control: string) =>
  page.waitForFunction(
    (control) => {
      const element = document.querySelector(control);
      if (!element?.checkVisibility() || element !== document.activeElement) return false;
      const { top, bottom } = element.getBoundingClientRect();
      return top > 0 && bottom <= innerHeight && element.closest(".app-finder-flash");
    },
    { timeout: 5000 },
    control,
  );

async function findsEverything(): Promise<void> {
  // In a tab of its own; behind a fold, in the workspace; a choice, named as a whole; a toggle, without a game.
  for (const [words, control] of [
    ["repkit cooldown", "#combatRepairCooldown"],
    ["spawn near", "#boostSpawnAnchor"],
    ["boost scope", '[data-boost-scope="local"]'],
    ["god", "#farmingLab_god_mode"],
  ] as const) {
    await find(words);
    await page.keyboard.press("Enter");
    await isPointedOut(control);
    assert.deepEqual(await results(), []);
  }
}

test("Ctrl+K, a few letters and Enter lead to a control, wherever it is", findsEverything);

test("pages are found by name, and the keys go through the list", async () => {
  await find("serial");
  const found = await results();
  assert.match(found[0] ?? "", /^Serial Converter\s+Items & Loot$/);
  for (const key of ["ArrowDown", "ArrowUp", "ArrowUp", "Escape", "ArrowUp"] as const) {
    await page.keyboard.press(key);
  }
  assert.equal(
    await page.$eval("#appFinderResults .active", ({ id }) => id),
    `appFinderOption-${found.length - 1}`,
  );
  await page.keyboard.press("Escape");
  assert.deepEqual(await results(), []);
  await page.keyboard.press("ArrowDown");
  await page.click("#appFinderOption-0");
  await says(page, ".tab-panel.active .workspace-heading", "Serial Converter");
});

test("finding a button does not press it, however long Enter is held", async () => {
  const button = '[data-action="max_currency"]';
  await page.$eval(button, (button) =>
    button.addEventListener("click", () => button.setAttribute("data-pressed", "")),
  );
  await find("max cash");
  await page.keyboard.down("Enter");
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await isPointedOut(button);
  assert.equal(await page.$("[data-pressed]"), null);
});

test("the key is left to whoever writes, and works from the drawer of a narrow window", async () => {
  await openPage(page, "Damage & Repair Kits");
  await page.focus("#combatRepairMax");
  await callFinder();
  assert.equal(await focused(), "combatRepairMax");

  await page.setViewport({ width: 700, height: 800 });
  await page.click("#workspaceMenuBtn");
  await callFinder();
  await page.waitForFunction(() => !document.querySelector("dialog #workspaceNavigation"));
  assert.equal(await focused(), "appFinderInput");
  await page.setViewport({ width: 1280, height: 820 });
});

test("the classic layout has the same finder, which knows its tabs", async () => {
  await changeLayout(page);
  await findsEverything();
  await find("stations");
  assert.match((await results())[0] ?? "", /^Map Travel\s+Tab$/);
  await page.keyboard.press("Enter");
  await page.waitForSelector("#tab-map-travel.active");
});
