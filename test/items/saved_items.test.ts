import assert from "node:assert/strict";
import { mkdir, readFile, rename, rmdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { SerialBookmark } from "../../app/features/saved_items/shared/index.ts";
import { recordOf } from "../../app/shared/loose_values.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { put } from "../catalog_files.ts";
import { answered, noteCopied, openPage, pastWelcome, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

const thornwick = (seed: number) => codeOfText(`13, 0, 1, 50| 2, ${seed}|| {1} {2} {3} {4} {5}|`);
const CODES = [1, 2, 3].map(thornwick);

let file: string;
let page: Page;
let game: PracticeGame;

before(async () => {
  let profile: string;
  ({ page, game, profile } = await startSession());
  file = join(profile, "serial_bookmarks.json");
  await openPage(page, "Saved Items & Community");
  await says(page, "#bookmarkRows", "No saved serial bookmarks yet.");
});

const status = (text: string) => says(page, "#bookmarkStatus", text);
const count = (text: string) => says(page, "#bookmarkCount", text);
const row = (place: number) => `.bookmark-row:nth-of-type(${place}) > button`;
const type = (field: string, text: string) => page.locator(field).fill(text);
const textIn = (field: string) => page.$eval(field, (field) => (field as HTMLInputElement).value);
const saved = async (): Promise<SerialBookmark[]> => JSON.parse(await readFile(file, "utf8")).bookmarks;
const sent = () =>
  game.requests.map(({ body }) => body).filter(({ action }) => /^give_/.test(String(action)));

test("pasted codes become items with names of their own, ready to be sent", async () => {
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", CODES.join("\n"));
  await page.click("#bookmarkSaveBtn");
  await status("Added 3 bookmarks to Default.");
  // The second half of a double click finds an empty form.
  await page.$eval("#bookmarkSaveBtn", (button) =>
    button.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 })),
  );
  await status("Added 3 bookmarks to Default.");
  await count("3 shown / 3 saved | 3 selected");
  await says(page, row(3), "Bolted Weighty Thornwick (3)");
  await says(page, "#savedDeliverySelection", "3 item(s) selected · My saved items");
  assert.equal(await textIn("#bookmarkSerial"), "");
});

test("the question before several items names them", async () => {
  await page.click("#savedSendBtn");
  await says(page, "#savedDeliveryConfirmText li:nth-child(3)", "Bolted Weighty Thornwick (3)");
  await page.keyboard.press("Escape");
  await page.select("#savedSendMode", "selected");
});

test("with a bad code among them nothing is added, and the codes stay in the box", async () => {
  const before = await readFile(file);
  const codes = `${thornwick(4)} 13,0,1`;
  await type("#bookmarkSerial", codes);
  await page.click("#bookmarkSaveBtn");
  await status("Cannot save: code 2 is not a single @U code. Nothing was added.");
  assert.deepEqual(await readFile(file), before);

  // Nor does a click on an item take them away, or on a folder.
  await page.click(row(1));
  await count("2 selected");
  await status("The editor still holds your unsaved text");
  await page.click('[data-saved-folder="Default"]');
  await count("0 selected");
  assert.equal(await textIn("#bookmarkSerial"), codes);
  await type("#bookmarkSerial", "");
});

const isStatusInSight = () =>
  page.$eval("#bookmarkStatus", (line) => {
    const { left, top, height } = line.getBoundingClientRect();
    return line.contains(document.elementFromPoint(left + 30, top + height / 2));
  });

test("in a small window, whoever saves far below the list reads there how it went", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", "no code");
  await page.click("#bookmarkSaveBtn");
  await status("Cannot save: code 1 is not a single @U code.");
  assert.ok(await isStatusInSight());
  await type("#bookmarkSerial", "");
  await page.setViewport({ width: 1280, height: 820 });
});

