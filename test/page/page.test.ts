import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { openPage, says, tapInHaste, withoutNews } from "../page_steps.ts";
import { newUser } from "../session.ts";
import { until } from "../until.ts";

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
  await withoutNews(page);
  await page.click("#bootWelcomeDontShow");
  await page.click("#bootWelcomeCloseBtn");
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
  assert.ok(await page.$("#app:not([inert])"));
  // As soon as they can be told to stay away: on a busy machine they would be open when all is loaded.
  await page.reload({ waitUntil: "domcontentloaded" });
  await withoutNews(page);
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
});

test("a job in the game is in sight on every tab, and takes no room from it", async () => {
  const room = () => page.$eval(".tab-shell", ({ clientHeight }) => clientHeight);
  const before = await room();
  // With every group open, the sidebar is far longer than the window.
  const lastTool = await page.$eval("#workspaceNavigation", (sidebar) => {
    for (const group of sidebar.querySelectorAll("details")) group.open = true;
    sidebar.scrollTop = sidebar.scrollHeight;
    return sidebar.querySelector("details:last-of-type > :last-child")?.getBoundingClientRect().top;
  });
  game.state.status = { itempool_bulk: { active: true, steps_total: 10, steps_done: 4 } };
  await page.click("#statusBtn");
  await says(page, "#statusFound:popover-open", "Game connected | Players: 4");
  await page.waitForSelector("#zorvBulkProgress", { visible: true });
  const found = await page.$eval("#workspaceNavigation details:last-of-type > :last-child", (tool) => {
    const { left, top, bottom } = tool.getBoundingClientRect();
    return { top, isInSight: tool.contains(document.elementFromPoint(left + 9, bottom - 2)) };
  });
  assert.deepEqual(
    found,
    { top: lastTool, isInSight: true },
    "the sidebar ends above the job, and stays in its place",
  );
  for (const label of ["Players & Targets", "Activity & Connection", "Credits"]) {
    await openPage(page, label);
    await page.waitForSelector("#zorvBulkProgress", { visible: true });
    assert.equal(await room(), before);
  }
  assert.deepEqual(
    [await textOf("#zorvBulkTitle"), await textOf("#zorvBulkLabel"), await textOf("#zorvBulkMeta")],
    ["Item Pools", "40%", "4/10"],
  );

  // Items on their way matter more.
  Object.assign(game.state.status, { serial_delivery: { active: true } });
  await page.$eval("[data-zorv-bridge-refresh]", (refresh) => (refresh as HTMLElement).click());
  await says(page, "#statusOutput", '"serial_delivery"');
  await says(page, "#zorvBulkTitle", "Serial Delivery");

  // As long as it runs, the game is asked more often than every four seconds.
  const polls = () => game.requests.filter(({ path }) => path === "/status").map(({ time }) => time);
  const clicked = polls().length;
  await until("the game is asked often", () => {
    const times = polls().slice(clicked);
    return times.some((time, at) => time - (times[at - 1] ?? 0) < 3000);
  });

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
  await says(page, "#happenings li:first-child", "Bridge markers cleared.");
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
  await page.click("#clearActivityBtn");
  await says(page, "#activityOutput", "Activity starts here.");
});

test("the window's opacity follows the slider, and is saved once it rests", async () => {
  await page.click(".workspace-app-menu summary");
  await page.click(".zorv-view-menu summary");
  await page.focus("#viewAppOpacity");
  for (let step = 0; step < 3; step++) await page.keyboard.press("ArrowLeft");
  assert.equal(await textOf("#appOpacityValue"), "97%");
  await page.waitForFunction(async () => (await zorv.getWindowSettings()).opacity === 0.97);
});

