import type { Page } from "puppeteer-core";

/** A new profile greets first. */
export async function pastWelcome(page: Page): Promise<void> {
  await page.keyboard.press("Escape");
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
}

/** Until this element holds this text. */
export const says = (page: Page, selector: string, text: string) =>
  page.waitForFunction(
    (selector, text) => document.querySelector(selector)?.textContent?.includes(text),
    { timeout: 15_000 },
    selector,
    text,
  );
