/** Run it after any change in the cards' folder or in this one: `node --import tsx build/card_pictures/write.ts`. */

import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import puppeteer, { type Page } from "puppeteer-core";
import { findBrowser } from "../../app/desktop/system/find_browser.ts";
import { CARD_FOLDER, manifests } from "./manifests.ts";
import { rarityPips } from "./rarity_pips.ts";

/** Each drawing lies where its picture goes, and says how large that is. */
const DRAWINGS = "build/card_pictures/drawings";

async function draw(page: Page, address: string, path: string) {
  await page.goto(address);
  const root = await page.$("svg");
  const picture = await root?.screenshot({ omitBackground: true });
  if (!picture) throw new Error(`${path} is no drawing`);
  const file = join(CARD_FOLDER, `${path}.png`);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, picture);
}

const browser = await puppeteer.launch({
  executablePath: findBrowser(),
  args: process.getuid?.() === 0 ? ["--no-sandbox"] : [],
});
try {
  const page = await browser.newPage();
  for (const file of readdirSync(DRAWINGS, { recursive: true, encoding: "utf8" })) {
    const [path, ending] = file.split(".");
    if (path && ending === "svg") await draw(page, pathToFileURL(resolve(DRAWINGS, file)).href, path);
  }
  for (const [path, drawing] of rarityPips) {
    await draw(page, `data:image/svg+xml,${encodeURIComponent(drawing)}`, path);
  }
} finally {
  await browser.close();
}
for (const [name, content] of manifests()) writeFileSync(join(CARD_FOLDER, name), content);