test("the card of the code in the editor comes once the game has time for it", async () => {
  const { card_export } = game.state;
  card_export.refusal = "The game is busy.";
  await type("#bookmarkSerial", thornwick(20));
  await page.click("#bookmarkPreviewBtn");
  await says(page, "#bookmarkCardHost", "The game is busy.");
  card_export.refusal = "";
  await page.waitForSelector("#bookmarkCardHost img");
  await page.waitForSelector("#bookmarkScreenshotBtn:enabled");
});

test("a card that was missing out of sight does not come beside another code", async () => {
  const { card_export, players } = game.state;
  card_export.refusal = "New game cards require a solo session";
  await type("#bookmarkSerial", thornwick(21));
  await page.click("#bookmarkPreviewBtn");
  await page.waitForSelector("#cardRefusal:not([hidden])");
  await page.$eval("#bookmarkSerial", (field) => field.scrollIntoView({ block: "end" }));
  card_export.refusal = "";
  game.state.players = players.slice(0, 1);
  await page.waitForSelector("#cardRefusal", { hidden: true });

  await page.$eval("#bookmarkSerial", (field) => (field as HTMLTextAreaElement).select());
  await page.keyboard.type(thornwick(22));
  // By the end, whatever is missing there would be on its way.
  const shown = await page.$eval("#bookmarkCardHost", async (place) => {
    place.scrollIntoView();
    for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
    return place.textContent;
  });
  game.state.players = players;
  await type("#bookmarkSerial", "");
  assert.equal(shown, "");
});

test("a line at the window's end does not push out of sight how it went", async () => {
  await page.click(row(1));
  await page.$eval("#bookmarkEditor", (editor) => editor.removeAttribute("open"));
  await page.click("#bookmarkImportBtn");
  await status("Serial Tools has no output/input to import.");
  await page.waitForSelector("#bookmarkEditor[open]");
  const focused = await page.evaluate(() => document.activeElement?.id);
  assert.equal(focused, "bookmarkImportBtn", "nothing is pasted into the chosen item");
  // It would be gone with the next card that is drawn.
  const style = await page.addStyleTag({
    content: "#cardRefusal { display: block !important; height: 36px }",
  });
  assert.ok(await isStatusInSight());
  await style.evaluate((element) => element.remove());
});

test("what was converted is there to be saved", async () => {
  const code = thornwick(23);
  await page.$eval("textarea#serialToolsInput", (box, code) => Object.assign(box, { value: code }), code);
  await page.click("#bookmarkImportBtn");
  await status("Imported text from Serial Tools.");
  assert.equal(await textIn("#bookmarkSerial"), code);
  await type("#bookmarkSerial", "");
});

