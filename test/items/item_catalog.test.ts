import assert from "node:assert/strict";
import { readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, inSilence, noteCopied, openPage, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

/** In all that the filters ask for, it is unlike the others; its code has been cut off. */
const ODD_ONE = {
  serial: "@Ugr",
  type: "Shotgun",
  rarity: "Epic",
  manufacturer: "Jakobs",
  level: 12,
  dlc: "Gilded Glory",
  creator: "Uncle Pell",
  source: "A friend",
  brevane_validator: "ERROR",
  tags: ["No SMG"],
};

/** What the code site has sent last; other lists ship. */
const siteCodes = Array.from({ length: 60 }, (_, at) => ({
  name: `<b>Sixtysome</b> ${at + 1}`,
  serial: codeOfText(`13, 0, 1, 50| 2, ${5000 + at}|| {1} {2} {3} {4} {5}|`),
  type: "SMG",
  creator: "Aunt Pell",
  level: 50 - (at % 2),
  url: "javascript:alert(1)",
  catalog_parameters: { votes: 1000 - at },
  ...(at === 59 && ODD_ONE),
}));

let page: Page;
let game: PracticeGame;
let profile: string;

before(async () => {
  ({ page, game, profile } = await startSession());
  await writeFile(join(profile, "bl4_qeb_codes.json"), JSON.stringify({ entries: siteCodes }));
  await openPage(page, "Item Catalog");
  await says(page, "#bl4Status", "60 QEB");
});

const count = (text: string) => says(page, "#bl4Count", text);
const box = (place: number) => `.bl4-code-card:nth-of-type(${place}) input`;
const words = (place: number) => `.bl4-code-card:nth-of-type(${place}) > button`;
const sent = () =>
  game.requests.map(({ body }) => body).filter(({ action }) => /^give_/.test(String(action)));

test("a search finds codes by their words, and shows them in pages", async () => {
  await page.type("#bl4SearchInput", "pell smg sixtysome");
  // Otherwise the last letters may lead back to the first page later.
  await page.keyboard.press("Enter");
  await count("List: 0 codes · 60 match filters");
  await says(page, "#bl4PageLabel", "Showing 1–25 of 60 (sorted by votes) · Page 1 / 3");
  const scrolled = () => page.$eval("#bl4Cards", (cards) => cards.scrollTop);
  // The last letters may still have the list drawn anew, from its top.
  await page.waitForFunction(() => {
    const cards = document.getElementById("bl4Cards");
    cards?.scrollTo(0, 999);
    return cards?.scrollTop;
  });
  await page.click("#bl4NextPageBtn");
  await page.click("#bl4NextPageBtn");
  assert.equal(await scrolled(), 0, "each page is read from its beginning");
  await says(page, "#bl4PageLabel", "Showing 51–60 of 60 (sorted by votes) · Page 3 / 3");
  assert.ok(await page.$("#bl4NextPageBtn:disabled"));
  await page.click("#bl4PrevPageBtn");
  await says(page, "#bl4PageLabel", "Page 2 / 3");

  await page.click("#bl4ModdedSectionBtn");
  await count("0 match filters");
  await page.click("#bl4LegitSectionBtn");
  const choices = {
    Type: ODD_ONE.type,
    Rarity: ODD_ONE.rarity,
    Manufacturer: ODD_ONE.manufacturer,
    Level: "12",
    Dlc: ODD_ONE.dlc,
    Creator: ODD_ONE.creator,
    Source: ODD_ONE.source,
    Brevane: "Error",
  };
  for (const [filter, choice] of Object.entries(choices)) {
    await page.select(`#bl4${filter}Filter`, choice);
    await count("1 match filters");
    await page.select(`#bl4${filter}Filter`, "");
  }

  await page.select("#bl4BrevaneFilter", "Legit");
  await says(page, "#bl4Cards", "No BL4 codes match the current filters.");
  // Also while the filters are folded away.
  await says(page, "#bl4Chosen", "Legit");
  await says(page, "#bl4Detail", "No BL4 code is visible with the current filters.");
  await page.select("#bl4BrevaneFilter", "");
  await says(page, "#bl4PageLabel", "Page 1 / 3");
});

test("what is ticked is sent once the question is answered, also when it is no longer found", async () => {
  // The question keeps the names that it opens with.
  await says(page, words(2), "Bolted Weighty Thornwick");
  await page.evaluate(() => Object.assign(window, { firstCard: document.querySelector(".bl4-code-card") }));
  await page.click(box(3));
  await page.click(words(1));
  await count("List: 1 code");
  await page.keyboard.down("Shift");
  await page.click(words(2));
  await page.keyboard.up("Shift");
  await count("List: 2 codes");
  const isSame = "firstCard === document.querySelector('.bl4-code-card')";
  assert.equal(await page.evaluate(isSame), true, "the cards stay while they are ticked");

  await page.locator("#bl4SearchInput").fill("milestone");
  await says(page, words(1), "Milestone");
  await says(page, "#bl4DeliveryItems", "2 of them are hidden by the filters");
  await page.locator("#bl4SerialCopies").fill("3");
  await page.click("#bl4SendBtn");
  await says(page, "#bl4InlineConfirmText", "Deliver 2 selected BL4 codes to me?");
  await says(page, "#bl4InlineConfirmText", "Copies: 3 each → 6 total serials.");
  await says(page, "#bl4InlineConfirmText", "2 of them are hidden by the filters");
  await says(page, "#bl4InlineConfirmText", "Thornwick (Level 50), Bolted Weighty Thornwick (Level 49)");
  await page.click("#bl4InlineConfirmDialog [type=button]");
  await answered(page, "BL4 delivery cancelled.");
  assert.deepEqual(sent(), []);

  await page.click("#bl4SendBtn");
  await page.click("#bl4InlineConfirmDialog .primary", { count: 2 });
  await answered(page, "6 items have arrived: Me.");
  const [delivery, ...others] = sent();
  assert.deepEqual(others, []);
  assert.equal(delivery?.action, "give_serial_local");
  const [first, second] = siteCodes.map(({ serial }) => serial);
  const lines = [first, first, first, second, second, second].join("\n");
  assert.ok(JSON.stringify(delivery).includes(JSON.stringify({ serial_text: lines }).slice(1, -1)));
  // The next ones are meant alone.
  await page.click(box(1));
  await count("List: 1 code");
  await page.click(box(2));
  await count("List: 2 codes");
  // Of what the game refuses, nothing has been sent.
  game.answerNext("refused", "give_serial_local");
  await page.click("#bl4SendBtn");
  await page.locator("#bl4InlineConfirmDialog .primary").click();
  await answered(page, "told to refuse");
  await page.click(box(3));
  await count("List: 3 codes");
});

const isAsked = (asked: boolean) =>
  page.waitForFunction(
    (asked) => (document.querySelector("#bl4InlineConfirmDialog") !== null) === asked,
    {},
    asked,
  );

/** A button is in sight where a click on its middle would reach it. */
const unseenAnswers = () =>
  page.$$eval("#bl4InlineConfirmDialog button", (buttons) =>
    buttons
      .filter((button) => {
        const { left, top, width, height } = button.getBoundingClientRect();
        return document.elementFromPoint(left + width / 2, top + height / 2) !== button;
      })
      .map(({ textContent }) => textContent),
  );

test("a question is in sight in any window, and so is what Enter does there", async () => {
  const size = page.viewport();
  const before = sent().length;
  for (const [width, height] of [
    [1280, 820],
    [900, 650],
    [480, 420],
  ] as const) {
    await page.setViewport({ width, height });
    // In the smallest one, what sends to others may stand before it.
    await page.$eval("#bl4SpawnInBtn", (button) => button.scrollIntoView({ block: "center" }));
    await page.click("#bl4SpawnInBtn");
    await isAsked(true);
    assert.deepEqual(await unseenAnswers(), [], `${width} × ${height}`);
    const focus = await page.evaluate(() => {
      const { activeElement } = document;
      return [activeElement?.textContent, activeElement && getComputedStyle(activeElement).outlineStyle];
    });
    assert.deepEqual(focus, ["Confirm", "solid"]);
    await page.keyboard.press("Escape");
    await isAsked(false);
  }
  await page.setViewport(size);
  assert.equal(sent().length, before);
});

test("in a small window, what sends stays in sight and in its place, whatever is found and delivered", async () => {
  await page.setViewport({ width: 900, height: 650 });
  const place = () =>
    page.$eval("#bl4SendBtn", (button) => {
      const { top, bottom } = button.getBoundingClientRect();
      return { top, isInSight: bottom < innerHeight };
    });
  const search = page.locator("#bl4SearchInput");
  await search.fill("sixtysome");
  await count("60 match filters");
  const before = await place();
  assert.ok(before.isInSight);
  await search.fill("no such code");
  await count("0 match filters");
  assert.deepEqual(await place(), before);

  game.state.status = { serial_delivery: { active: true, method: "direct", total: 2, index: 1 } };
  await page.click("#statusBtn");
  // The end of the one before may still stand there.
  await says(page, "#zorvBulkMeta", "batch 1/2");
  assert.deepEqual(await place(), before);
  game.state.status = { serial_delivery: { active: false } };
  await page.waitForSelector("#zorvBulkProgress", { hidden: true });
  game.state.status = {};
  await search.fill("milestone");
  await count("6 match filters");
  await page.setViewport({ width: 1280, height: 820 });
});

test("the question says to whom the codes go, at which level, and which can't have it and stay here", async () => {
  // Also those that are not found now.
  await page.click("#bl4ClearSelectionBtn");
  await count("List: 0 codes");
  const milestone = await page.$eval(".bl4-code-card", (card) => (card as HTMLElement).dataset.code);
  await page.click(box(1));
  await page.locator("#bl4SearchInput").fill(ODD_ONE.creator);
  await count("1 match filters");
  await page.click(box(1));
  await page.locator("#bl4SerialCopies").fill("1");
  await page.select("#bl4TargetSelect", "1|Bob");
  await page.locator("#bl4DeliveryLevel").fill("30");
  assert.equal(await page.$eval("select#bl4OverrideLevel", ({ value }) => value), "false");
  await page.select("#bl4OverrideLevel", "true");
  // A double click asks once, for whom it was meant: the next receiver may be chosen before the question comes.
  await page.evaluate(() => {
    for (let click = 0; click < 2; click++) document.querySelector<HTMLElement>("#bl4SendBtn")?.click();
    const names = document.querySelector<HTMLSelectElement>("#bl4TargetSelect");
    Object.assign(names ?? {}, { value: "0|Alice" });
    names?.dispatchEvent(new Event("change", { bubbles: true }));
  });
  // The level is tried first, by tools that may still be busy with cards.
  await isAsked(true);
  await says(page, "#bl4DeliveryStatus", "Give to Bob Checking");
  await says(page, "#bl4InlineConfirmText", "Bob at level 30?");
  await says(page, "#bl4InlineConfirmText", "1 selected code(s) will be skipped");
  const before = sent().length;
  await page.click("#bl4InlineConfirmDialog .primary");
  await isAsked(false);
  await until("the codes go out", () => sent().length > before);
  const { action, payload } = sent().at(-1) ?? {};
  const { serial_text, serial_override_level, serial_level } = recordOf(payload);
  assert.deepEqual([action, serial_text], ["give_serial_selected", milestone]);
  assert.deepEqual([serial_override_level, serial_level], [true, 30]);
  // The next one for him is another one, which the same words would leave open.
  await answered(page, "The item has arrived: Bob. (Milestone)");
  await page.click("#bl4ClearSelectionBtn");
  const told = await page.$eval("#bl4DeliveryStatus", ({ textContent }) => textContent ?? "");
  assert.doesNotMatch(told, /arrived/, "of what is chosen next, nothing has");
  await page.select("#bl4OverrideLevel", "false");
});

test("a code is saved once, and then brought up to date", async () => {
  await page.locator("#bl4SearchInput").fill("sixtysome");
  await count("60 match filters");
  await page.click(words(2));
  await page.click(box(1));
  await page.click("#bl4OpenCode > summary");
  await page.click("#bl4BookmarkBtn");
  await answered(page, "1 added, 0 updated, in the folder SMG");
  await page.click("#bl4BookmarkBtn");
  await answered(page, "0 added, 1 updated, in the folder SMG");
  const { bookmarks } = JSON.parse(await readFile(join(profile, "serial_bookmarks.json"), "utf8"));
  assert.equal(bookmarks.length, 1);
  assert.equal(bookmarks[0].group, "SMG");
  assert.equal(bookmarks[0].serial, siteCodes[1]?.serial, "the open one, not what is ticked");
});

test("whoever fills in the fields for the next item by the time that one goes out leaves it as it was", async () => {
  await page.locator("#bl4SerialCopies").fill("1");
  const before = sent().length;
  await inSilence(page, game, async () => {
    await page.click("#bl4SpawnInBtn");
    await says(page, "#bl4DeliveryStatus", "Sending...");
    await page.select("#bl4OverrideLevel", "true");
  });
  await page.locator("#bl4InlineConfirmDialog .primary").click();
  await until("the item goes out", () => sent().length > before);
  const { action, payload } = sent().at(-1) ?? {};
  assert.deepEqual([action, recordOf(payload).serial_override_level], ["give_serial_local", false]);
  assert.equal(await page.evaluate(() => document.activeElement?.id), "bl4SearchInput");
});

test("an item that is sent while the tools still try the level of the last one goes out as well", async () => {
  await page.click("#bl4ClearSelectionBtn");
  await page.select("#bl4OverrideLevel", "true");
  const before = sent().length;
  await page.evaluate(
    (controls) => {
      for (const control of controls) document.querySelector<HTMLElement>(control)?.click();
    },
    [words(1), "#bl4SpawnInBtn", words(2), "#bl4SpawnInBtn"],
  );
  for (const level of [50, 49]) {
    await says(page, "#bl4InlineConfirmText", `(Level ${level})`);
    await page.click("#bl4InlineConfirmDialog .primary");
  }
  const codes = () =>
    sent()
      .slice(before)
      .map(({ payload }) => recordOf(payload).serial_text);
  await until("both go out", () => codes().length === 2);
  assert.deepEqual(codes(), [siteCodes[0]?.serial, siteCodes[1]?.serial]);
});

test("the codes of all pages are copied, saved and pinned together", async () => {
  const serials = siteCodes.map(({ serial }) => serial).join("\n");
  const copied = await noteCopied(page);
  // What was found before stays picked.
  for (const type of ["Shotgun", "SMG", ""]) {
    await page.select("#bl4TypeFilter", type);
    if (type) await page.click("#bl4SelectAllBtn");
  }
  await count("List: 60 codes · 60 match filters");
  await page.click("#bl4ListFold > summary");
  // What the page finds out about so many, and tells of the last delivery, may push the answers out of sight.
  await page.click("#bl4CopySelectedBtn");
  await says(page, "#bl4ListFold", "60 BL4 serial(s) copied.");
  assert.equal(await copied(), serials);
  await page.click("#bl4ImportSelectedBtn");
  await says(page, "#bl4ListFold", "59 added, 1 updated, in the folders SMG, Shotgun");
  await page.select("#bl4OverrideLevel", "true");
  await page.click("#bl4PinBtn");
  await page.locator("#quickMenuAddConfirmBtn").click();
  await answered(page, "Pinned 60 BL4 Codes to page 1, slot 1.");
  const [slot] = game.state.quick_menu.layout.pages[0] ?? [];
  const { serial_text, serial_override_level, serial_level } = recordOf(slot?.payload);
  assert.deepEqual([slot?.action, serial_text], ["give_serial_selected", serials]);
  assert.deepEqual([serial_override_level, serial_level], [true, 30]);
  await openPage(page, "Item Catalog");

  // Whoever has copied or saved a part of his list goes on with it.
  await page.click("#bl4ClearSelectionBtn");
  await page.click(words(1));
  await page.click("#bl4ImportSelectedBtn");
  // The page scrolls to this answer, and moves the next button away.
  await says(page, "#bl4ListFold", "0 added, 1 updated, in the folder SMG");
  await page.click("#bl4CopySelectedBtn");
  await page.click(box(2));
  await count("List: 2 codes");
});

test("the parts of the open code are copied once they are there, and nothing in their place", async () => {
  const copied = await noteCopied(page);
  await page.click("#bl4BreakdownFold > summary");
  await page.waitForFunction(() => document.querySelector<HTMLTextAreaElement>("#bl4Breakdown")?.value);
  /** All at once: the parts of a code that this opens can't be there yet. */
  const click = (...controls: string[]) =>
    page.evaluate((controls) => {
      for (const control of controls) document.querySelector<HTMLElement>(control)?.click();
    }, controls);
  await click(words(2), "#bl4CopyBreakdownBtn", words(1));
  await says(page, "#bl4BreakdownFold .answer", "Cancelled.");
  await click(words(2), "#bl4CopyBreakdownBtn");
  await says(page, "#bl4BreakdownFold .answer", "BL4 parts breakdown copied.");
  assert.match(await copied(), /^Type: 13 .*\nLevel: 50\nOther values: .* 5001\n/);
  await page.click("#bl4CopySerialBtn");
  await answered(page, "BL4 serial copied.");
  assert.equal(await copied(), siteCodes[1]?.serial);
  assert.equal(
    await page.$eval("#bl4Serial", (field) => (field as HTMLTextAreaElement).value),
    await copied(),
  );

  const card = '[data-field="bl4Serial"]';
  await page.click(`${card} > summary`);
  await says(page, `${card} .item-words`, "Bolted Weighty Thornwick");
  await page.click(`${card} > summary`);

  await page.select("#bl4BrevaneFilter", "Error");
  await says(page, "#bl4Detail", "TypeShotgunManufacturerJakobsRarityEpicCreatorUncle PellItem Level12");
  await page.click("#bl4CopyBreakdownBtn");
  await answered(page, "BL4 parts breakdown is empty.");
  await page.select("#bl4BrevaneFilter", "");
  await page.click("#bl4BreakdownFold > summary");
  await page.click("#bl4ClearSelectionBtn");
});

test("what the validator says of a code stays until another one is opened", async () => {
  await page.select("#bl4BrevaneFilter", "Unchecked");
  await page.click(words(1));
  // What its list leaves out stays known, also while the player sees others.
  await says(page, "#bl4Detail", "Vladof");
  await page.click("#bl4NextPageBtn");
  await page.click("#bl4ValidateBtn");
  await answered(page, "Confirmed: ");
  assert.match((await page.$eval("#bl4Detail", ({ textContent }) => textContent)) ?? "", /Vladof/);
  await page.click("#bl4PrevPageBtn");
  await says(page, ".bl4-code-card:nth-of-type(1)", "Legit");
  await page.click(words(2));
  await page.waitForFunction(() =>
    [...document.querySelectorAll("#bl4OpenCode .answer")].every(
      (line) => !line.textContent?.includes("Confirmed"),
    ),
  );
});

test("what a catalog brings is text, and leads nowhere but to the web", async () => {
  assert.equal(await page.$("#tab-bl4-codes b b, .bl4-code-card strong b, #bl4Detail b"), null);
  await page.click("#bl4OpenLootlemonBtn");
  await answered(page, "This code has no public source link.");
});

test("once newer lists have come, the player begins anew in them, and reads how many codes there are", async () => {
  await page.locator("#bl4SearchInput").fill("sixtysome");
  for (const [filter, choice] of Object.entries({
    Type: "SMG",
    Creator: "Aunt Pell",
    Brevane: "Unchecked",
  })) {
    await page.select(`#bl4${filter}Filter`, choice);
  }
  await page.click("#bl4NextPageBtn");
  await page.click(words(1));
  await count("List: 1 code");
  await writeFile(join(profile, "bl4_qeb_codes.json"), JSON.stringify({ entries: siteCodes.slice(0, 7) }));
  await rm(join(profile, "zorv_data", "travelstations.json"), { force: true });
  await page.click("#bl4DataMenu summary");
  await page.click("#bl4RefreshCatalogsBtn");
  for (const told of ["updated", " 7 QEB"]) await says(page, "#bl4DataAnswer", told);
  await says(page, "#bl4DataCatalogStatus", "last check");
  await count("List: 0 codes · 7 match filters");
  assert.equal(await page.$eval("#bl4Chosen", ({ textContent }) => textContent?.trim()), "Aunt Pell");
});

test("the downloaded lists can be cleared, and got again", async () => {
  await openPage(page, "Updates & Backups");
  await page.click("#updatesDetails > summary");
  // What the page finds out about the game meanwhile moves it.
  await page.$eval("#dataCacheClearBtn", (button) => (button as HTMLElement).click());
  await page.locator("#confirmDialog .primary").click();
  await says(page, "#dataCacheSummary", "Catalog cache is empty.");
  await assert.rejects(readFile(join(profile, "bl4_qeb_codes.json")));
  await page.click("#refreshDataCatalogsBtn");
  await says(page, "#dataCatalogSummary", "updated");
  await says(page, "#dataCacheSummary", "downloaded cache file(s)");
});