test("a finger that scrolls leaves a slider as it was, and nobody hears of it; one that slides or taps moves it", async () => {
  const devtools = await page.createCDPSession();
  await devtools.send("Emulation.setTouchEmulationEnabled", { enabled: true });
  const slider = await page.waitForSelector("#viewAppOpacity");
  const heard = await page.evaluateHandle(() => {
    const heard: string[] = [];
    for (const type of ["input", "change"]) {
      document.addEventListener(type, ({ target }) => heard.push((target as HTMLInputElement).value));
    }
    return heard;
  });
  const { x, y, width } = (await slider?.boundingBox()) ?? { x: 0, y: 0, width: 0 };
  const swipe = async (right: number, up: number) => {
    const [left, top] = [x + width / 2, y + 8];
    await page.touchscreen.touchStart(left, top);
    for (const part of [0.2, 0.5, 0.8, 1]) {
      await page.touchscreen.touchMove(left + right * part, top - up * part);
    }
    await page.touchscreen.touchEnd();
  };
  await swipe(0, 140);
  assert.equal(await slider?.evaluate((slider) => (slider as HTMLInputElement).value), "97");
  assert.deepEqual(await heard.jsonValue(), []);
  await page.touchscreen.tap(x + 1, y + 8);
  await says(page, "#appOpacityValue", "35%");
  await swipe(width, 0);
  await says(page, "#appOpacityValue", "100%");
  await devtools.detach();
});

/** What reacts to a click, and the event by which it does. Each covers the window. */
const REACTING: readonly [event: string, html: string][] = [
  ["click", "<button class=used>A button</button>"],
  ["click", "<div class=used><b>A row</b></div>"],
  ["dblclick", "<div class=used>A row</div>"],
  ["change", '<label class=used><input type="checkbox"> A box</label>'],
  ["toggle", "<details class=used><summary>A fold</summary></details>"],
];

/** Counts how often it was used. What is above it goes with a click. */
const cover = (html: string, event = "click") =>
  page.evaluate(
    (html, event) => {
      const cover = document.createElement("dialog");
      cover.id = "cover";
      // As if it had been there for long.
      cover.style.animation = "none";
      cover.innerHTML = `<style>#cover > *, #cover summary { position: fixed; inset: 0 }</style>${html}`;
      Object.assign(window, { uses: 0 });
      const used = cover.querySelector<HTMLElement>(".used");
      used?.addEventListener(event, () => {
        Object.assign(window, { uses: (window as unknown as { uses: number }).uses + 1 });
        const row = used.closest<HTMLElement>("[data-row]");
        if (row) row.dataset.row += "1";
        else if (used.localName === "button") used.append("!");
      });
      const above = cover.querySelector<HTMLElement>(".above");
      above?.addEventListener("click", () => above.remove());
      document.body.append(cover);
      cover.showModal();
    },
    html,
    event,
  );
const uses = () => page.evaluate("uses");
const uncover = () => page.$eval("#cover", (cover) => cover.remove());

/** As fast as a hand does it, however slow the machine is. */
async function clickInHaste(x: number, y: number, times: number): Promise<void> {
  const devtools = await page.createCDPSession();
  const start = Date.now() / 1000;
  const send = (type: "mouseMoved" | "mousePressed" | "mouseReleased", ms: number, clickCount = 0) =>
    devtools.send("Input.dispatchMouseEvent", {
      type,
      x,
      y,
      clickCount,
      timestamp: start + ms / 1000,
      button: clickCount ? "left" : "none",
    });
  await send("mouseMoved", 0);
  for (let count = 1; count <= times; count++) {
    await send("mousePressed", 200 * count, count);
    await send("mouseReleased", 200 * count + 50, count);
  }
  await devtools.detach();
}
const doubleClick = (x: number, y: number) => clickInHaste(x, y, 2);

test("clicks in one place do nothing to what has only just come under the pointer", async () => {
  for (const [event, html] of REACTING) {
    await cover(`${html}<button class=above>Above</button>`, event);
    await doubleClick(200, 200);
    assert.equal(await uses(), 0, html);
    await page.mouse.click(300, 200, { count: event === "dblclick" ? 2 : 1 });
    await page.waitForFunction("uses === 1");
    await uncover();
  }
});

test("a list that shows its next row in the same elements loses one row to a double click", async () => {
  await cover('<button class=used data-row="1">Remove</button>');
  await doubleClick(200, 200);
  assert.equal(await uses(), 1);
  await uncover();
});

