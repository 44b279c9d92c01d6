import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import preserved from "../app/page/language/catalog/ui_language_preserved.json";
import type { ZorvTranslateUi } from "../app/page/language/page_translator.ts";
import { startPracticeGame } from "../practice/game.ts";
import { type Home, newHome, startApplication } from "./application.ts";
import { pastWelcome, says } from "./page_steps.ts";

type LanguageWindow = { ZorvTranslateUi: typeof ZorvTranslateUi };

/** A player may be called like a button. */
const NAME = "Refresh Status";
const BUTTON = "[data-zorv-bridge-refresh]";
const SELECTOR = "[data-language-selector]";

let home: Home;
let page: Page;
let game: Awaited<ReturnType<typeof startPracticeGame>>;

before(async () => {
  home = await newHome();
  game = await startPracticeGame({ endpointFile: home.endpointFile, party: ["Alice", NAME] });
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await says(page, "#partyList", NAME);
});
after(async () => {
  await game?.stop();
  await home?.remove();
});

const textOf = (selector: string) => page.$eval(selector, (element) => element.textContent?.trim());
const markup = () => page.$eval("body", (body) => body.innerHTML);

/** Until the button is no longer, or again, called as in English. */
const speaks = (english: boolean) =>
  page.waitForFunction(
    (button, name, english) => (document.querySelector(button)?.textContent === name) === english,
    {},
    BUTTON,
    NAME,
    english,
  );

test("the page speaks another language and returns to its English, every space of it", async () => {
  const english = await markup();
  await page.select(SELECTOR, "de");
  await speaks(false);
  assert.notEqual(await markup(), english);
  assert.equal(await page.$eval("html", ({ lang }) => lang), "de");
  await page.select(SELECTOR, "es");
  await page.select(SELECTOR, "en");
  await speaks(true);
  assert.equal(await markup(), english);
});

test("what the page says later is translated too; data and logs never are", async () => {
  await page.select(SELECTOR, "de");
  await speaks(false);
  await page.evaluate(() => {
    document.querySelector("main")?.insertAdjacentHTML(
      "beforeend",
      `<div id="later" title="Page 1 / 2">
        <p> 3 selected </p>
        <p data-i18n-skip>3 selected</p>
        <pre>3 selected</pre>
        <textarea placeholder="3 selected">3 selected</textarea>
        <select id="travelMapList"><option value="">3 selected</option><option>3 selected</option></select>
      </div>`,
    );
  });
  const later = () =>
    page.$eval("#later", (element) => [
      element.getAttribute("title"),
      element.querySelector("textarea")?.placeholder,
      ...Array.from(element.querySelectorAll("p, pre, textarea, option"), ({ textContent }) => textContent),
    ]);
  const [counted, plain] = ["3 ausgewählt", "3 selected"];
  assert.deepEqual(await later(), [
    "Seite 1 / 2",
    counted,
    ` ${counted} `,
    plain,
    plain,
    plain,
    counted,
    plain,
  ]);

  await page.$eval("#later p", (line) => {
    if (line.firstChild) line.firstChild.nodeValue = "1,204 selected";
  });
  assert.equal(await textOf("#later p"), "1,204 ausgewählt");
  assert.equal(await textOf("#partyList li:nth-child(2) .name"), NAME);
  await page.select(SELECTOR, "en");
  assert.equal(await textOf("#later p"), "1,204 selected");
  await page.$eval("#later", (element) => element.remove());
});

test("a status that says nothing new writes nothing, whatever the language", async () => {
  const line = "#liveSummary";
  await page.select(SELECTOR, "fr");
  await speaks(false);
  await page.evaluate(() => {
    const { catalog, apply } = (window as unknown as LanguageWindow).ZorvTranslateUi;
    const said = { fr: "Jeu connecté" } as (typeof catalog)[string];
    Object.assign(catalog, { "Game connected · 2 players": said });
    apply();
  });
  assert.equal(await textOf(line), "Jeu connecté");
  const text = await page.evaluateHandle((line) => document.querySelector(line)?.firstChild, line);
  await page.click('[data-tab="activity"]');
  await page.click("#clearActivityBtn");
  await page.click("#statusBtn");
  await says(page, "#activityOutput", "Game connected");
  assert.ok(await page.$eval(line, (line, text) => line.firstChild === text, text));
});

test("the next start speaks the chosen language from its first picture on", async () => {
  await page.select(SELECTOR, "de");
  // Looks at each picture just before it is drawn.
  await page.evaluateOnNewDocument(`{
    const seen = (window.seen = new Set());
    const look = () => {
      const button = document.querySelector("${BUTTON}");
      if (button && document.body.style.opacity !== "0") seen.add(button.textContent);
      requestAnimationFrame(look);
    };
    look();
  }`);
  await page.reload();
  await speaks(false);
  await page.waitForFunction(() => document.body.style.opacity === "");
  const seen = await page.evaluate(async () => {
    await new Promise(requestAnimationFrame);
    return [...(window as unknown as { seen: Set<string> }).seen];
  });
  assert.deepEqual(seen, [await textOf(BUTTON)]);
  assert.equal(await page.$eval(SELECTOR, (selector) => (selector as HTMLSelectElement).value), "de");
});

test("the catalog has every text of the page", { todo: "its content is on its way" }, async () => {
  const missing = await page.evaluate(() => {
    const { audit, text } = (window as unknown as LanguageWindow).ZorvTranslateUi;
    // Counters are translated without the catalog.
    const stays = audit().filter(({ source, key }) => key === null && text(source) === source);
    return stays.map(({ source }) => source);
  });
  assert.deepEqual(
    missing.filter((text) => !(text in preserved)),
    [],
  );
});