test("a folder is made, filled, found through and deleted with what the question has named", async () => {
  await page.click(".saved-folders summary");
  await page.click('[data-saved-folder="All"]');
  await page.click(row(2));
  await type("#bookmarkNewFolderPath", "Raid/ Long  Guns");
  await page.click("#bookmarkCreateFolderBtn");
  await status("Created folder: Raid / Long Guns.");
  // What was picked is still there, and so is where it goes.
  await page.click("#bookmarkMoveFolderBtn");
  await status("Moved 1 bookmark(s) to Raid / Long Guns.");
  await page.locator("#bookmarkStatus button").click();
  await status("Brought back 1 selected bookmark(s).");
  await count("3 shown / 3 saved");
  await page.select("#bookmarkGroupFilter", "Default");
  await page.click(row(2));
  await page.click("#bookmarkMoveFolderBtn");
  await status("Moved 1 bookmark(s) to Raid / Long Guns.");
  await page.click('[data-saved-folder="Raid"]');
  await count("1 shown / 3 saved | 0 selected");
  await page.click(row(1));

  await page.click("#bookmarkDeleteFolderBtn");
  await says(page, "#confirmText", 'Delete folder "Raid", its subfolders, and 1 bookmark(s)?');
  await says(page, "#confirmText li", "Bolted Weighty Thornwick (2)");
  await page.locator("#confirmDialog [type=button]").click();
  await count("1 shown / 3 saved");
  await page.click("#bookmarkDeleteFolderBtn");
  const offered = page.evaluate(() => {
    const line = document.querySelector("#bookmarkStatus");
    const count = document.querySelector("#bookmarkCount");
    return new Promise((tell) => {
      const look = () => tell(line?.querySelector("button")?.textContent);
      if (count)
        new MutationObserver(look).observe(count, { childList: true, subtree: true, characterData: true });
    });
  });
  await page.locator("#confirmDialog .primary").click();
  await count("2 shown / 2 saved");
  assert.equal(await offered, undefined, "until it is saved, there is no Undo of what was done before");
  assert.equal(await textIn("#bookmarkSerial"), "", "the editor has let go of the item");
  // Whoever looks for it elsewhere can still have it back.
  await page.click('[data-saved-folder="Default"]');
  await page.click('[data-saved-folder="All"]');
  await count("2 shown / 2 saved");
  await page.locator("#bookmarkStatus button").click();
  await status('Brought back folder "Raid", its subfolders, and 1 bookmark(s).');
  await count("3 shown / 3 saved | 0 selected");
  await says(page, row(2), "Bolted Weighty Thornwick (2)");
  await page.click('[data-saved-folder="Raid"]');
  await page.click("#bookmarkDeleteFolderBtn");
  await page.locator("#confirmDialog .primary").click();
  await count("2 shown / 2 saved");
  await page.click("#bookmarkSelectAllBtn");
  await type("#bookmarkSearch", "no such item");
  await says(page, "#bookmarkRows", "No bookmarks match the current search and group filter.");
  await type("#bookmarkSearch", "thornwick (3)");
  await count("1 shown / 2 saved | 1 selected");
});

/** For other things, on another page. */
async function nameElsewhere(player: string): Promise<void> {
  await openPage(page, "Players & Targets");
  await page.select("#targetSelect", player);
  await says(page, "[data-named-player]", `Named player: ${player.slice(2)}`);
  await openPage(page, "Saved Items & Community");
}

test("items go to the player whom the question has named, and to nobody without an answer", async () => {
  await page.click("#bookmarkSelectAllBtn");
  await page.click("#savedSendBtn");
  await answered(page, "Choose a named player first.");
  await nameElsewhere("3|Dan");
  await page.click("#savedSendBtn");
  await says(page, "#savedDeliveryConfirmText", "to Dan?");
  await page.keyboard.press("Escape");
  await nameElsewhere("2|Cara");
  assert.equal(await textIn("#bookmarkTargetSelect"), "2|Cara", "whoever was not meant is not kept");
  await page.select("#bookmarkTargetSelect", "1|Bob");
  // These items still go to Bob.
  await nameElsewhere("3|Dan");
  await type("#bookmarkSerialCopies", "3");
  await page.click("#bookmarkOverrideLevel");
  await type("#bookmarkDeliveryLevel", "33");
  await page.click("#savedSendBtn");
  await says(page, "#savedDeliveryConfirmText", "Deliver 1 serial(s) (3 copies each → 3 total)");
  await says(page, "#savedDeliveryConfirmText", '"Bolted Weighty Thornwick (3)" to Bob?');
  await says(page, "#savedDeliveryConfirmDialog", "At level 33.");
  await page.keyboard.press("Escape");
  await answered(page, "Serial bookmark delivery cancelled.");
  await page.click("#bookmarkOverrideLevel");
  assert.deepEqual(sent(), []);

  await page.click("#savedSendBtn");
  await page.waitForSelector("#savedDeliveryConfirmDialog");
  // Somebody names another one in the game while the question is open.
  game.state.selected_player = "Cara";
  await page.click("#savedDeliveryConfirmDialog .primary");
  await answered(page, "3 items have arrived: Bob.");
  const [delivery] = sent();
  assert.equal(delivery?.action, "give_serial_selected");
  assert.match(JSON.stringify(delivery), /"serial_override_level":false/);
  const arrived = game.state.backpacks.get("Bob")?.slice(-3);
  assert.deepEqual(
    arrived?.map(({ serial }) => serial),
    Array(3).fill(CODES[2]),
  );

  const { players } = game.state;
  game.state.players = players.filter(({ name }) => name !== "Bob");
  await page.waitForFunction(() => !document.querySelector('#bookmarkTargetSelect [value="1|Bob"]'));
  await page.click("#savedSendBtn");
  await answered(page, "Not sent: the player has left the party.");
  assert.equal(sent().length, 1);
  game.state.players = players;
});

