import type { ElementHandle, Page } from "puppeteer-core";
import type { NoticeKind } from "../app/page/notices/notice_queue.ts";
import type { PracticeGame } from "../practice/game.ts";
import { until } from "./until.ts";

const NEWS: readonly NoticeKind[] = ["tour", "update", "sdk", "mod", "phone"];

/** News open by themselves, over whatever a story does meanwhile: none of these do. */
export const withoutNews = (page: Page, ...news: NoticeKind[]): Promise<void> =>
  page.evaluate(
    (news) => {
      localStorage.setItem("zorv.mobileAnnounce.dismissed.v2", "1");
      const { state } = window as unknown as { state: { noticesShown: NoticeKind[] } };
      state.noticesShown.push(...news);
    },
    news.length ? news : [...NEWS],
  );

/** Until nothing covers the page any more, and the classic layout has its panels in their places. */
const isArranged = (page: Page) =>
  page.waitForFunction(
    () =>
      !document.getElementById("zorvBootSplash") && document.querySelector(".zorv-workspace, [data-nav-tab]"),
  );

/** A new profile greets first. */
export async function closeWelcome(page: Page): Promise<void> {
  await page.keyboard.press("Escape");
  await isArranged(page);
}

export async function pastWelcome(page: Page): Promise<void> {
  await withoutNews(page);
  await closeWelcome(page);
}

/** To the classic layout, or back from it. */
export async function changeLayout(page: Page): Promise<void> {
  const button = await page.$(".workspace-mode-button");
  await Promise.all([
    page.waitForNavigation(),
    button?.evaluate((button) => (button as HTMLElement).click()),
  ]);
  await withoutNews(page);
  // Whoever has been greeted need not close the welcome again.
  await isArranged(page);
}

/** Until whoever closes the window is asked first. */
export const asksBeforeClosing = (page: Page) =>
  page.waitForFunction(() => !window.dispatchEvent(new Event("beforeunload", { cancelable: true })));

/** A number that a text begins with is a whole one: "1 of 63 shown" does not stand in "21 of 63 shown". */
const patternOf = (text: string): string =>
  text.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&").replace(/^(?=\d)/, "(?<!\\d)");

/** Until this element holds this text. */
export const says = (page: Page, selector: string, text: string) =>
  page.waitForFunction(
    (selector, pattern) => new RegExp(pattern).test(document.querySelector(selector)?.textContent ?? ""),
    {},
    selector,
    patternOf(text),
  );

/** Until this element holds none of these texts. */
export const saysNoMore = (page: Page, selector: string, ...texts: string[]) =>
  page.waitForFunction(
    (selector, texts) => {
      const said = document.querySelector(selector)?.textContent ?? "";
      return !texts.some((text) => said.includes(text));
    },
    {},
    selector,
    texts,
  );

/** Until the page shows a status that it has asked for from now on: the answer to a poll may still be on its way. */
export async function readStatus(page: Page): Promise<void> {
  const since = await page.$eval("#statusBtn", (button) => {
    const now = performance.now();
    (button as HTMLElement).click();
    return now;
  });
  await page.waitForFunction(
    (since) => (window as unknown as { state: { statusAskedAt: number } }).state.statusAskedAt >= since,
    {},
    since,
  );
}

/** Until the missions' page has heard all that it has asked for: what it asks anew before that may not count. */
export const missionsAreRead = (page: Page) =>
  saysNoMore(page, "#missionActionHint", "Reading", "Run in progress", "once this one has ended");

/**
 * Clicks one of the missions' buttons once it can be pressed. Whenever their page reads by itself, it bars them for a
 * moment: where that comes between, the player clicks once more.
 */
export async function pressOnceFree(page: Page, button: string): Promise<void> {
  const control = await page.waitForSelector(button);
  const heard = await control?.evaluateHandle((control) => {
    const heard = { clicks: 0 };
    control.addEventListener("click", () => heard.clicks++, { once: true });
    return heard;
  });
  await until(`${button} is pressed`, async () => {
    await page.locator(`${button}:enabled`).click();
    return heard?.evaluate(({ clicks }) => clicks);
  });
}

/**
 * For the page, time hardly passes until this is taken back: however slow the machine is, the game's status may still be
 * late. It does pass, since each status is to be newer than the one before.
 */
export async function holdClock(page: Page): Promise<() => Promise<void>> {
  await page.evaluate(() => {
    const now = performance.now.bind(performance);
    const since = now();
    performance.now = () => since + (now() - since) / 1000;
  });
  return () => page.evaluate(() => void Reflect.deleteProperty(performance, "now"));
}

/**
 * The game falls silent, as while it loads a map, and speaks again once `run` has ended. A status that nobody can read
 * tells the page of it at once: by itself it finds out after many seconds.
 */
export async function inSilence(page: Page, game: PracticeGame, run: () => Promise<unknown>): Promise<void> {
  const takeBack = game.answerEvery("broken", "/status");
  await readStatus(page);
  const speak = game.fallSilent();
  takeBack();
  await run().finally(speak);
}

/** Until a line that the user can read says this: it is in sight, and nothing has squeezed it. */
export const answered = (page: Page, text: string) =>
  page.waitForFunction(
    (pattern) => {
      const isThere = new RegExp(pattern);
      const isInSight = (line: Element) => {
        const { left, top, bottom } = line.getBoundingClientRect();
        const ends = [top + 2, bottom - 2].map((y) => document.elementFromPoint(left + 2, y));
        return bottom - top > 10 && ends.every((found) => line.contains(found));
      };
      const lines = [...document.querySelectorAll(".line")];
      return lines.some((line) => isThere.test(line.textContent ?? "") && isInSight(line));
    },
    {},
    patternOf(text),
  );

/** Gives what the page copies from now on. The clipboard itself is one for all stories that run at once. */
export async function noteCopied(page: Page): Promise<() => Promise<string>> {
  await page.evaluate(() => {
    navigator.clipboard.writeText = async (text) => {
      document.body.dataset.copied = text;
    };
  });
  return () => page.$eval("body", ({ dataset }) => dataset.copied ?? "");
}

/** Goes to a page of the sidebar, as a user does: opens its group, then clicks its name. */
export async function openPage(page: Page, label: string): Promise<void> {
  const found = await page.evaluateHandle((label) => {
    const buttons = [...document.querySelectorAll("#workspaceNavigation button")];
    const button = buttons.find(({ textContent }) => textContent?.trim() === label);
    const group = button?.closest("details");
    if (group && !group.open) group.querySelector("summary")?.click();
    return button;
  }, label);
  const button = found.asElement();
  if (!button) throw new Error(`The sidebar has no page "${label}"`);
  await (button as ElementHandle<Element>).asLocator().click();
}

/** "+ QM" stands above a button while the pointer is on it. */
export async function pin(page: Page, button: string): Promise<void> {
  await page.locator(button).hover();
  await page.click(`${button} + .qm-add-button`);
}

/** One place after the other, as fast as a hand does it, however slow the machine is. */
export async function tapInHaste(page: Page, ...places: { x: number; y: number }[]): Promise<void> {
  const devtools = await page.createCDPSession();
  const start = Date.now() / 1000;
  for (const [at, place] of places.entries()) {
    const timestamp = start + at / 4;
    await devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [place], timestamp });
    await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp });
  }
  await devtools.detach();
}
