import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { codeOfText } from "../practice/features/item_codes.ts";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { type PracticeCodeSite, startCodeSite } from "../practice/services/code_site.ts";
import { startRollSite } from "../practice/services/roll_site.ts";
import { newHome, startApplication } from "./application.ts";
import { cancels } from "./cancelled_question.ts";
import { noteCopied, openPage, pastWelcome, says } from "./page_steps.ts";

const CODE = codeOfText("13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|");
const OTHER_CODE = codeOfText("13, 0, 1, 49| 2, 1755|| {1} {2} {3} {4} {5} {5}|");
const PICTURE =
  "app/resources/native_card_ui/uiresources/components/rarity_pips/assets/ui_art_asset/rarity_pip_01_common.png";

let page: Page;
let game: PracticeGame;
let site: PracticeCodeSite;
const rolls = await startRollSite();

before(async () => {
  site = await startCodeSite();
  process.env.ZORV_CODE_SITE_URL = site.address;
  process.env.ZORV_ROLL_SITE_URL = rolls.address;
  const home = await newHome();
  game = await startPracticeGame(home);
  ({ page } = await startApplication(home));
  await pastWelcome(page);
  await openPage(page, "Item Catalog");
});
after(async () => {
  await game?.stop();
  await site.stop();
  await rolls.stop();
});

const told = (text: string) => says(page, "#qebSubmitStatus", text);
const held = (field: string) => page.$eval(field, (field) => (field as HTMLInputElement).value);
/** One right after the other, before anything can come in between. */
const clickAtOnce = (...buttons: string[]) =>
  page.evaluate((buttons) => {
    for (const button of buttons) document.querySelector<HTMLElement>(button)?.click();
  }, buttons);
// Whoever clicks twice means it once.
const submit = () => page.click("#qebSubmitSendBtn", { count: 2 });
const open = async () => {
  // Who clicks twice wants it open.
  await page.click("#bl4SubmitQebBtn", { count: 2 });
  await page.waitForSelector("#qebSubmitModal[open]");
};
/** By its contents: the browser that stands in for the one of Windows has other paths. */
const choosePicture = async () =>
  page.$eval(
    "#qebSubmitImage",
    (field, contents) => {
      const chosen = new DataTransfer();
      const bytes = Uint8Array.from(atob(contents), (sign) => sign.charCodeAt(0));
      chosen.items.add(new File([bytes], "my picture.png", { type: "image/png" }));
      (field as HTMLInputElement).files = chosen.files;
      field.dispatchEvent(new Event("change", { bubbles: true }));
    },
    await readFile(PICTURE, "base64"),
  );

test("while one site is silent, the codes of the other one come all the same", async () => {
  await says(page, "#bl4Status", "Loaded");
  const isAsked = site.answerNext("GET", "silence");
  await page.click("#bl4DataMenu summary");
  await page.click("#bl4RefreshQebBtn");
  await isAsked;
  await says(page, "#bl4Status", "Getting new codes");
  await page.click("#bl4RefreshVazaridedBtn");
  await says(page, "#bl4Status", "16 published rolls.");
  assert.ok(await page.$("#bl4RefreshQebBtn:disabled"), "the site has not answered yet");
  site.hangUp();
  await page.waitForSelector("#bl4RefreshQebBtn:enabled");
  await page.click("#bl4DataMenu summary");
});

test("an empty form asks for the code first", async () => {
  await open();
  await page.focus("#qebSubmitCreator");
  await submit();
  assert.ok(await page.$("#qebSubmitBase85:focus"));
});

