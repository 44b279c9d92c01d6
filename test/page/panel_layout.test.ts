import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { answered, changeLayout, pastWelcome, tapInHaste } from "../page_steps.ts";
import { newUser } from "../session.ts";
import { until } from "../until.ts";

let page: Page;

before(async () => {
  ({ page } = await newUser());
  await pastWelcome(page);
  await changeLayout(page);
  await page.setViewport({ width: 1280, height: 1800 });
  await openTab("player-movement");
});

const openTab = async (tab: string) => {
  await page.click(`.tab-bar [data-tab="${tab}"]`);
  await page.waitForSelector(`#tab-${tab}.active`);
};

/** The player has opened it the first time. */
const reload = async () => {
  await page.reload();
  await pastWelcome(page);
  await openTab("player-movement");
};

const at = (panel: string) => `[data-zorv-item]:has(> [data-zorv-panel="${panel}"])`;

/** As the player sees them, by their names. */
const shownPanels = () =>
  page.$$eval(".tab-panel.active [data-zorv-item]", (items) =>
    items
      .filter((item) => item.checkVisibility({ visibilityProperty: true }))
      .map((item) => {
        const { left, top, right, bottom } = item.getBoundingClientRect();
        const panel = item.querySelector<HTMLElement>("[data-zorv-panel]");
        const isLonger = panel && panel.scrollHeight > panel.clientHeight + 1;
        const names = [...item.querySelectorAll(".zorv-panel-title, .zorv-stack-tab")];
        const cut =
          (isLonger && getComputedStyle(panel).overflowY !== "auto") ||
          names.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
        return { name: panel?.dataset.zorvPanel ?? "", left, top, right, bottom, cut };
      }),
  );

interface Corner {
  left: number;
  top: number;
}

/** Within the tab, which may be scrolled; once nothing moves any more. */
const placeOf = (panel: string): Promise<Corner> =>
  page.$eval(at(panel), async (item) => {
    const look = () => {
      const { offsetLeft: left, offsetTop: top } = item as HTMLElement;
      return { left, top };
    };
    for (let last = look(); ; ) {
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
      const now = look();
      // A busy machine may draw it twice in one place on its way.
      const isOnItsWay = item.getAnimations().length > 0;
      if (!isOnItsWay && now.left === last.left && now.top === last.top) return now;
      last = now;
    }
  });

/** What comes late into other panels may still push it. */
const comesTo = (panel: string, { left, top }: Corner) =>
  page.waitForFunction(
    (selector, left, top) => {
      const item = document.querySelector<HTMLElement>(selector);
      return item?.offsetLeft === left && item.offsetTop === top;
    },
    {},
    at(panel),
    left,
    top,
  );

const middleOf = async (selector: string) => {
  const element = await page.$(selector);
  await element?.scrollIntoView();
  const { x = 0, y = 0, width = 0, height = 0 } = (await element?.boundingBox()) ?? {};
  return { x: x + width / 2, y: y + height / 2 };
};

const drag = async (from: { x: number; y: number }, to: { x: number; y: number }) => {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await page.mouse.up();
};

test("every tab shows all its panels whole, each in a place of its own, in windows of any width", async () => {
  await page.evaluate(() => {
    for (const tab of document.querySelectorAll<HTMLElement>(".tab-bar [data-tab]")) tab.hidden = false;
  });
  const tabs = await page.$$eval("[data-zorv-layout-tab]", (all) =>
    all.map(({ id }) => id.replace("tab-", "")),
  );
  assert.ok(tabs.length >= 6);
  for (const width of [1920, 1280, 900]) {
    await page.setViewport({ width, height: 1800 });
    for (const tab of tabs) {
      await openTab(tab);
      await page.waitForFunction(
        (kind) =>
          document.querySelector(`.tab-panel.active [data-zorv-layout-root][data-zorv-width="${kind}"]`),
        {},
        width > 1180 ? "wide" : "compact",
      );
      const panels = await shownPanels();
      const problems = panels.flatMap((one, index) => [
        ...(one.cut ? [`${one.name} is cut`] : []),
        ...panels
          .slice(index + 1)
          .filter(
            (other) =>
              one.left < other.right &&
              other.left < one.right &&
              one.top < other.bottom &&
              other.top < one.bottom,
          )
          .map((other) => `${one.name} over ${other.name}`),
      ]);
      assert.deepEqual(problems, [], `${tab} at ${width}`);
      assert.ok(panels.length > 0);
      assert.equal(await page.$(".tab-panel.active .zorv-stack"), null);
    }
  }
  await page.setViewport({ width: 1280, height: 1800 });
  await openTab("player-movement");
});