test("what is selected is pinned to the game's own menu", async () => {
  await page.click("details:has(#savedPinBtn) > summary");
  await page.select("#savedSendMode", "all");
  await page.click('[data-saved-folder="All"]');
  await page.click("#bookmarkSelectAllBtn");
  await count("2 shown / 2 saved | 2 selected");
  await page.click("#savedPinBtn");
  await page.locator("#quickMenuAddConfirmBtn").click();
  await answered(page, "Pinned 2 Bookmarks to page 1, slot 1.");
  const [slot] = game.state.quick_menu.layout.pages[0] ?? [];
  assert.deepEqual([slot?.action, slot?.custom_label], ["give_serial_all", "2 Bookmarks"]);
  const codes = [CODES[0], CODES[2]].flatMap((code) => Array(3).fill(code));
  assert.equal(recordOf(slot?.payload).serial_text, codes.join("\n"));
});

test("a list that can't be read is not written over, and comes back", async () => {
  await rename(file, `${file}.aside`);
  await mkdir(file);
  await page.reload();
  await pastWelcome(page);
  await openPage(page, "Saved Items & Community");
  await says(page, "#bookmarkRows", "Load again");
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", CODES.join("\n"));
  await page.click("#bookmarkSaveBtn");
  await status("Your pasted codes are still in the box.");
  assert.equal(await textIn("#bookmarkSerial"), CODES.join("\n"));

  await rmdir(file);
  await rename(`${file}.aside`, file);
  await page.click("[data-load-bookmarks]");
  await status("Loaded 2 bookmark(s).");
  await type("#bookmarkName", "Thorn");
  await page.click("#bookmarkSaveBtn");
  // They are picked once they are saved.
  await count("5 shown / 5 saved | 3 selected");
  await says(page, row(5), "Thorn 3");
});

test("new items are what would be sent next, and are in sight with that in a low window", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await page.click("#bookmarkClearSelectionBtn");
  await page.click(".saved-folders summary");
  // Whoever types fast is at the next one before the first is saved.
  await page.type("#bookmarkNewFolderPath", "Elsewhere\nNext");
  await count("0 shown / 5 saved");
  assert.equal(await textIn("#bookmarkNewFolderPath"), "Next");
  await says(page, "#bookmarkDeleteFolderBtn", 'Delete folder "Elsewhere" and contents');
  await page.click("#bookmarkNewBtn");
  assert.equal(await textIn("#bookmarkGroup"), "Elsewhere", "a new folder is there to be filled");
  await type("#bookmarkSerial", [5, 5].map(thornwick).join("\n"));
  await page.select("#bookmarkGroup", "Default");
  await page.click("#bookmarkSaveBtn");
  await count("7 shown / 7 saved | 2 selected");
  await page.waitForSelector(".bookmark-row.selected", { visible: true });
  const send = await page.$("#savedSendBtn");
  await until("the button is in sight", () => send?.isIntersectingViewport({ threshold: 1 }));
  // The next new folder leaves it in sight, to be moved there.
  await page.click("#bookmarkCreateFolderBtn");
  await status("Created folder: Next.");
  await count("7 shown / 7 saved | 2 selected");
  await page.click("#bookmarkNewBtn");
  assert.equal(await textIn("#bookmarkGroup"), "Next", "the next new folder is there to be filled as well");
});