test("a pasted code brings its card, which fills the form", async () => {
  await page.locator("#qebSubmitName").fill("My bee ");
  await page.select("#qebSubmitListing", "Legit");
  // What he has copied last was something else.
  await page.locator("#qebSubmitBase85").fill("hello");
  await told("This is no item");
  await page.locator("#qebSubmitBase85").fill(CODE);
  // The first card starts a browser.
  await page.waitForSelector("#qebSubmitImagePreview img");
  await told("Item card generated. Auto-filled category, type, rarity.");
  await page.waitForSelector('#qebSubmitCardPreview img[alt="Bolted Weighty Thornwick"]');
  // It has come between two words.
  await page.type("#qebSubmitName", "gun");
  assert.equal(await held("#qebSubmitName"), "My bee gun");
  assert.equal(await held("#qebSubmitType"), "SMG");
  assert.match(await held("#qebSubmitDeserialized"), /^13, 0, 1, 50/);
  assert.equal(await held("#qebSubmitListing"), "Legit");

  await page.select("#qebSubmitCategory", "Jakobs");
  await page.select("#qebSubmitType", "Shotgun");
  await page.click("#qebSubmitCardBtn");
  await told("Item card generated. Auto-filled name, category, type, rarity.");
  assert.equal(await held("#qebSubmitName"), "Bolted Weighty Thornwick");
  assert.equal(await held("#qebSubmitCategory"), "Vladof");
});

test("the player's own picture stays, though the card that he asked for before comes later", async () => {
  await page.$eval("#qebSubmitUseCardShotBtn", (button) => (button as HTMLElement).click());
  await choosePicture();
  // Cards are drawn one after the other.
  await page.evaluate((serial) => zorv.captureNativeCard({ serial }), CODE);
  await says(page, "#qebSubmitShotStatus", "Screenshot: uploaded file");
  // So it does when a new card is asked for before that one has taken its place.
  await clickAtOnce("#qebSubmitUseCardShotBtn", "#qebSubmitCardBtn");
  await told("Item card generated.");
  await says(page, "#qebSubmitShotStatus", "Screenshot: uploaded file");
});

test("the next code brings its own card, and leaves what the player has chosen", async () => {
  await page.locator("#qebSubmitBase85").fill(OTHER_CODE);
  await says(page, "#qebSubmitPayloadPreview", "deserialized: 13, 0, 1, 49");
  await told("Item card generated.");
  await says(page, "#qebSubmitShotStatus", "Screenshot: uploaded file");
  assert.equal(await held("#qebSubmitListing"), "Legit");
  await page.click("#qebSubmitUseCardShotBtn");
  await says(page, "#qebSubmitShotStatus", "Screenshot: generated item card.");
  // To take it once more makes it no picture of the player's own, which would stay with the next code.
  await clickAtOnce("#qebSubmitUseCardShotBtn", "#qebSubmitCardBtn");
  await told("Item card generated.");
  await page.locator("#qebSubmitBase85").fill(CODE);
  await says(page, "#qebSubmitPayloadPreview", "name: Bolted Weighty Thornwick");
  await says(page, "#qebSubmitShotStatus", "Screenshot: generated item card.");
});

test("the card in front of the form stays while the player clicks in it", async () => {
  await page.click("#qebSubmitCardPreview .item-card-view-button");
  await page.click(".item-card-preview output");
  await page.click(".item-card-preview [data-close]");
  await page.waitForSelector("#qebSubmitCardPreview .item-card-view-button:focus");
});

test("to look at the card sends nothing, and asks for nothing that is missing", async () => {
  const sent = await page.evaluateHandle(() => {
    const sent: string[] = [];
    for (const type of ["submit", "invalid"]) addEventListener(type, () => sent.push(type), true);
    return sent;
  });
  await page.click("#qebSubmitCardPreview .item-card-view-button");
  await page.click(".item-card-preview [data-close]");
  assert.deepEqual(await sent.jsonValue(), []);
});

test("what is missing is pointed at, and a refusal or an empty answer is no success", async () => {
  // Each maker has types of his own.
  await page.select("#qebSubmitCategory", "Atlas");
  await submit();
  assert.ok(await page.$("#qebSubmitType:focus"));
  await page.select("#qebSubmitCategory", "Vladof");
  await page.select("#qebSubmitType", "SMG");
  await submit();
  assert.ok(await page.$("#qebSubmitCreator:focus"));
  await page.type("#qebSubmitCreator", "Zoë");
  await page.select("#qebSubmitListing", "Modded");
  void site.answerNext("POST", "refused");
  await submit();
  await told("The practice code site was told to refuse this.");

  void site.answerNext("POST", "error page");
  await submit();
  await told("QEB submission failed with HTTP 502.");

  void site.answerNext("POST", "empty");
  await submit();
  await told(
    "QEB did not confirm acceptance. Review the response before retrying to avoid a duplicate submission.",
  );
  await says(page, "#qebSubmitResult", "failed or rejected");
});

