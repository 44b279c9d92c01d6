import { readFile } from "node:fs/promises";
import { join } from "node:path";
import puppeteer, { type Page } from "puppeteer-core";
import { PATIENCE_MS } from "./until.ts";

/** Takes hold of the page of an application that was started with `ZORV_DEVTOOLS_PORT=0`. */
export async function connectPage(profile: string): Promise<Page> {
  const [port] = (await readFile(join(profile, "browser", "DevToolsActivePort"), "utf8")).split("\n");
  const browser = await puppeteer.connect({
    browserURL: `http://127.0.0.1:${port}`,
    defaultViewport: null,
  });
  const [page] = await browser.pages();
  if (!page) throw new Error("The window has no page");
  page.setDefaultTimeout(PATIENCE_MS);
  return page;
}
