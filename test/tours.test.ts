import assert from "node:assert/strict";
import { join } from "node:path";
import { after, test } from "node:test";
import type { Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { put } from "./catalog_files.ts";
import { changeLayout, closeWelcome, openPage, says } from "./page_steps.ts";
import { newUser, startSession } from "./session.ts";

const CARD = "#walkthroughModal[open]";
const NEXT = "#walkthroughNextBtn";
const BACK = "#walkthroughBackBtn";
const WAY_OUT = "#walkthroughSkipBtn";

let page: Page;
let game: PracticeGame;
after(() => game?.stop());

/** What the maker says in place of the words that ship; these have translations. */
const COPY = {
  layout: "workspace",
  layout_revision: 2,
  tours: { main: [{ index: 0, body: "Welcome" }] },
};

const click = (selector: string) => page.$eval(selector, (button) => (button as HTMLElement).click());

/** What is wrong with the step that is shown, once the page has settled. */
const lookAtStep = () =>
  page.evaluate(async () => {
    const boxOf = (selector: string) => {
      const { left, top, right, bottom } =
        document.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect();
      return { left, top, right, bottom };
    };
    const look = () => [boxOf("#walkthroughModal"), boxOf("#walkthroughSpotlight")] as const;
    const button = document.querySelector<HTMLButtonElement>("#walkthroughNextBtn");
    const isChoice = button?.textContent === "Pick above";
    let [card, frame] = look();
    const isFramed = () => frame.right - frame.left > 24 && frame.bottom - frame.top > 24;
    const patience = performance.now() + 10_000;
    for (let still = 0; still < 3; still++) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      const now = look();
      if (JSON.stringify(now) !== JSON.stringify([card, frame])) still = 0;
      [card, frame] = now;
      // What it points to may still wait for its data.
      if (!isFramed() && !isChoice && performance.now() < patience) still = 0;
    }
    const covers =
      card.left < frame.right &&
      frame.left < card.right &&
      card.top < frame.bottom &&
      frame.top < card.bottom;
    const isWhole = card.left >= 0 && card.top >= 0 && card.right <= innerWidth && card.bottom <= innerHeight;
    return {
      progress: document.querySelector("#walkthroughProgress")?.textContent ?? "",
      isLast: isChoice || button?.textContent?.trim() === "Finish",
      isChoice,
      problems: [
        ...(isFramed() ? [] : ["points to nothing"]),
        ...(covers ? ["covers what it points to"] : []),
        ...(isWhole ? [] : ["is cut"]),
      ],
    };
  });

/** As a button for it does, wherever that stands. */
async function start(tour = ""): Promise<void> {
  await page.evaluate((tour) => {
    const button = document.createElement("button");
    button.dataset.tour = tour;
    document.body.append(button);
    button.click();
    button.remove();
  }, tour);
  await page.waitForSelector(CARD);
}

/** Goes through all steps, and ends the tour. */
async function walk(): Promise<string[]> {
  const found: string[] = [];
  for (;;) {
    const { progress, problems, isLast, isChoice } = await lookAtStep();
    if (!isChoice) found.push(...problems.map((problem) => `${progress} ${problem}`));
    if (isLast) break;
    await click(NEXT);
  }
  await click(WAY_OUT);
  return found;
}

test("the app tour comes by itself until the player has had enough of it", async () => {
  const { home, ...session } = await newUser(async ({ endpointFile }) => {
    game = await startPracticeGame({ endpointFile });
  });
  page = session.page;
  // The newest data comes at the start.
  await page.waitForFunction(async () => {
    const status = await zorv.getDataCatalogStatus();
    return "lastRefresh" in status && status.lastRefresh;
  });
  put(join(home.profile, "zorv_data"), "tutorial_copy.json", COPY);
  // What he looks at before the tour does not take its place.
  await click(".support-panel [data-mobile-app]");
  await page.waitForSelector("#mobileAnnounceDismissBtn");
  await click("#mobileAnnounceDismissBtn");
  await closeWelcome(page);
  await page.waitForSelector(CARD);
  // The page and its keys are still his.
  await openPage(page, "Inventory & Bank");
  await page.waitForSelector("#invRefreshBtn", { visible: true });
  await page.keyboard.press("Escape");
  // Put away, it comes again with the next start.
  await page.click(WAY_OUT);
  await page.waitForSelector(CARD, { hidden: true });
  await page.reload();
  await page.click("#bootWelcomeDontShow");
  await closeWelcome(page);
  await page.reload();
  await page.waitForSelector(CARD);
  await says(page, "#walkthroughBody", "Welcome");

  // Seen to its end, too.
  await start();
  await page.click(BACK);
  await says(page, "#walkthroughProgress", "11 / 12");
  await click(NEXT);
  await page.click("#walkthroughDontShow:not(:checked)");
  await page.click("#walkthroughChoices [data-tour=afk]");
  await says(page, "#walkthroughProgress", "AFK Lobby · 1");
  await click(WAY_OUT);
  await says(page, "#walkthroughTitle", "Choose another guide");
  await click(WAY_OUT);
  await page.waitForSelector(CARD, { hidden: true });

  await page.reload();
  await closeWelcome(page);
  const notice = await page
    .waitForSelector("dialog[open]")
    .then((dialog) => dialog?.evaluate(({ id }) => id));
  assert.notEqual(notice, "walkthroughModal");
  // As the host does when it is told to: the tour is not to open beneath the notice, which comes back after it.
  await page.evaluate("zorvResetTutorials()");
  await says(page, "#walkthroughProgress", "App tour · 1 / 12");
  assert.ok(await page.$("#walkthroughDontShow:checked"));
  assert.equal(await page.$(`#${notice}[open]`), null);
  await page.click("#walkthroughDontShow");
  await page.click(WAY_OUT);
  const { data } = await page.evaluate(() => zorv.loadWalkthroughSettings());
  assert.equal(data?.dontShowAgain, false, "he wants it again");
  await page.waitForSelector(`#${notice}[open]`);
});

