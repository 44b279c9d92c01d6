import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { openPage, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page } = await newUser(async ({ endpointFile }) => {
    game = await startPracticeGame({ endpointFile });
  }));
});
after(() => game?.stop());

const textOf = (selector: string) => page.$eval(selector, (element) => element.textContent?.trim());

test("the welcome covers the page until it is closed, and stays away when told to", async () => {
  assert.ok(await page.$("#app[inert]"));
  await page.click("#bootWelcomeDontShow");
  await page.click("#bootWelcomeCloseBtn");
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
  assert.ok(await page.$("#app:not([inert])"));
  await page.reload();
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
});

test("a job in the game is in sight on every tab", async () => {
  game.state.status = { itempool_bulk: { active: true, steps_total: 10, steps_done: 4 } };
  await page.click("#statusBtn");
  for (const label of ["Players & Targets", "Activity & Connection", "Credits"]) {
    await openPage(page, label);
    await page.waitForSelector("#zorvBulkProgress", { visible: true });
  }
  assert.deepEqual(
    [await textOf("#zorvBulkTitle"), await textOf("#zorvBulkLabel"), await textOf("#zorvBulkMeta")],
    ["Item Pools", "40%", "4/10"],
  );

  // Items on their way matter more.
  Object.assign(game.state.status, { serial_delivery: { active: true } });
  await page.click("#statusBtn");
  await says(page, "#zorvBulkTitle", "Serial Delivery");

  // As long as it runs, the game is asked more often than every four seconds.
  const polls = () => game.requests.filter(({ path }) => path === "/status").map(({ time }) => time);
  const before = polls().length;
  while (polls().length < before + 3) await new Promise((resolve) => setTimeout(resolve, 50));
  const [first = 0, second = 0] = polls().slice(-2);
  assert.ok(second - first < 4000, `${second - first} ms between two polls`);

  game.state.status = { itempool_bulk: { active: false } };
  await page.waitForSelector("#zorvBulkProgress", { hidden: true });
});

test("the action password is asked for once, sent once, and kept nowhere", async () => {
  await openPage(page, "Activity & Connection");
  game.answerNext("password", "clear_external_log");
  await page.click("#clearBridgeLogBtn");
  await page.waitForSelector("#backpackPasswordDialog[open]");
  await page.keyboard.type("open sesame");
  await page.keyboard.press("Enter");
  await says(page, "#activityOutput", "clear_external_log: Bridge markers cleared.");
  assert.equal(await page.$("#backpackPasswordDialog"), null);

  const commands = game.requests.filter(({ body }) => body.action === "clear_external_log");
  assert.deepEqual(
    commands.map(({ body }) => body.payload),
    [{}, { bulk_loot_password: "open sesame" }],
  );
  const kept = await page.evaluate(() => {
    const { state } = window as unknown as { state: unknown };
    return document.documentElement.outerHTML + JSON.stringify([state, { ...localStorage }]);
  });
  assert.ok(!kept.includes("sesame"));
});

test("the window's opacity follows the slider, and is saved once it rests", async () => {
  await page.click(".workspace-app-menu summary");
  await page.click(".zorv-view-menu summary");
  await page.focus("#viewAppOpacity");
  for (let step = 0; step < 3; step++) await page.keyboard.press("ArrowLeft");
  assert.equal(await textOf("#appOpacityValue"), "97%");
  await page.waitForFunction(async () => (await zorv.getWindowSettings()).opacity === 0.97);
});

test("clicks in one place press nothing that has only just come under the pointer", async () => {
  await page.evaluate(`{
    const cover = document.createElement("dialog");
    cover.innerHTML = '<button style="position: fixed; inset: 0">Below</button><button style="position: fixed; inset: 0">Above</button>';
    const [below, above] = cover.children;
    below.onclick = () => cover.dataset.pressed = "yes";
    above.onclick = () => above.hidden = true;
    document.body.append(cover);
    cover.showModal();
  }`);
  const pressed = () =>
    page.$eval("body > dialog:last-child", ({ dataset }) => (dataset as DOMStringMap).pressed);
  await page.mouse.click(200, 200, { count: 2 });
  await page.mouse.click(200, 200);
  assert.equal(await pressed(), undefined);
  await page.mouse.click(300, 200);
  assert.equal(await pressed(), "yes");
  await page.$eval("body > dialog:last-child", (cover) => cover.remove());
});
