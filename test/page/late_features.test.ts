import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

let page: Page;
before(async () => {
  ({ page } = await newUser());
});

const isLoaded = () =>
  page.evaluate(() =>
    performance.getEntriesByType("resource").some(({ name }) => name.includes("/late/features/inventory/")),
  );

test("saved items go to the player himself: no list of others is there until their code has come", async () => {
  assert.ok(await page.$("#bookmarkTargetField[hidden]"));
});

test("what is used before its code has come does what it should, once", async () => {
  assert.ok(!(await isLoaded()));
  await page.evaluate(() => {
    document.querySelector<HTMLElement>('[data-workspace-tab="inventory"]')?.click();
    document.querySelector<HTMLElement>("#invSortDirBtn")?.click();
    document.querySelector<HTMLElement>("#invMultiSelectToggle")?.click();
  });
  await says(page, "#invSortDirBtn", "↑");
  assert.ok(await page.$eval("#invMultiSelectToggle", (box) => (box as HTMLInputElement).checked));
  assert.ok(await isLoaded());
});

test("the hoard builder has its enemies, also when the spawner was opened first", async () => {
  await page.evaluate(() =>
    document.querySelector<HTMLElement>('[data-workspace-tab="dev-spawner"]')?.click(),
  );
  await page.waitForSelector("[data-dev-pick]");
  await page.evaluate(() =>
    document.querySelector<HTMLElement>('[data-workspace-tab="hoard-builder"]')?.click(),
  );
  await page.waitForSelector('[data-hoard-pick="Char_Cinderfox"]');
});

const VALIDATOR = "[data-zorv-panel=serial-validator]";

test("a file that is missing is told of, and looked for again with the page", async () => {
  const session = await page.createCDPSession();
  await session.send("Network.enable");
  await session.send("Network.setBlockedURLs", { urls: ["*/late/features/serial_tools/*"] });
  await pastWelcome(page);
  await openPage(page, "Item Validation");
  await says(page, VALIDATOR, "This tool could not be loaded.");

  await session.send("Network.setBlockedURLs", { urls: [] });
  await Promise.all([page.waitForNavigation(), page.click(`${VALIDATOR} .late-missing button`)]);
  await openPage(page, "Item Validation");
  await page.waitForSelector(".late-missing", { hidden: true });
  await page.click("#validatorClearBtn");
  await says(page, "#validatorStatus", "Idle");
});