test("a form that was closed by mistake is still there, and is sent once", async () => {
  await page.keyboard.press("Escape");
  await page.waitForSelector("#qebSubmitModal:not([open])");
  await open();
  await cancels(page, "#qebSubmitClearBtn", "What you have entered is lost.");
  assert.equal(await held("#qebSubmitCreator"), "Zoë");
  const { length } = site.pending;
  await page.$eval("#qebSubmitSendBtn", (button) => {
    for (let click = 0; click < 5; click++) (button as HTMLElement).click();
  });
  await told("Submitted to QEB Pending for developer review. Edit URL: http://127.0.0.1");
  await page.click("#qebSubmitCloseBtn");
  await says(page, "#bl4Status", "Submitted code to QEB Pending for developer review.");

  assert.equal(site.pending.length, length + 1);
  const { fields = {}, image } = site.pending.at(-1) ?? {};
  const { listing, creator, name, category, type, rarity, dlc, base85, notes = "" } = fields;
  assert.deepEqual([listing, creator, category, base85], ["Modded", "Zoë", "Vladof", CODE]);
  assert.deepEqual([name, type, rarity, dlc], ["Bolted Weighty Thornwick", "SMG", "Legendary", "Base Game"]);
  assert.match(notes, /^\{1\} - /);
  assert.equal(
    Buffer.from(image?.base64 ?? "", "base64")
      .subarray(1, 4)
      .toString(),
    "PNG",
  );

  await open();
  assert.equal(await held("#qebSubmitCreator"), "");
  await told("Paste a @U Base85 code");
});

test("the picture that the player has chosen last is the one that is sent", async () => {
  await page.type("#qebSubmitCreator", "Zoë");
  await page.locator("#qebSubmitBase85").fill(CODE);
  await told("Item card generated.");
  await page.select("#qebSubmitListing", "Legit");
  const copied = await noteCopied(page);
  await page.$eval("#qebSubmitCopyPayloadBtn", (button) => (button as HTMLElement).click());
  await told("Submission preview copied.");
  assert.match(await copied(), /^action: submit\nlisting: Legit\n/);
  const { length } = site.pending;
  // The player has thought better of it, twice. Until the card is drawn, his own picture is not sent in its place.
  await choosePicture();
  await clickAtOnce("#qebSubmitUseCardShotBtn", "#qebSubmitSendBtn");
  await says(page, "#qebSubmitShotStatus", "Screenshot: generated item card.");
  await choosePicture();
  await submit();
  await told("Submitted to QEB Pending for developer review.");
  assert.equal(site.pending.length, length + 1);
  assert.equal(site.pending.at(-1)?.image?.base64, await readFile(PICTURE, "base64"));
});

test("a late answer is not taken for that of the next code", async () => {
  await page.locator("#qebSubmitBase85").fill(OTHER_CODE);
  await told("Item card generated.");
  const name = await held("#qebSubmitName");
  const hasCome = site.answerNext("POST", "silence");
  await submit();
  await hasCome;
  await cancels(page, ".workspace-mode-button", "Your code is still being submitted");
  await page.locator("#qebSubmitBase85").fill(CODE);
  await told("Item card generated.");
  site.hangUp();
  await told(`${name}: QEB submission failed: the site's answer has not arrived. It may have your code`);
  await says(page, "#qebSubmitResult", `Item: ${name}`);
});

test("whoever asks for the newest codes gets them from the site that he has asked", async () => {
  await page.keyboard.press("Escape");
  await page.click("#bl4DataMenu summary");
  await page.click("#bl4RefreshQebBtn");
  await says(page, "#bl4DataAnswer", "Refreshed 29 QEB code(s).");
  await page.click("#bl4RefreshVazaridedBtn");
  await says(page, "#bl4DataAnswer", "Vazarided is up to date.");
});
