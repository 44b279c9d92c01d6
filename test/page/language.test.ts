import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import preserved from "../../app/page/language/catalog/ui_language_preserved.json";
import type { zorvI18n } from "../../app/page/language/language.ts";
import type { ZorvTranslateUi } from "../../app/page/language/page_translator.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { openPage, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

type LanguageWindow = { zorvI18n: typeof zorvI18n; ZorvTranslateUi: typeof ZorvTranslateUi };

/** A player may be called like a button. */
const NAME = "Clear Local Log";
const BUTTON = "#clearActivityBtn";
const SELECTOR = "[data-language-selector]";
/** A choice of players, between others that the page names itself. */
const PICKER = '[data-target-picker="party-actions"] select';
const PLAYERS = `${PICKER} option`;

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession(["Alice", NAME]));
});

const textsOf = (selector: string) =>
  page.$$eval(selector, (elements) => elements.map(({ textContent }) => textContent?.trim()));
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
  // Meanwhile, something that comes late may draw itself, but not each time.
  await until("the page is as it was", async () => {
    const english = await markup();
    await page.select(SELECTOR, "de");
    await speaks(false);
    assert.notEqual(await markup(), english);
    assert.equal(await page.$eval("html", ({ lang }) => lang), "de");
    await page.select(SELECTOR, "es");
    await page.select(SELECTOR, "en");
    await speaks(true);
    return (await markup()) === english;
  });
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
        <select data-i18n-skip-options><option value="">3 selected</option><option>3 selected</option></select>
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
  const answered = '[data-of^="100%"] b';
  await page.$eval('[data-rarity-action="drop_rate_on"]', (button) => (button as HTMLElement).click());
  await says(page, answered, "100% Droprate an");
  assert.ok((await textsOf(PLAYERS)).some((player) => player?.includes(NAME)));
  await page.select(SELECTOR, "en");
  assert.equal(await textOf("#later p"), "1,204 selected");
  assert.equal(await textOf(answered), "100% Drop Rate On");
  await page.$eval("#later", (element) => element.remove());
});

test("a player keeps his name in a question, and the reason of a failure is translated with it", async () => {
  await page.select(SELECTOR, "es");
  await speaks(false);
  const cases: [english: string, spanish: string][] = [
    ['Deliver "Thornwick" to Save?', "¿Entrega de «Thornwick» para Save?"],
    ['Deliver "Thornwick" to me?', "¿Entrega de «Thornwick» para ti?"],
    [
      "Deliver 2 items to all players at level 5?",
      "¿Entrega de 2 objetos con nivel 5 para todos los jugadores?",
    ],
    [
      "The report could not be saved: The disk is full. Make room on it, then try again.",
      "No se ha podido guardar el informe: El disco está lleno. Haz sitio en él e inténtalo de nuevo.",
    ],
  ];
  const said = await page.evaluate(
    (texts) => {
      const { ZorvTranslateUi: translator } = window as unknown as {
        ZorvTranslateUi: { text(text: string): string };
      };
      return texts.map(translator.text);
    },
    cases.map(([english]) => english),
  );
  assert.deepEqual(
    said,
    cases.map(([, spanish]) => spanish),
  );
  await page.select(SELECTOR, "en");
});

test("an inventory is called by its player's name", async () => {
  await page.select(SELECTOR, "de");
  await speaks(false);
  await openPage(page, "Inventar & Bank");
  await page.select("#invTargetSelect", `1|${NAME}`);
  await page.click("#invRefreshBtn");
  await page.waitForFunction((name) => document.querySelector("#invReading")?.textContent === name, {}, NAME);
  await page.select(SELECTOR, "en");
});

test("a list goes on changing in every language", async () => {
  const before = await textsOf(PLAYERS);
  await page.select(SELECTOR, "de");
  await speaks(false);
  assert.notDeepEqual(await textsOf(PLAYERS), before);
  game.state.players.push({ index: 2, name: "Cara" });
  await page.$eval("#statusBtn", (button) => (button as HTMLElement).click());
  await says(page, PICKER, "Cara");
  await page.select(SELECTOR, "en");
  const added = (await textsOf(PLAYERS)).filter((player) => !before.includes(player));
  assert.deepEqual(added, ["Cara"]);
});

test("a status that says nothing new writes nothing, whatever the language", async () => {
  const line = "#liveSummary";
  await page.select(SELECTOR, "fr");
  await speaks(false);
  await page.evaluate(() => {
    const { catalog, apply } = (window as unknown as LanguageWindow).ZorvTranslateUi;
    const said = { fr: "Jeu connecté" } as (typeof catalog)[string];
    Object.assign(catalog, { "Game connected, 3 players": said });
    apply();
  });
  assert.equal(await textOf(line), "Jeu connecté");
  const text = await page.evaluateHandle((line) => document.querySelector(line)?.firstChild, line);
  for (const button of [BUTTON, "#statusBtn"]) {
    await page.$eval(button, (button) => (button as HTMLElement).click());
  }
  await says(page, "#activityOutput", "Game connected");
  assert.ok(await page.$eval(line, (line, text) => line.firstChild === text, text));
});

test("the editor in its frame is told the language when it asks, and with each change", async () => {
  const told = await page.evaluate(async () => {
    const { zorvI18n } = window as unknown as LanguageWindow;
    const frame = document.createElement("iframe");
    frame.id = "editorFrame";
    document.body.prepend(frame);
    const editor = frame.contentWindow;
    const told: unknown[] = [];
    const toldTwice = new Promise<void>((resolve) =>
      editor?.addEventListener("message", ({ data }) => {
        if (told.push(data) === 2) resolve();
        else zorvI18n.setLanguage("nl");
      }),
    );
    // Only the editor's own question is answered.
    for (const source of [window, editor]) {
      window.dispatchEvent(new MessageEvent("message", { data: { type: "zorv-ui-language-ready" }, source }));
    }
    await toldTwice;
    return told;
  });
  await page.$eval("#editorFrame", (frame) => frame.remove());
  assert.deepEqual(
    told,
    ["fr", "nl"].map((language) => ({ type: "zorv-ui-language", language })),
  );
});

test("the next start speaks the chosen language from its first picture on", async () => {
  await page.select(SELECTOR, "de");
  // Looks at each picture just before it is drawn.
  await page.evaluateOnNewDocument(`{
    const seen = (window.seen = new Set());
    const look = () => {
      const button = document.querySelector("${BUTTON}");
      // After a second, English is better than nothing.
      const counts = performance.now() < 1000 || button?.textContent !== "${NAME}";
      if (button && counts && document.body.style.opacity !== "0") seen.add(button.textContent);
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

test("the catalog has every text of the page", async () => {
  const said = await page.evaluate(() => (window as unknown as LanguageWindow).ZorvTranslateUi.audit());
  const missing = said.filter(({ source, key }) => key === null && !(source in preserved));
  assert.deepEqual(missing, []);
});
