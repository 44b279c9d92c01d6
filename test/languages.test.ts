import assert from "node:assert/strict";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Frame, Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { writePracticeSaves } from "../practice/saves.ts";
import { newHome, startApplication } from "./application.ts";
import { answerFileDialogs } from "./file_dialogs.ts";
import { openPage, pastWelcome, says } from "./page_steps.ts";
import { until } from "./until.ts";

let game: PracticeGame;
let page: Page;
let editor: Frame;

before(async () => {
  const home = await newHome();
  const saves = await writePracticeSaves(join(home.folder, "Documents"));
  game = await startPracticeGame({ endpointFile: home.endpointFile });
  const { choose } = await answerFileDialogs(home);
  await choose(saves.alice);
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  await openPage(page, "Tarv Editor");
  const frame = await page.waitForSelector("#editorFrame:not([hidden])");
  editor = (await frame?.contentFrame()) as Frame;
  await editor.locator("button.primary").click();
  await editor.waitForSelector(".character");
  // As wide as it opens on a screen of 1600 pixels.
  await page.setViewport({ width: 1152, height: 720 });
  // Some pages fetch what they show once they are opened.
  await faultsOfAllPages();
});
after(() => game.stop());

/**
 * Texts that lie over one another or over a field, and numbers and choices that can't be read whole. What has a place of
 * its own, such as a menu, lies above the page on purpose.
 */
function listFaults(): string[] {
  const isShown = (element: Element) =>
    element.checkVisibility({ visibilityProperty: true, opacityProperty: true });
  const layerOf = (element: Element | null): Element | null =>
    element && /static|relative/.test(getComputedStyle(element).position)
      ? layerOf(element.parentElement)
      : element;
  /** Lists and lines may show a part of what they hold. */
  const inSight = (element: Element, { left, top, right, bottom }: DOMRect) => {
    for (let around: Element | null = element; around; around = around.parentElement) {
      if (getComputedStyle(around).overflow === "visible") continue;
      const frame = around.getBoundingClientRect();
      left = Math.max(left, frame.left);
      top = Math.max(top, frame.top);
      right = Math.min(right, frame.right);
      bottom = Math.min(bottom, frame.bottom);
    }
    return { left, top, right, bottom };
  };
  const partOf = (element: Element, name: string | null, box: DOMRect) => ({
    element,
    name: name?.trim(),
    layer: layerOf(element),
    ...inSight(element, box),
  });

  const parts = [...document.querySelectorAll("input, select, textarea, button")]
    .filter(isShown)
    .map((field) =>
      partOf(field, field.id || (field.closest("label") ?? field).textContent, field.getBoundingClientRect()),
    );
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const lines = document.createRange();
  while (texts.nextNode()) {
    const { parentElement: element, nodeValue: words } = texts.currentNode;
    if (!element || !words?.trim() || element.closest("select, textarea") || !isShown(element)) continue;
    lines.selectNodeContents(texts.currentNode);
    parts.push(...[...lines.getClientRects()].map((line) => partOf(element, words, line)));
  }
  const covered = parts.flatMap((one, at) =>
    parts
      .slice(at + 1)
      .filter(
        (other) =>
          one.layer === other.layer &&
          !one.element.contains(other.element) &&
          !other.element.contains(one.element) &&
          Math.min(one.right, other.right) - Math.max(one.left, other.left) > 1 &&
          // Letters are lower than the line that their font asks for.
          Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > 3,
      )
      .map((other) => `"${one.name}" and "${other.name}" lie over one another`),
  );

  const ruler = document.createElement("canvas").getContext("2d") as CanvasRenderingContext2D;
  const fields = document.querySelectorAll<HTMLInputElement | HTMLSelectElement>("[type=number], select");
  const cut = [...fields].filter(isShown).flatMap((field) => {
    const { font, paddingLeft, paddingRight } = getComputedStyle(field);
    const shown = "selectedOptions" in field ? (field.selectedOptions[0]?.text ?? "") : field.value;
    // Other computers have longer addresses than this one.
    const text = shown.replace(/\d+(\.\d+){3}/, "192.168.178.123");
    const room = field.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    ruler.font = font;
    const lacks = ruler.measureText(text).width - room;
    return lacks > 1 ? `"${text}" lacks ${Math.ceil(lacks)} px` : [];
  });
  return [...covered, ...cut];
}

async function faultsOfAllPages(): Promise<string[]> {
  const faults: string[] = [];
  for (const link of await page.$$("#workspaceNavigation [data-workspace-tab]")) {
    const name = await link.evaluate((link) => {
      (link as HTMLElement).click();
      return link.textContent?.trim();
    });
    const found = await Promise.all([page, editor].map((shown) => shown.evaluate(listFaults)));
    faults.push(...found.flat().map((fault) => `${name}: ${fault}`));
  }
  return faults;
}

for (const language of ["de", "fr"]) {
  test(`every page has room for what it says, in the language "${language}" as well`, async () => {
    await page.select("[data-language-selector]", language);
    let faults: string[] = [];
    // What comes late may push the rest about for a moment.
    await until("nothing is squeezed", async () => {
      faults = await faultsOfAllPages();
      return !faults.length;
    }).catch((error) => {
      assert.deepEqual(faults, []);
      throw error;
    });
  });
}
