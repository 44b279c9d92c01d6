import type { Page } from "puppeteer-core";

/** What a player would tell of a page on which something doesn't come. */
const describe = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    // Waits look at the page with each frame that it draws, so that they see nothing of one that draws none.
    const draws = await Promise.race([
      new Promise((resolve) => requestAnimationFrame(() => resolve(true))),
      new Promise((resolve) => setTimeout(resolve, 5000, false)),
    ]);
    const shown = (selector: string) =>
      Array.from(document.querySelectorAll(selector))
        .filter((element) => element.checkVisibility({ visibilityProperty: true }))
        .map(({ textContent }) => textContent?.replace(/\s+/g, " ").trim().slice(0, 300))
        .filter(Boolean);
    return JSON.stringify({
      draws,
      visible: document.visibilityState,
      title: shown(".tab-panel.active :is(h1, h2)").slice(0, 3),
      lines: shown(".line"),
      dialogs: shown("dialog[open]"),
      focus: document.activeElement?.outerHTML.slice(0, 200),
    });
  });

/** Nobody can look at the page of a run that has ended: what was waited for in vain says what stood there instead. */
export function explainWaits(page: Page): void {
  const wait = page.waitForFunction.bind(page) as (...args: unknown[]) => Promise<unknown>;
  const waitForFunction = (...args: unknown[]) =>
    wait(...args).catch(async (error: Error) => {
      const told = await describe(page).catch(() => "the page is gone");
      throw new Error(`${error.message}: ${told}`, { cause: error });
    });
  Object.assign(page, { waitForFunction });
}