test("each tab opens where the player left it", async () => {
  await page.setViewport({ width: 1280, height: 800 });
  const scrolled = () => page.$eval(".tab-shell", ({ scrollTop }) => scrollTop);
  await openTab("player-movement");
  await page.$eval(".tab-shell", (shell) => {
    const seen = new Promise((resolve) => shell.addEventListener("scroll", resolve, { once: true }));
    shell.scrollTo(0, 200);
    return seen;
  });
  await openTab("combat-vehicle");
  assert.equal(await scrolled(), 0);
  await openTab("player-movement");
  assert.equal(await scrolled(), 200);
  await page.setViewport({ width: 1280, height: 1800 });
});

test("in a panel that the player has made low, what is wrong with a code is in sight, and so are the buttons around it", async () => {
  await page.setViewport({ width: 1280, height: 800 });
  await openWith("boosting", { type: "panel", id: "boost-serial", x: 0, y: 0, w: 20, h: 23 });
  await page.locator("#boostSerialText").fill("@Ugfs(8Fme!KbT`nT3U");
  await answered(page, "This item code ends too early");
  const buttons = '[data-zorv-panel="boost-serial"] :is(.reach, .row) > button';
  const covered = await page.$$eval(buttons, (buttons) => {
    const isCovered = (button: Element) => {
      const { left, top, height } = button.getBoundingClientRect();
      return !button.contains(document.elementFromPoint(left + 8, top + height / 2));
    };
    return buttons.filter((button) => button.checkVisibility() && isCovered(button)).map(({ id }) => id);
  });
  await page.locator("#boostSerialText").fill("");
  await resetPanels("boosting");
  await page.setViewport({ width: 1280, height: 1800 });
  await openTab("player-movement");
  assert.deepEqual(covered, []);
});

test("where the page scrolls to what has become of the items, no other button comes under the hand", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await openTab("boosting");
  await page.locator("#boostSerialText").fill("7, 0, 1, 70|");
  await page.$eval("#boostSerialStatus", (line) =>
    line.previousElementSibling?.scrollIntoView({ block: "end" }),
  );
  const button = await page.waitForSelector("#boostSerialGiveBtn");
  const { x = 0, y = 0 } = (await button?.clickablePoint()) ?? {};
  await page.mouse.click(x, y);
  await answered(page, "Give to me");
  const other = await page.evaluate(
    (x, y) => document.elementFromPoint(x, y)?.closest("button:not(#boostSerialGiveBtn)")?.id,
    x,
    y,
  );
  await page.locator("#boostSerialText").fill("");
  await page.setViewport({ width: 1280, height: 1800 });
  await openTab("player-movement");
  assert.equal(other, undefined);
});

test("a finger that chooses somebody else at once does not press the button that has come to stand there", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await openTab("boosting");
  await page.select("#boostSerialTo", "selected");
  await page.$eval("#boostSerialGiveBtn", (button) => {
    button.scrollIntoView({ block: "center" });
    button.addEventListener("click", () => button.setAttribute("data-pressed", ""));
  });
  const places = ["local", "all"].map(async (receiver) => {
    const choice = await page.$(`.segments:has(+ #boostSerialTo) [data-chooses=${receiver}]`);
    return (await choice?.clickablePoint()) ?? { x: 0, y: 0 };
  });
  await tapInHaste(page, ...(await Promise.all(places)));
  const pressed = await page.$("#boostSerialGiveBtn[data-pressed]");
  await page.setViewport({ width: 1280, height: 1800 });
  await openTab("player-movement");
  assert.equal(pressed, null);
});

