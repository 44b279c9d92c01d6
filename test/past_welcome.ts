import type { Page } from "puppeteer-core";

/** A new profile greets first. */
export async function pastWelcome(page: Page): Promise<void> {
  await page.keyboard.press("Escape");
  await page.waitForFunction(() => !document.getElementById("zorvBootSplash"));
}