test("an item without a name gets the one that the item catalog has, before that on its card", async () => {
  const listed = [{ name: "Grandmother's Thorn", serial: thornwick(6) }];
  put(join(dirname(file), "zorv_data"), "custom_bl4_codes.json", listed);
  // They go into the folder that is open.
  await page.select("#bookmarkGroupFilter", "Elsewhere");
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", [6, 7].map(thornwick).join("\n"));
  await page.click("#bookmarkSaveBtn");
  await count("2 shown / 9 saved | 2 selected");
  await says(page, row(1), "Grandmother's Thorn");
  await says(page, row(2), "Bolted Weighty Thornwick (5)");
});

test("only what is selected is copied and deleted, and it can be had back", async () => {
  const copied = await noteCopied(page);
  await page.click(row(1));
  await count("1 selected");
  await page.click("#bookmarkCopySelectedBtn");
  await status("1 bookmarked serial(s) copied.");
  assert.equal(await copied(), thornwick(7));
  await page.click("#bookmarkDeleteBtn");
  await page.locator("#confirmDialog .primary").click();
  await count("1 shown / 8 saved");
  await says(page, row(1), "Grandmother's Thorn");
  await page.locator("#bookmarkStatus button").click();
  await count("2 shown / 9 saved");

  await page.click("#bookmarkMultiSelectToggle");
  for (const place of [2, 1]) await page.click(row(place));
  await count("2 shown / 9 saved | 1 selected");
  await page.$eval("#bookmarkCopyBtn", (button) => (button as HTMLElement).click());
  await says(page, "#bookmarkValidationStatus", "Bookmark serial copied.");
  assert.equal(await copied(), thornwick(6));
});

test("many folders and large text leave room for the names, and for what is done with folders", async () => {
  await page.evaluate(async () => {
    const { data } = await zorv.loadSerialBookmarks();
    const folders = Array.from({ length: 140 }, (_, number) => `Loot / ${number}`);
    const bookmarks = (data?.bookmarks ?? []).map((item) => ({ ...item, notes: "Feed at dawn" }));
    Object.assign(bookmarks[1] ?? {}, { name: "Saved item 9" });
    await zorv.saveSerialBookmarks({ ...data, bookmarks, folders });
  });
  await page.reload();
  await pastWelcome(page);
  await openPage(page, "Saved Items & Community");
  await page.waitForSelector('[data-saved-folder$="139"]');
  const isWide = (selector: string) =>
    page.$eval(selector, (element) => {
      const { width, height } = element.getBoundingClientRect();
      return width > 120 && height > 16;
    });
  for (const [width, height, scale] of [
    [1280, 820, 1],
    [1280, 820, 1.4],
    [900, 650, 1],
    [900, 650, 1.4],
  ] as const) {
    await page.setViewport({ width, height });
    await page.evaluate(
      (scale) => document.documentElement.style.setProperty("--zorv-text-scale", `${scale}`),
      scale,
    );
    const size = `${width} px, ${scale}`;
    assert.ok(await isWide(".saved-folders > details"), `folders, ${size}`);
    assert.ok(await isWide(".bookmark-row strong"), `names, ${size}`);
  }
});

