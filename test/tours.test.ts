import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { changeLayout } from "./page_steps.ts";
import { startSession } from "./session.ts";

const CARD = "#walkthroughModal[open]";
const NEXT = "#walkthroughNextBtn";

let page: Page;

before(async () => {
  ({ page } = await startSession());
  await page.setViewport({ width: 900, height: 650 });
});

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
    let [card, frame] = look();
    for (let still = 0; still < 3; still++) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
      const now = look();
      if (JSON.stringify(now) !== JSON.stringify([card, frame])) still = 0;
      [card, frame] = now;
    }
    const isFramed = frame.right - frame.left > 24 && frame.bottom - frame.top > 24;
    const covers =
      card.left < frame.right &&
      frame.left < card.right &&
      card.top < frame.bottom &&
      frame.top < card.bottom;
    const isWhole = card.left >= 0 && card.top >= 0 && card.right <= innerWidth && card.bottom <= innerHeight;
    const button = document.querySelector<HTMLButtonElement>("#walkthroughNextBtn");
    return {
      progress: document.querySelector("#walkthroughProgress")?.textContent ?? "",
      isLast: button?.textContent?.trim() === "Finish" || button?.disabled === true,
      isChoice: button?.disabled === true,
      problems: [
        ...(isFramed ? [] : ["points to nothing"]),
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
  await click("#walkthroughSkipBtn");
  return found;
}

for (const layout of ["workspace", "classic"]) {
  test(`every step of every tour points to something that it does not cover: ${layout}`, async () => {
    if (layout === "classic") await changeLayout(page);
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