test("whoever has not turned it off is shown around at each start, and then hears of the phone's app", async () => {
  ({ page } = await startSession());
  await page.evaluate(() => localStorage.removeItem("zorv.mobileAnnounce.dismissed.v2"));
  await page.reload();
  await closeWelcome(page);
  await page.waitForSelector(CARD);
  // Wherever it has led him.
  await click(NEXT);
  await click(WAY_OUT);
  await page.waitForSelector("#mobileAnnounceDismissBtn", { visible: true });

  await page.reload();
  await closeWelcome(page);
  await page.waitForSelector(CARD);
  // Not over what he has gone to himself since: the page looks several times within this moment.
  const opened = await page.evaluate(async (wayOut) => {
    for (const button of [wayOut, "[data-workspace-tab=updates]"]) {
      document.querySelector<HTMLElement>(button)?.click();
    }
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return document.querySelector("dialog[open]")?.id;
  }, WAY_OUT);
  assert.equal(opened, undefined);
  await click("[data-workspace-tab=boosting]");
  await page.waitForSelector("#mobileAnnounceDismissBtn", { visible: true });
});

for (const layout of ["workspace", "classic"]) {
  test(`every step of every tour points to something that it does not cover: ${layout}`, async () => {
    if (layout === "classic") {
      // Its controls stand elsewhere then, and the page begins with it.
      await page.evaluate(() => localStorage.setItem("zorv.devSpawner.layoutMode", "docked"));
      await changeLayout(page);
    } else {
      ({ page } = await startSession());
    }
    await page.setViewport({ width: 900, height: 650 });
    await start();
    const tours = await page.$$eval("#walkthroughChoices button", (all) =>
      all.map(({ dataset }) => dataset.tour),
    );
    assert.equal(tours.length, 17);
    const problems: string[] = [];
    for (const tour of ["main", ...tours]) {
      await start(tour);
      problems.push(...(await walk()));
    }
    assert.deepEqual(problems, []);
  });
}

test("whoever has no item yet still sees what the tour says of one", async () => {
  await start("inventory");
  await click(NEXT);
  await click(NEXT);
  const send = await page.waitForSelector("#invGiveSerialBtn", { visible: true });
  const isInSight = await send?.evaluate((button) => {
    const { x, y } = button.getBoundingClientRect();
    return button.contains(document.elementFromPoint(x + 9, y + 9));
  });
  assert.equal(isInSight, true, "the card lies over what it speaks of");
  await click(NEXT);
  await page.waitForSelector("#invOpenEditorBtn", { visible: true });
  await click(NEXT);
  await page.waitForSelector("#invGiveSerialBtn", { hidden: true });
  await click(WAY_OUT);
});

test("a step still points to its place once something before it has grown", async () => {
  await start("item-pool");
  assert.deepEqual((await lookAtStep()).problems, []);
  await page.evaluate(() => {
    const late = document.createElement("div");
    late.id = "late";
    late.style.height = "3000px";
    document.querySelector(".tab-shell")?.prepend(late);
  });
  assert.deepEqual((await lookAtStep()).problems, []);
  await page.$eval("#late", (late) => late.remove());
});

test("whoever goes on elsewhere and makes the window smaller still sees the card", async () => {
  await page.setViewport({ width: 1280, height: 800 });
  await start("updates");
  await click(NEXT);
  await click(NEXT);
  await lookAtStep();
  assert.ok(await page.$eval(CARD, (card) => card.getBoundingClientRect().right > 700));
  await click('.tab-bar [data-tab="boosting"]');
  await page.setViewport({ width: 700, height: 600 });
  await page.waitForFunction(
    (card) => {
      const { right = Number.POSITIVE_INFINITY, bottom = 0 } =
        document.querySelector(card)?.getBoundingClientRect() ?? {};
      return right <= innerWidth && bottom <= innerHeight;
    },
    {},
    CARD,
  );
});

test("whoever has found something by the finder is not led away from it", async () => {
  ({ page } = await newUser());
  // He is there while the welcome still fades: until it is gone, the tour waits, however slow the machine is.
  await page.evaluate(() => {
    document.getElementById("bootWelcomeCloseBtn")?.click();
    document.getElementById("appFinderInput")?.focus();
  });
  await page.type("#appFinderInput", "Text size");
  await page.keyboard.press("Enter");
  await page.waitForSelector("#viewTextScale:focus");
  // The menu in which it lies: as long as that is open, nothing opens over it.
  await page.keyboard.press("Escape");
  // Later news tell that the tour has had its turn.
  await page.waitForFunction("state.noticesShown.some((kind) => kind !== 'tour')");
  assert.equal(await page.$(CARD), null);
});