test("an item with another name keeps what is known of it, and with another code it does not", async () => {
  await page.setViewport({ width: 1280, height: 820 });
  await page.$eval("#bookmarkEditor", (fold) => fold.setAttribute("open", ""));
  await page.click(row(1));
  await type("#bookmarkName", "Ginger");
  // What is done to it elsewhere meanwhile holds as well.
  await page.select("#bookmarkFolderPath", "Loot / 7");
  await clickAll("#bookmarkMoveFolderBtn");
  await status("Moved 1 bookmark(s) to Loot / 7.");
  await page.select("#bookmarkGroupFilter", "All");
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark updated.");
  const first = async () => (await saved())[0];
  const { name, group, notes } = (await first()) ?? {};
  assert.deepEqual([name, group, notes], ["Ginger", "Loot / 7", "Feed at dawn"]);

  for (const [code, kind, verdict] of [
    [thornwick(8).slice(0, -6), "bad", "This item code ends too early"],
    [thornwick(8), "ok", "Confirmed: Form and level are right"],
  ] as const) {
    await type("#bookmarkSerial", code);
    await page.click("#bookmarkValidateBtn");
    await says(page, `#bookmarkValidationStatus.${kind}`, verdict);
  }
  // Whoever has said no is asked again.
  for (const answer of ["[type=button]", ".primary"]) {
    await page.locator("#bookmarkSaveBtn").click();
    await page.locator(`#confirmDialog ${answer}`).click();
  }
  await until("the new code is saved", async () => (await first())?.serial === thornwick(8));
  assert.equal((await first())?.notes, undefined);
});

test("a copy is an item of its own, and only names that nobody has given are found anew", async () => {
  await status("Bookmark updated.");
  await page.click("#bookmarkDuplicateBtn");
  await status("Duplicated into a new unsaved entry.");
  // Other codes are none of it.
  await page.click("#bookmarkNewBtn");
  await says(page, "#confirmDialog", "What you have typed in the code editor is not saved yet");
  await page.keyboard.press("Escape");
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark added.");
  await page.click("#bookmarkFillNamesBtn");
  await status("Named 1 items; 0 still unresolved.");
  const items = (await saved()).map(({ name, group }) => `${group}: ${name}`);
  assert.deepEqual(
    [items.length, items[0], items[1], items.at(-1)],
    [10, "Loot / 7: Ginger", "Default: Bolted Weighty Thornwick", "Loot / 7: Ginger Copy"],
  );
});

/** In one breath, which no disk can match. */
const clickAll = (...controls: string[]) =>
  page.evaluate((controls) => {
    for (const control of controls) document.querySelector<HTMLElement>(control)?.click();
  }, controls);

test("whoever is at the next item before the last one is saved stays there", async () => {
  await page.click(row(1));
  await type("#bookmarkName", "Ginger Root");
  await clickAll("#bookmarkSaveBtn", row(2));
  await status("Bookmark updated.");
  assert.equal(await textIn("#bookmarkName"), "Bolted Weighty Thornwick");

  await page.click("#bookmarkClearSelectionBtn");
  await type("#bookmarkSerial", thornwick(9));
  await clickAll("#bookmarkSaveBtn", row(2));
  await status("Bookmark added.");
  assert.equal(await textIn("#bookmarkName"), "Bolted Weighty Thornwick");
  await count("11 shown / 11 saved | 1 selected");
  await says(page, ".bookmark-row.selected", "Bolted Weighty Thornwick");
});

test("a choice outlives a new name, a copy and a new item, and gives way to the next once it was sent", async () => {
  await noteCopied(page);
  await page.click("#bookmarkClearSelectionBtn");
  await page.click(row(1));
  await type("#bookmarkName", "Ginger Ale");
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark updated.");
  await page.click(row(2));
  await page.click("#bookmarkCopySelectedBtn");
  await status("2 bookmarked serial(s) copied.");
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", thornwick(24));
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark added.");
  const another = ".bookmark-row:not(.selected) > button";
  await page.click(another);
  await count("| 3 selected");

  await page.click("#savedSendBtn");
  await page.locator("#savedDeliveryConfirmDialog .primary").click();
  await answered(page, "3 items have arrived");
  // Whoever saves the next code sends that, and not once more what has gone out.
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", thornwick(25));
  await page.click("#bookmarkSaveBtn");
  await count("| 1 selected");
  await page.click("#savedSendBtn");
  await page.locator("#savedDeliveryConfirmDialog .primary").click();
  await until("the new item alone is sent", () => {
    const { serial_text } = recordOf(sent().at(-1)?.payload);
    return serial_text === thornwick(25);
  });
  await page.click(another);
  await count("| 1 selected");
});

