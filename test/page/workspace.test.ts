import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { changeLayout, openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

let page: Page;

before(async () => {
  ({ page } = await newUser());
  await pastWelcome(page);
});

const heading = (text: string) => says(page, ".tab-panel.active .workspace-heading", text);

const shownPanels = () =>
  page.$$eval("[data-zorv-panel]", (panels) =>
    panels
      .filter((panel) => panel.checkVisibility())
      .map((panel) => panel.getAttribute("data-zorv-panel"))
      .sort(),
  );

const openGroups = () =>
  page.$$eval("#workspaceNavigation details[open] summary", (groups) =>
    groups.map((group) => group.textContent?.trim()),
  );

test("a new user begins on Home, with every tool two or three clicks away", async () => {
  await heading("Home");
  assert.equal(await page.$$eval("#workspaceNavigation details", (groups) => groups.length), 7);
  assert.deepEqual(await openGroups(), []);
  assert.deepEqual(await shownPanels(), ["boost-essentials"]);

  // From the card of items to whoever is to get them.
  await page.click(".workspace-home-grid section:nth-child(3) summary");
  await page.click('.workspace-home-grid [data-workspace-section="vendors"]');
  await heading("Chests & Vendors");
  await page.click("#workspaceBackBtn");
  await page.click('.workspace-home-grid [data-workspace-section="rewards"]');
  await heading("Give Items by Serial");
  assert.deepEqual(await openGroups(), ["Items & Loot"]);
});

test("a page shows its own panels alone, and Back returns to where one was", async () => {
  await openPage(page, "Levels, XP & Skills");
  assert.deepEqual(await shownPanels(), ["boost-combat-xp", "boost-levels", "boost-max-all", "boost-scope"]);
  await page.$eval("[data-open-panel=boost-late-join]", (shortcut) => (shortcut as HTMLElement).click());
  await heading("Experimental Character Tools");
  await page.click("#workspaceBackBtn");
  await heading("Levels, XP & Skills");
  await page.click("#workspaceBackBtn");
  await heading("Give Items by Serial");
  await page.click("#workspaceBackBtn");
  await heading("Home");
  assert.ok(await page.$("#workspaceBackBtn:disabled"));
  assert.deepEqual(await openGroups(), []);
});

test("each field has a name for whoever has the page read aloud", async () => {
  const nameless = await page.$$eval(".app :is(input, select, textarea):not([aria-labelledby])", (fields) =>
    (fields as HTMLInputElement[])
      .filter(({ labels, ariaLabel }) => !labels?.length && !ariaLabel)
      .map(({ id }) => id),
  );
  assert.deepEqual(nameless, []);
});

test("whoever has typed something is asked before the layout changes, and may stay", async () => {
  await openPage(page, "Give Items by Serial");
  await page.type("#boostSerialText", "@Ug");
  await page.click(".workspace-app-menu summary");
  await page.click(".workspace-mode-button");
  await says(page, "#confirmText", "What you have typed is not kept.");
  await page.keyboard.press("Escape");
  await page.waitForFunction(() => !document.querySelector("dialog[open]"));
  // The menu has asked, and is still there.
  await page.waitForSelector(".workspace-app-menu[open] .workspace-mode-button:focus");
  await page.keyboard.press("Escape");
  assert.equal(await page.$eval("#boostSerialText", (field) => (field as HTMLTextAreaElement).value), "@Ug");
  await page.click("#boostSerialText", { count: 3 });
  await page.keyboard.press("Delete");
  await page.click("#workspaceBackBtn");
});

test("a narrow window has the sidebar in a drawer, however that is closed", async () => {
  const isInDrawer = () =>
    page.$eval("#workspaceNavigation", (sidebar) => sidebar.closest("dialog") !== null);
  const isOpen = () => page.$eval("#workspaceMenuBtn", (button) => button.ariaExpanded === "true");
  const states: boolean[][] = [];
  const look = async () => states.push([await isInDrawer(), await isOpen()]);
  await page.setViewport({ width: 700, height: 800 });
  for (const close of [
    () => openPage(page, "Credits"),
    () => page.keyboard.press("Escape"),
    () => page.mouse.click(650, 400),
    () => page.setViewport({ width: 1280, height: 820 }),
  ]) {
    await page.click("#workspaceMenuBtn");
    await look();
    await close();
    // The sidebar goes back a moment after the drawer has closed.
    await page.waitForSelector("#workspaceShell > #workspaceNavigation");
    await look();
  }
  const [opened, closed] = [
    [true, true],
    [false, false],
  ];
  assert.deepEqual(states, [opened, closed, opened, closed, opened, closed, opened, closed]);
});

test("the classic layout is one click away, and so is the way back", async () => {
  await changeLayout(page);
  const offered = await page.$$eval(".tab-bar button:not([hidden])", (tabs) =>
    tabs.map((tab) => tab.dataset.tab ?? ""),
  );
  assert.ok(offered.length > 3);
  for (const tab of offered) {
    // The bar scrolls the next tab to where the last one was, and nobody means it who goes on clicking there.
    await page.mouse.move(0, 0);
    await page.click(`[data-tab="${tab}"]`);
    const tabs = await page.$$eval(".panel", (panels) =>
      panels.filter((panel) => panel.checkVisibility()).map((panel) => panel.closest(".tab-panel")?.id),
    );
    assert.deepEqual([...new Set(tabs)], [`tab-${tab}`]);
  }
  assert.equal(await page.$eval("#workspaceNavigation", (sidebar) => sidebar.checkVisibility()), false);
  await changeLayout(page);
  await heading("Home");
});

test("the App menu closes by Escape, and the text size chosen in it is kept", async () => {
  const sizeOf = () => page.$eval(".workspace-heading h2", (title) => getComputedStyle(title).fontSize);
  const before = await sizeOf();
  await page.click(".workspace-app-menu summary");
  await page.click(".zorv-view-menu summary");
  // Whoever goes on clicking in one place reaches the largest text.
  await page.hover('[data-text-scale-step="1"]');
  for (let step = 0; step < 8; step++) {
    await page.mouse.down();
    await page.mouse.up();
  }
  for (let step = 0; step < 5; step++) await page.click('[data-text-scale-step="-1"]');
  await page.focus("#viewTextScale");
  await page.keyboard.press("ArrowRight");
  const after = await sizeOf();
  assert.equal(Number.parseFloat(after), Number.parseFloat(before) * 1.2);
  // A click on its text takes the focus out of the menu.
  await page.click(".zorv-view-menu .quiet");
  await page.keyboard.press("Escape");
  assert.equal(await page.$(".workspace-app-menu[open]"), null);
  await page.click("#statusBtn");
  await page.waitForSelector("#statusFound", { visible: true });
  await page.reload();
  await pastWelcome(page);
  assert.equal(await sizeOf(), after);
});

/** What no scrolling brings into sight, and lists that show no name. */
const cutControls = () =>
  page.evaluate(() => {
    const isCut = (control: Element): boolean => {
      const { right, bottom, width } = control.getBoundingClientRect();
      if (control.matches("select:not(.plain):has(option)") && width < 60) return true;
      for (let around = control.parentElement; around; around = around.parentElement) {
        const frame = around.getBoundingClientRect();
        const overflowY = frame.width ? getComputedStyle(around).overflowY : "";
        if (overflowY === "auto") return right > frame.right + 1;
        if (overflowY === "hidden" && bottom > frame.bottom + 1) return true;
      }
      return false;
    };
    const cut = new Set<string>();
    for (const link of document.querySelectorAll<HTMLElement>("#workspaceNavigation button")) {
      link.click();
      for (const control of document.querySelectorAll(
        ".tab-panel.active :is(button, input, select, label)",
      )) {
        const name = control.id || control.textContent?.trim();
        if (control.checkVisibility() && isCut(control)) cut.add(`${link.textContent?.trim()}: ${name}`);
      }
    }
    return [...cut];
  });

test("with the largest text, every page still has its controls in sight, in windows of any width", async () => {
  await page.click(".workspace-app-menu summary");
  await page.click(".zorv-view-menu summary");
  for (let step = 0; step < 4; step++) await page.click('[data-text-scale-step="1"]');
  const height = 740;
  for (const width of [900, 960, 1100, 1280]) {
    await page.setViewport({ width, height });
    assert.deepEqual(await cutControls(), [], `${width} px`);
  }
  assert.equal(await page.$(".workspace-app-menu[open]"), null, "a click elsewhere closes the menu");
});