test("whoever goes on clicking takes out one row after the other, but presses nothing else", async () => {
  await cover('<li data-row="1"><button class=used style="position: fixed; inset: 0">Remove</button></li>');
  await clickInHaste(200, 300, 6);
  assert.equal(await uses(), 2);
  await uncover();
  await cover('<button class=used data-row="1">Give to Bob</button>');
  await clickInHaste(300, 300, 6);
  assert.equal(await uses(), 1);
  await uncover();
});

test("a button that is still the same takes every click, however fast they come", async () => {
  await cover("<button class=used>+</button>");
  for (let click = 0; click < 5; click++) await page.mouse.click(400, 200);
  assert.equal(await uses(), 5);
  await uncover();
});

test("however long Enter is held, it presses a button once, also from a field", async () => {
  await cover("<form><input><button class=used>Spawn</button></form>");
  for (const control of ["input", "button"]) {
    await page.focus(`#cover ${control}`);
    for (let time = 0; time < 5; time++) await page.keyboard.down("Enter");
    await page.keyboard.up("Enter");
  }
  assert.equal(await uses(), 2);
  await uncover();
});

test("a button takes the next click also where an answer has lain over it for a moment", async () => {
  await cover("<button class=used>+</button><p hidden>Done.</p>");
  await page.mouse.click(600, 300);
  for (const hidden of [false, true]) {
    await page.$eval("#cover > p", (answer, hidden) => Object.assign(answer, { hidden }), hidden);
    await page.mouse.move(600, 300);
  }
  await page.mouse.click(600, 300);
  assert.equal(await uses(), 2);
  await uncover();
});

test("a finger presses whatever it comes down on", async () => {
  await cover('<button style="left: 50%">Beside</button><button class=used style="right: 50%">Used</button>');
  for (const x of [1000, 200]) await page.touchscreen.tap(x, 200);
  await page.waitForFunction("uses === 1");
  await uncover();
});

test("a finger that corrects itself at once presses what is right beside its last place", async () => {
  await cover('<button style="left: 50%">Me</button><button class=used style="right: 50%">Bob</button>');
  const middle = await page.evaluate(() => innerWidth / 2);
  await tapInHaste(page, { x: middle + 4, y: 200 }, { x: middle - 4, y: 200 });
  await page.waitForFunction("uses === 1");
  await uncover();
});

test("a finger presses nothing that has opened only just before, but what it has aimed at", async () => {
  // It goes on opening until the story says otherwise.
  await cover('<button class="used send" style="animation: arrives 1h paused">Send to Bob</button>');
  await page.touchscreen.tap(1000, 200);
  assert.equal(await uses(), 0);
  await page.$eval("#cover > .send", (send) => {
    for (const opening of send.getAnimations()) opening.startTime = performance.now() - 350;
  });
  await page.touchscreen.tap(200, 200);
  await page.waitForFunction("uses === 1");
  await uncover();
});

test("a finger on its way to one button does not press the one that the page scrolls there for an answer", async () => {
  const button = (attributes: string) => `<button ${attributes} style="display: block; height: 150px">`;
  await cover(`<div data-answers style="height: 300px; overflow: auto">
    ${button('data-action="devperk_2"')}Pressed</button>${button("")}Meant</button>${button("class=used")}Other</button>
    <p class="line answer"></p></div>`);
  await tapInHaste(page, { x: 20, y: 75 }, { x: 20, y: 200 });
  assert.equal(await page.evaluate(() => document.elementFromPoint(20, 200)?.className), "used");
  assert.equal(await uses(), 0);
  await uncover();
});

test("a tap does not press the button that it makes show, but a click does", async () => {
  const show = () =>
    cover(`<style>
      #cover summary { left: 50% }
      #cover summary:not(:hover) > button { pointer-events: none }
    </style>
    <details><summary><button class=used style="width: 100%; height: 100%">Seldom wanted</button></summary></details>`);
  await page.mouse.move(100, 200);
  await show();
  await page.touchscreen.tap(1000, 200);
  await page.waitForSelector("#cover > details[open]");
  assert.equal(await uses(), 0);
  await uncover();
  await show();
  await page.mouse.click(1000, 400);
  assert.equal(await uses(), 1);
  await uncover();
});