test("where the next items go can be chosen before the last ones are there", async () => {
  await page.click(".saved-folders summary");
  await type("#bookmarkNewFolderPath", "Nook");
  await page.select("#bookmarkFolderPath", "Loot / 7");
  for (const [button, told, next] of [
    ["#bookmarkMoveFolderBtn", "Moved 1 bookmark(s) to Loot / 7.", "Loot / 8"],
    ["#bookmarkCreateFolderBtn", "Created folder: Nook.", "Loot / 7"],
  ] as const) {
    await page.$eval(
      button,
      (button, value) => {
        (button as HTMLElement).click();
        Object.assign(document.querySelector("#bookmarkFolderPath") ?? {}, { value });
      },
      next,
    );
    await status(told);
    assert.equal(await textIn("#bookmarkFolderPath"), next);
  }

  // Nor is their folder opened for whoever has gone on to another one by then.
  await type("#bookmarkNewFolderPath", "Corner");
  for (const [button, told] of [
    ["#bookmarkCreateFolderBtn", "Created folder: Corner."],
    ["#bookmarkMoveFolderBtn", "Moved 1 bookmark(s) to Corner."],
  ] as const) {
    await clickAll("[data-saved-folder=All]", row(1), button, "[data-saved-folder=Elsewhere]");
    await status(told);
    assert.equal(await textIn("#bookmarkGroupFilter"), "Elsewhere");
  }
  await clickAll("#bookmarkStatus button", "[data-saved-folder=All]");
  await status("Brought back 1 selected bookmark(s).");
});

