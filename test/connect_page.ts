import { readFile } from "node:fs/promises";
import { join } from "node:path";
import puppeteer, { type Page } from "puppeteer-core";
import { explainWaits } from "./explained_waits.ts";
import { PATIENCE_MS, until } from "./until.ts";

/** Takes hold of the page of an application that was started with `ZORV_DEVTOOLS_PORT=0`. */
export async function connectPage(profile: string, browserFolder = "browser"): Promise<Page> {
  const [port] = (await readFile(join(profile, browserFolder, "DevToolsActivePort"), "utf8")).split("\n");
  const browser = await puppeteer.connect({
    browserURL: `http://127.0.0.1:${port}`,
    defaultViewport: null,
  });
  const [page] = await browser.pages();
  if (!page) throw new Error("The window has no page");
  page.setDefaultTimeout(PATIENCE_MS);
  return explainWaits(withPatientHand(page));
}

/**
 * The page of an application that others start, which nobody here hears say that it is ready: its browser makes the
 * file before it writes the port there, and answers before it has a page.
 */
export async function pageOnceOpen(profile: string): Promise<Page | undefined> {
  const page = await connectPage(profile).catch(() => undefined);
  const isOpen = await page?.evaluate(() => "state" in globalThis).catch(() => false);
  return isOpen ? page : undefined;
}

/**
 * A page's own `click` aims at once, and misses what moves; its own `select` passes over what is not in the list yet, and
 * its own `type` loses what a locked field does not take. A player looks first: all wait until what is meant is there,
 * stands still and can be used.
 */
function withPatientHand(page: Page): Page {
  const { select, type } = page;
  return Object.assign(page, {
    click: (selector, options) => page.locator(selector).click(options),
    async select(selector, ...values) {
      await until(`${selector} offers ${values}`, async () => {
        const offered = await page.$$eval(`:is(${selector}):enabled option`, (options) =>
          options.map(({ value }) => value),
        );
        return values.every((value) => offered.includes(value));
      });
      return select.call(page, selector, ...values);
    },
    async type(selector, ...keys) {
      await page.waitForSelector(`${selector}:enabled`, { visible: true });
      return type.call(page, selector, ...keys);
    },
  } satisfies Partial<Page>);
}