test("a hidden panel is back where it was, also after a restart, and the finder brings it as well", async () => {
  const before = await placeOf("move-world");
  for (const bringBack of [
    async () => {
      await reload();
      await page.click("[data-zorv-view-menu] > summary");
      await page.locator("[data-zorv-view-panels-host] input:not(:checked)").click();
      await page.click("[data-zorv-view-menu] > summary");
    },
    async () => {
      await page.type("#appFinderInput", "World / Utility");
      await page.keyboard.press("Enter");
    },
  ]) {
    await page.hover(at("move-world"));
    await page.click(`${at("move-world")} .zorv-panel-hide`);
    assert.ok(!(await shownPanels()).some(({ name }) => name === "move-world"));
    await bringBack();
    await comesTo("move-world", before);
  }
});

test("a dragged panel stays where it is put, also after a restart", async () => {
  const title = await middleOf(`${at("move-world")} .zorv-panel-title`);
  const before = await placeOf("move-world");
  const lowest = Math.max(...(await shownPanels()).map(({ bottom }) => bottom));
  await drag(title, { x: title.x - 300, y: lowest + 40 });
  const moved = await placeOf("move-world");
  assert.ok(moved.top > before.top && moved.left < before.left);
  // So does the choice to have the spawner's controls in panels.
  await openTab("dev-spawner");
  await page.click('[data-dev-layout-mode="docked"]');
  await reload();
  await comesTo("move-world", moved);
  await openTab("dev-spawner");
  await page.waitForSelector('[data-dev-layout-mode="docked"].active');
  await page.click('[data-dev-layout-mode="fixed"]');
  await openTab("player-movement");
});

/** Nothing lies over it, from its grip to its middle. */
const isInFront = (panel: string): Promise<boolean> =>
  page.$eval(`${at(panel)} .zorv-panel-chrome`, (title) => {
    const { left, top, width, height } = title.getBoundingClientRect();
    const { right = 0 } = title.querySelector(".zorv-panel-grip")?.getBoundingClientRect() ?? {};
    const inFront = (x: number) => document.elementFromPoint(x, top + height / 2);
    const isGrip = inFront(right - 2)?.closest(".zorv-panel-grip") != null;
    return isGrip && title.contains(inFront(left + width / 2));
  });

test("dropped over the lower edge of another one, a panel lies in front of it", async () => {
  const [first = "", ...others] = await page.$$eval(".tab-panel.active [data-zorv-panel]", (panels) =>
    panels.map((panel) => panel.getAttribute("data-zorv-panel") ?? ""),
  );
  const title = await middleOf(`${at(first)} .zorv-panel-title`);
  const edge = await middleOf(`${at(others.at(-1) ?? "")} > [data-edge="s"]`);
  await drag(title, { x: edge.x, y: edge.y - 40 });
  assert.ok(await isInFront(first));
});

test("dropped into the middle of another one, a panel joins it, and its tab pulls it out again", async () => {
  const join = async () =>
    drag(await middleOf(`${at("move-speed")} .zorv-panel-title`), await middleOf(at("move-jump")));
  const before = await placeOf("move-speed");
  await join();
  await page.locator(".zorv-layout-toast button").click();
  await comesTo("move-speed", before);
  await join();
  const stack = async () =>
    (await shownPanels()).map(({ name }) => name).filter((name) => /speed|jump$/.test(name));
  assert.deepEqual(await stack(), ["move-speed", "move-infjump"]);
  assert.ok(await isInFront("move-speed"), "its tabs leave the grip free");
  await page.click(`${at("move-speed")} [data-panel-id="move-jump"]`);
  await reload();
  assert.deepEqual(await stack(), ["move-jump", "move-infjump"], "what he has clicked stays in front");

  const other = await middleOf(at("move-infjump"));
  await drag(await middleOf(`${at("move-jump")} [data-panel-id="move-speed"]`), other);
  await page.locator(".zorv-layout-toast button").click();
  assert.deepEqual(await stack(), ["move-jump", "move-infjump"], "it is back in its stack");

  const tab = await middleOf(`${at("move-jump")} [data-panel-id="move-speed"]`);
  await drag(tab, { x: tab.x + 30, y: tab.y + 400 });
  assert.deepEqual(await stack(), ["move-speed", "move-jump", "move-infjump"]);
  await page.keyboard.press("Escape");
});