test("what is typed while a new item is saved stays, and the item is not added again", async () => {
  await page.click("#bookmarkClearSelectionBtn");
  await type("#bookmarkSerial", thornwick(10));
  await page.$eval("#bookmarkSaveBtn", (button) => {
    (button as HTMLElement).click();
    Object.assign(document.querySelector("#bookmarkName") ?? {}, { value: "Nutmeg" });
    const search = document.querySelector<HTMLInputElement>("#bookmarkSearch");
    search?.focus();
    search?.setRangeText("Ginger");
    search?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await status("Bookmark added.");
  assert.equal(await textIn("#bookmarkSearch"), "Ginger");
  await page.select("#bookmarkGroup", "Loot / 7");
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark updated.");
  const { name, group } = (await saved()).at(-1) ?? {};
  assert.deepEqual([name, group], ["Nutmeg", "Loot / 7"]);

  // An item that is put elsewhere while a name is found for it stays there.
  await type("#bookmarkSearch", "");
  await page.click(row(1));
  await count("| 1 selected");
  await type("#bookmarkName", "");
  await page.select("#bookmarkGroup", "Loot / 8");
  await page.select("#bookmarkFolderPath", "Elsewhere");
  await clickAll("#bookmarkSaveBtn", "#bookmarkMoveFolderBtn");
  await status("Bookmark updated.");
  assert.equal((await saved())[0]?.group, "Elsewhere");
  assert.equal(await textIn("#bookmarkGroup"), "Elsewhere", "in the editor as well");
});

test("a code that is put right stays that of its item, and one that is pasted below it is a new item", async () => {
  await page.click("#bookmarkClearSelectionBtn");
  await type("#bookmarkName", "Mace");
  for (const [code, told] of [
    [11, "Bookmark added."],
    [12, "Bookmark updated."],
  ] as const) {
    await type("#bookmarkSerial", thornwick(code));
    await page.click("#bookmarkSaveBtn");
    if (code === 12) await page.locator("#confirmDialog .primary").click();
    await status(told);
  }
  await type("#bookmarkSerial", [12, 13].map(thornwick).join("\n"));
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark added.");
  assert.deepEqual(
    (await saved()).slice(-2).map(({ name, serial }) => [name.replace(/ \(\d+\)$/, ""), serial]),
    [
      ["Mace", thornwick(12)],
      ["Bolted Weighty Thornwick", thornwick(13)],
    ],
  );

  // A list that is pasted over it arrives whole, also where the item is in it.
  await type("#bookmarkSerial", [14, 13, 15].map(thornwick).join("\n"));
  await page.click("#bookmarkSaveBtn");
  await status("Added 3 bookmarks");
  assert.deepEqual(
    (await saved()).slice(-3).map(({ serial }) => serial),
    [14, 13, 15].map(thornwick),
  );
});

async function whileNothingIsSaved(run: () => Promise<unknown>): Promise<void> {
  await rename(file, `${file}.aside`);
  await mkdir(file);
  await run();
  await rmdir(file);
  await rename(`${file}.aside`, file);
}

test("what can't be saved is still there for another try, as is the way back", async () => {
  await type("#bookmarkSearch", "");
  await page.click("#bookmarkClearSelectionBtn");
  await page.click(row(1));
  await type("#bookmarkName", "Ginger Tea");
  await whileNothingIsSaved(async () => {
    await clickAll("#bookmarkSaveBtn", row(2));
    await status("Save failed");
  });
  assert.equal(await textIn("#bookmarkName"), "Ginger Tea", "also for who is at the next item");
  await page.click("#bookmarkSaveBtn");
  await status("Bookmark updated.");

  await page.click("#bookmarkDeleteBtn");
  await page.locator("#confirmDialog .primary").click();
  await status("Deleted");
  const before = (await saved()).length;
  await whileNothingIsSaved(async () => {
    await clickAll("#bookmarkStatus button");
    await status("Nothing was saved.");
  });
  await page.waitForSelector("#bookmarkStatus button");
  await clickAll("#bookmarkStatus button");
  await status("Brought back");
  assert.ok((await saved()).length > before);

  // Another try would otherwise move what is picked out of sight as well.
  await clickAll("#bookmarkClearSelectionBtn", row(2));
  await type("#bookmarkSearch", "Ginger Tea");
  await page.click(row(1));
  await page.select("#bookmarkFolderPath", "Nook");
  await whileNothingIsSaved(async () => {
    await page.click("#bookmarkMoveFolderBtn");
    await status("Nothing was saved.");
  });
  await count("| 1 selected");
  assert.equal(await textIn("#bookmarkSearch"), "Ginger Tea");
});

test("what a phone or another computer has saved is there when the page is opened again", async () => {
  const bookmarks = await saved();
  const added = { ...bookmarks[0], id: "added-elsewhere" };
  await writeFile(file, JSON.stringify({ version: 1, bookmarks: [...bookmarks, added] }));
  await openPage(page, "Item Catalog");
  await openPage(page, "Saved Items & Community");
  await count(`/ ${bookmarks.length + 1} saved`);

  // Nor does the line still say that there is no list.
  await whileNothingIsSaved(async () => {
    await page.reload();
    await pastWelcome(page);
    await openPage(page, "Saved Items & Community");
    await status("Serial bookmarks could not be loaded.");
  });
  await openPage(page, "Item Catalog");
  await openPage(page, "Saved Items & Community");
  await status(`Loaded ${bookmarks.length + 1} bookmark(s).`);

  // A damaged file says nothing of what he has.
  await writeFile(file, "{");
  await openPage(page, "Item Catalog");
  await openPage(page, "Saved Items & Community");
  await page.click("#bookmarkNewBtn");
  await type("#bookmarkSerial", thornwick(90));
  await page.click("#bookmarkSaveBtn");
  await status("It was kept as");
  assert.equal((await saved()).length, bookmarks.length + 2);
});