test("pulled out of a stack where there is one column alone, a panel stands beside it in a wider window", async () => {
  const resize = (width: number) => page.setViewport({ width, height: 1800 });
  await resize(1100);
  await page.waitForSelector('.tab-panel.active [data-zorv-width="compact"]');
  await drag(await middleOf(`${at("move-jump")} .zorv-panel-title`), await middleOf(at("move-speed")));
  await resize(700);
  const column = (await shownPanels()).sort((one, other) => one.top - other.top);
  const gaps = column.slice(1).map(({ top }, index) => Math.round(top - (column[index]?.bottom ?? 0)));
  assert.deepEqual([...new Set(gaps)], [16], "what the stack hides takes no room");
  const tab = await middleOf(`${at("move-jump")} [data-panel-id="move-speed"]`);
  await drag(tab, { x: tab.x + 20, y: tab.y + 300 });
  await resize(1100);
  assert.equal((await placeOf("move-jump")).top, (await placeOf("move-speed")).top);
  await resize(1280);
  await page.waitForSelector('.tab-panel.active [data-zorv-width="wide"]');
});

test("a panel that is sized shows at once how it will be", async () => {
  const widthOf = () => page.$eval(at("move-world"), (item) => (item as HTMLElement).offsetWidth);
  const before = await widthOf();
  const edge = await middleOf(`${at("move-world")} > [data-edge="e"]`);
  await page.mouse.move(edge.x, edge.y);
  await page.mouse.down();
  // So narrow that what it holds needs more lines.
  await page.mouse.move(edge.x - 80, edge.y, { steps: 5 });
  await page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  );
  assert.ok((await widthOf()) < before - 40);
  await page.keyboard.press("Escape");
  await page.mouse.up();
  assert.equal(await widthOf(), before);
});

test("made higher, a panel gives the room to its list, and lies over what is below it", async () => {
  await openTab("map-travel");
  const heightOf = (selector: string) => page.$eval(selector, (part) => (part as HTMLElement).offsetHeight);
  const before = [await heightOf(at("travel-xyz")), await heightOf("#locationBookmarkList")];
  await page.focus(`${at("travel-xyz")} .zorv-panel-grip`);
  await page.keyboard.down("Shift");
  for (let step = 0; step < 12; step++) await page.keyboard.press("ArrowDown");
  await page.keyboard.up("Shift");
  await page.waitForFunction(
    (panel, height) => (document.querySelector<HTMLElement>(panel)?.offsetHeight ?? 0) > height + 180,
    {},
    at("travel-xyz"),
    before[0] ?? 0,
  );
  await page.waitForFunction(
    (height) => (document.getElementById("locationBookmarkList")?.offsetHeight ?? 0) > height + 150,
    {},
    before[1] ?? 0,
  );
  const isOver = await page.$eval(at("travel-xyz"), (panel) => {
    const { left, bottom } = panel.getBoundingClientRect();
    return panel.contains(document.elementFromPoint(left + 40, bottom - 20));
  });
  assert.ok(isOver);
  await openTab("player-movement");
});

/** Its button is out of sight with the toolbar. */
const resetPanels = (tab: string) =>
  page.$eval(`#tab-${tab} .zorv-layout-reset`, (reset) => (reset as HTMLElement).click());

test("an enlarged panel shows nothing once it is folded up, and unfolded it lies over its neighbour", async () => {
  await openTab("quick-menu");
  await placeOf("qm-slot-editor");
  const edge = await middleOf(`${at("qm-slot-editor")} > [data-edge="s"]`);
  await drag(edge, { x: edge.x, y: edge.y + 100 });
  const isOver = () =>
    page.$eval(at("qm-slot-editor"), (panel) => {
      const { left, bottom } = panel.getBoundingClientRect();
      return panel.contains(document.elementFromPoint(left + 40, bottom - 20));
    });
  assert.ok(await isOver());
  const { x, y } = await middleOf("#quickMenuLockStatus");
  await page.mouse.click(x, y);
  assert.ok(!(await isOver()), "the player uses the one below it");
  const below = await placeOf("qm-pin");
  const fold = () => page.click(`${at("qm-slot-editor")} .zorv-panel-collapse`);
  await fold();
  await page.waitForSelector('[data-zorv-panel="qm-slot-editor"]', { hidden: true });
  await fold();
  await page.waitForSelector('[data-zorv-panel="qm-slot-editor"]', { visible: true });
  assert.ok(await isOver());
  assert.deepEqual(await placeOf("qm-pin"), below);
  await resetPanels("quick-menu");
  await openTab("player-movement");
});

/** Opens the tab as the player has left it, with this beside its other panels. */
async function openWith(tab: string, ...items: object[]): Promise<void> {
  await page.evaluate(
    (key, layout) => localStorage.setItem(key, JSON.stringify(layout)),
    `zorv.panelLayout.v2.${tab}.wide`,
    { version: 2, revision: 12, gridColumns: 48, cellHeight: 18, items, hidden: [] },
  );
  await reload();
  await openTab(tab);
}

test("a panel that leaves its stack pushes nothing away, and leaves the stack in sight", async () => {
  const place = { x: 0, w: 24, collapsed: false };
  await openWith(
    "boosting",
    { ...place, type: "stack", tabs: ["boost-rarity", "boost-challenges"], y: 0, h: 20 },
    { ...place, type: "panel", id: "boost-farm", y: 20, h: 16 },
  );
  const before = await placeOf("boost-farm");
  assert.equal(before.top, 360, "the stack is as high as he has made it, and lower than what it holds");
  await page.click(`${at("boost-rarity")} .zorv-stack-pop`);
  await page.waitForSelector(`${at("boost-challenges")}:not(.zorv-stack, .zorv-gliding)`);
  assert.deepEqual(await placeOf("boost-farm"), before);
  assert.ok((await placeOf("boost-rarity")).left > (await placeOf("boost-challenges")).left);
  await openTab("player-movement");
});

test("a result that has nothing to say does not hide the panel with which it is stacked", async () => {
  const place = { x: 0, y: 0, w: 24, h: 20, collapsed: false };
  const tabs = ["boost-farm", "boost-result"];
  await openWith("boosting", { ...place, type: "stack", tabs, active: "boost-result" });
  const shown = async () =>
    (await shownPanels()).map(({ name }) => name).filter((name) => /farm|result$/.test(name));
  assert.deepEqual(await shown(), ["boost-farm"]);
  await page.$eval('[data-zorv-panel="boost-result"]', (panel) => {
    (panel as HTMLElement).hidden = false;
  });
  await page.waitForSelector(`${at("boost-result")}.zorv-stack-active`);
  assert.deepEqual(await shown(), ["boost-result"]);
  await openTab("player-movement");
});

test("with the keyboard, a panel moves as well, and Escape takes it back", async () => {
  const before = await placeOf("move-wall");
  const grip = `${at("move-wall")} .zorv-panel-grip`;
  for (const [end, hasMoved] of [
    ["Escape", false],
    ["Enter", true],
  ] as const) {
    await page.focus(grip);
    for (let step = 0; step < 3; step++) await page.keyboard.press("ArrowDown");
    await page.keyboard.press(end);
    assert.equal((await placeOf("move-wall")).top, before.top + (hasMoved ? 54 : 0));
  }
});

test("a finger scrolls by a panel's title and edges, and moves the panel by its grip", async () => {
  await resetPanels("player-movement");
  const before = await placeOf("move-world");
  const height = () => page.$eval(at("move-world"), ({ clientHeight }) => clientHeight);
  const full = await height();
  const swipeFrom = async (part: string) => {
    const { x, y } = await middleOf(`${at("move-world")} ${part}`);
    await page.touchscreen.touchStart(x, y);
    for (const way of [40, 120, 200]) await page.touchscreen.touchMove(x, y + way);
    await page.touchscreen.touchEnd();
  };
  for (const part of [".zorv-panel-title", "[data-edge=s]"]) {
    await swipeFrom(part);
    assert.deepEqual(await placeOf("move-world"), before);
    assert.equal(await height(), full);
  }
  await swipeFrom(".zorv-panel-grip");
  assert.notDeepEqual(await placeOf("move-world"), before);
});

test("locked, nothing moves; in the set arrangement, everything has its old place, and the own one waits", async () => {
  await page.click("[data-zorv-view-menu] > summary");
  await page.click("[data-zorv-layout-toolbar-toggle]");
  // It stays open, beneath the next menu.
  await page.click(".workspace-app-menu > summary");
  const { x, y } = await middleOf(".workspace-mode-button");
  assert.ok(
    await page.evaluate((x, y) => document.elementFromPoint(x, y)?.matches(".workspace-mode-button"), x, y),
  );
  // The menu lies over the toolbar.
  await page.click("[data-zorv-view-menu] > summary");
  const active = "#tab-player-movement";
  const own = await placeOf("move-world");
  await page.click(`${active} [data-zorv-layout-lock="locked"]`);
  const title = await middleOf(`${at("move-world")} .zorv-panel-title`);
  await drag(title, { x: title.x - 100, y: title.y + 50 });
  await comesTo("move-world", own);
  await page.click(`${active} [data-zorv-layout-mode="fixed"]`);
  assert.notDeepEqual(await placeOf("move-world"), own);
  await page.click(`${active} [data-zorv-layout-mode="panels"]`);
  await comesTo("move-world", own);

  await page.click(`${active} [data-zorv-layout-lock="unlocked"]`);
  for (const button of ["compact", "reset"]) {
    await page.click(`${active} .zorv-layout-${button}`);
    assert.notDeepEqual(await placeOf("move-world"), own, button);
    await page.locator(".zorv-layout-toast button").click();
    await comesTo("move-world", own);
  }
});

test("the player chooses the tabs of the bar and their order", async () => {
  const shown = () =>
    page.$$eval(".tab-bar button:not([hidden])", (tabs) =>
      tabs.slice(0, 3).map(({ dataset }) => dataset.tab),
    );
  assert.deepEqual(await shown(), ["boosting", "quick-menu", "serial-tools"]);
  await page.click("[data-zorv-view-menu] > summary");
  const row = (tab: string) => `.zorv-view-tab[data-nav-tab="${tab}"]`;
  await page.locator(`${row("serial-tools")} button`).click();
  await page.locator(`${row("quick-menu")} input`).click();
  // None of them lies beneath the menu.
  await openTab("credits");
  await openTab("player-movement");
  await page.click("[data-zorv-view-menu] > summary");
  assert.deepEqual(await shown(), ["boosting", "serial-tools", "inventory"]);

  // So does each tab keep what he has made of it.
  const lock = '#tab-player-movement [data-zorv-layout-lock="locked"]';
  await page.click(lock);
  const fixed = '#tab-map-travel [data-zorv-layout-mode="fixed"]';
  await openTab("map-travel");
  await page.click(fixed);
  await openTab("boosting");
  await resetPanels("boosting");
  await page.hover(at("boost-target"));
  await page.click(`${at("boost-target")} .zorv-panel-collapse`);

  const tab = (name: string) => middleOf(`.tab-bar [data-tab="${name}"]`);
  await drag(await tab("inventory"), await tab("boosting"));
  await until("the tab is where it was dropped", async () => (await shown())[0] === "inventory");
  await reload();
  assert.deepEqual(await shown(), ["inventory", "boosting", "serial-tools"]);
  await page.waitForSelector(`${lock}[aria-pressed=true]`, { visible: true });
  await openTab("boosting");
  await page.waitForSelector(`${at("boost-target")}.zorv-panel-collapsed`);
  await openTab("map-travel");
  await page.waitForSelector(`${fixed}[aria-pressed=true]`);
});
