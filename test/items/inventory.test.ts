import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import { backpackFor, itemOf } from "../../practice/features/items.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import { answered, changeLayout, noteCopied, openPage, pastWelcome, says } from "../page_steps.ts";
import { newUser, restart } from "../session.ts";
import { until } from "../until.ts";

const THORNWICK = "@Ugfs(8Fme!KbT`nT3U#PNEdl";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page } = await newUser(async ({ endpointFile }) => {
    game = await startPracticeGame({ endpointFile });
    game.state.backpacks.set("Bob", backpackFor("Bob", 145));
  }));
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  await openPage(page, "Inventory & Bank");
});
after(() => game?.stop());

const line = (text: string) => answered(page, text);
const count = (text: string) => says(page, "#invBackpackCount", text);
const items = () => page.$$eval("#invBackpackGrid > .item", (tiles) => tiles.length);
/** The details of an item may lie over the button. */
const press = (button: string) => page.$eval(button, (element) => (element as HTMLElement).click());
/** Until his items are there: before that, nobody else's can be read. */
const isRead = (name: string) =>
  page.waitForFunction((name) => document.querySelector("#invReading")?.textContent === name, {}, name);
async function read(player: string): Promise<void> {
  await page.select("#invTargetSelect", player);
  await press("#invRefreshBtn");
  await isRead(player.slice(2));
}
const sent = (action: string) => game.requests.filter(({ body }) => body.action === action);

test("while items are on their way, the page says whose, and whoever is chosen then is read by the next click", async () => {
  await page.select("#invTargetSelect", "1|Bob");
  await says(page, "#invReading", "Reading: Bob (press Refresh)");
  const held = game.holdNext("read_inventory");
  await page.click("#invRefreshBtn");
  const goOn = await held;
  for (const label of ["Give Items by Serial", "Inventory & Bank"]) await openPage(page, label);
  await line("Reading the inventory...");
  await page.select("#invTargetSelect", "2|Cara");
  await says(page, "#invReading", "Reading: Bob…");
  await press("#invRefreshBtn");
  await line("Inventory refresh already running…");
  goOn();
  await says(page, "#invReading", "These are not the items of the chosen player.");
  await page.select("#invTargetSelect", "1|Bob");
  await isRead("Bob");
});

test("who reads his own items without a choice is told that they aren't Bob's", async () => {
  await page.select("#invTargetSelect", "");
  await press("#invRefreshBtn");
  await isRead("Alice");
  await page.select("#invTargetSelect", "1|Bob");
  await says(page, "#invReading", "These are not the items of the chosen player.");
  await page.select("#invTargetSelect", "0|Alice");
  await isRead("Alice");
});

test("a big backpack comes in pages, and is found through", async () => {
  await read("1|Bob");
  await count("145 shown / 145 backpack · 9 equipped");
  assert.equal(await items(), 72);
  for (const _page of [2, 3]) await page.click("#invNextPageBtn");
  await says(page, "#invPageLabel", "Page 3 / 3");
  assert.equal(await items(), 1);
  await page.click("#invPrevPageBtn");
  await says(page, "#invPageLabel", "Page 2 / 3");

  await page.click('[data-inv-category="Shields"]');
  await says(page, "#invPageLabel", "Page 1 /");
  await page.type("#invSearch", "no such item");
  await says(page, "#invBackpackIdle", "No items match the current filters.");
  await page.locator("#invSearch").fill("");
  await page.click('[data-inv-category=""]');
  await count("145 shown");

  const first = () => page.$eval("#invBackpackGrid > .item", (item) => (item as HTMLElement).dataset.invItem);
  const newest = await first();
  await page.select("#invSort", "manufacturer");
  assert.notEqual(await first(), newest);
  await page.select("#invSort", "recent");
  assert.equal(await first(), newest);
});

test("filters and orders go by what they say, and what they leave is what is picked and copied", async () => {
  const carried = game.state.backpacks.get("Bob") ?? [];
  const cases = [
    ["#invRarityFilter", "rarity", "Legendary"],
    ["#invDamageFilter", "damage_type", "Cryo"],
    ["#invTypeFilter", "item_type", "Shield"],
    ["#invManufacturerFilter", "manufacturer", "Orrick"],
  ] as const;
  let left = "";
  for (const [filter, field, value] of cases) {
    left = `${carried.filter((item) => item[field] === value).length}`;
    await page.select(filter, value);
    await count(`${left} shown / 145`);
    if (field !== "manufacturer") await page.select(filter, "");
  }
  const copied = await noteCopied(page);
  await press("#invCopyAllBtn");
  await line(`Copied ${left} visible serial(s).`);
  assert.equal((await copied()).split("\n").length, Number(left));
  await press("#invSelectAllBtn");
  await says(page, "#invSelectedCount", `${left} selected`);
  await press("#invClearSelectionBtn");
  await page.select("#invManufacturerFilter", "");

  const levels = carried.map(({ level = 0 }) => level);
  const firstLevel = "#invBackpackGrid > .item > button b";
  await page.select("#invSort", "level");
  await says(page, firstLevel, `${Math.max(...levels)}`);
  await page.click("#invSortDirBtn");
  await says(page, firstLevel, `${Math.min(...levels)}`);
  await page.click("#invSortDirBtn");
  await says(page, firstLevel, `${Math.max(...levels)}`);
  await page.select("#invSort", "recent");
});

test("the list holds its items alone, however often it has been searched", async () => {
  // From 3.3.1 on, lit-html leaves a comment behind for each row that goes: hence its exact version in package.json.
  const [first, last] = await page.evaluate(() => {
    const search = document.querySelector("#invSearch") as HTMLInputElement;
    const nodesAfter = (times: number): number | undefined => {
      for (const text of Array(times).fill(["no such item", ""]).flat()) {
        search.value = text;
        search.dispatchEvent(new Event("input", { bubbles: true }));
      }
      return document.querySelector("#invBackpackGrid")?.childNodes.length;
    };
    return [nodesAfter(1), nodesAfter(5)];
  });
  assert.equal(await items(), 72);
  assert.equal(last, first);
});

test("with newer items, the player begins anew: nothing that he has picked before is sent along", async () => {
  await press("#invNextPageBtn");
  await page.click("#invBackpackGrid > .item");
  await says(page, "#invSelectedCount", "1 selected");
  await press("#invRefreshBtn");
  await page.waitForSelector("#invDetail", { hidden: true });
  await says(page, "#invSelectedCount", "0 selected");
  await says(page, "#invPageLabel", "Page 1 / 3");
});

test("who comes back to his backpack finds it as he left it, also after its memory was freed", async () => {
  const seen = () =>
    page.$eval("#invBackpackGrid", (grid) => [
      grid.scrollTop,
      grid.querySelectorAll(".bl4-item-card > img").length,
    ]);
  const last = "#invBackpackGrid > :last-child";
  await page.$eval(last, (item) => item.scrollIntoView());
  await page.waitForSelector(`${last} .bl4-item-card > img`);
  const [place] = await seen();
  await openPage(page, "Give Items by Serial");
  const isFreed = await page.evaluate(async () => {
    const left = new WeakRef(document.createElement("div"));
    await zorv.freeMemory();
    return !left.deref();
  });
  assert.ok(isFreed, "what the page has left is given back");
  await openPage(page, "Inventory & Bank");
  const [placeNow, pictures = 0] = await seen();
  assert.equal(placeNow, place);
  assert.ok(pictures > 0);
});

test("the finder lists what one can do, not what one carries", async () => {
  await page.type("#appFinderInput", "shield");
  const found = await page.$$eval("#appFinderResults > *", (rows) =>
    rows.map((row) => row.textContent?.trim()),
  );
  assert.match(found.join("\n"), /^Item Catalog\s+Items & Loot$/);
  await page.keyboard.press("Escape");
});

test("a range reaches over pages, and its codes are copied", async () => {
  await page.click("#invBackpackGrid > .item");
  await press("#invNextPageBtn");
  await page.keyboard.down("Shift");
  await page.click("#invBackpackGrid > .item");
  await page.keyboard.up("Shift");
  await says(page, "#invSelectedCount", "73 selected");
  await says(page, "#invDetailTitle", "73 items selected");
  await page.select("[data-language-selector]", "de");
  await says(page, "#invDetailTitle", "73 Gegenstände gewählt");
  await page.select("[data-language-selector]", "en");
  // Longer words may have moved something else below the pointer: the next click would be taken for a slip.
  await page.mouse.move(0, 0);
  await press("#invCopyAllBtn");
  await line("Copied 73 selected serial(s).");
  await press("#invClearSelectionBtn");
  await says(page, "#invSelectedCount", "0 selected");
});

test("the details are those of the item that would be given", async () => {
  const [first, second] = [1, 2].map((place) => `#invBackpackGrid > .item:nth-child(${place})`);
  const name = await page.$eval(`${first} > button strong`, ({ textContent }) => textContent ?? "");
  await page.click(`${first}`);
  await page.keyboard.down("Control");
  for (const _click of ["in", "out"]) await page.click(`${second}`);
  await page.keyboard.up("Control");
  await says(page, "#invSelectedCount", "1 selected");
  await says(page, "#invDetailTitle", name);
  // In a low window, its picture is smaller, and not cut off.
  await page.setViewport({ width: 1280, height: 800 });
  const isWhole = await page.$eval("#invDetailArt img", (picture) => {
    const { height } = picture.getBoundingClientRect();
    return height > 40 && height < (picture.closest("header")?.clientHeight ?? 0);
  });
  assert.ok(isWhole);
  await page.setViewport(null);
  await press("#invDetailCloseBtn");
});

test("an item is picked by its picture as well, and its card is looked at without picking it", async () => {
  const [first, second] = [1, 2].map((place) => `#invBackpackGrid > .item:nth-child(${place})`);
  const nameIn = (item: string) =>
    page.$eval(`${item} > button strong`, ({ textContent }) => textContent ?? "");
  const worn = "#invEquippedGrid > :last-child";
  await page.waitForSelector(`${worn} .bl4-item-card > img`);
  await page.click(worn);
  await says(page, "#invDetailTitle", await nameIn(worn));
  await page.waitForSelector(`${second} .bl4-item-card > img`);
  await page.click(`${second} .bl4-item-card`);
  // There the picture would soon be shown large.
  await page.mouse.move(0, 0);
  await says(page, "#invSelectedCount", "1 selected");
  const name = await nameIn(`${second}`);
  await says(page, "#invDetailTitle", name);

  await page.waitForSelector(`${first} .bl4-item-card > img`);
  await page.focus(`${first} .item-card-view-button`);
  await page.keyboard.press("Enter");
  await page.waitForSelector("[data-preview-mode=pinned]");
  await page.keyboard.press("Escape");
  await says(page, "#invDetailTitle", name);
  await press("#invClearSelectionBtn");
});

test("with the keys, a backpack is one stop: arrows lead through it, and Tab past it", async () => {
  /** The item's place in the backpack, and the words on what has the focus there. */
  const here = () =>
    page.evaluate(() => {
      const { activeElement: active } = document;
      const item = active?.closest("#invBackpackGrid > *");
      const place = item ? [...(item.parentElement?.children ?? [])].indexOf(item) : -1;
      return `${place} ${active?.matches("#invBackpackGrid > * > button") ? "item" : active?.textContent?.trim()}`;
    });
  const after = async (...keys: Parameters<typeof page.keyboard.press>[0][]) => {
    for (const key of keys) await page.keyboard.press(key);
    return here();
  };
  await page.waitForSelector("#invBackpackGrid > :nth-child(2) .item-card-view-button");
  await page.focus("#invClearSelectionBtn");
  assert.equal(await after("Tab"), "1 item", "where the player was");
  assert.equal(await after("End"), "71 item");
  assert.equal(await after("Home", "ArrowRight"), "1 item");
  assert.notEqual(await after("ArrowDown"), "2 item", "it is the one below");
  assert.equal(await after("ArrowUp", "Space"), "1 item");
  await says(page, "#invSelectedCount", "1 selected");
  assert.equal(await after("Tab"), "1 View card");
  assert.equal(await after("Tab"), "-1 Previous");
  await page.keyboard.down("Shift");
  assert.equal(await after("Tab"), "1 item");
  await page.keyboard.up("Shift");
  await press("#invClearSelectionBtn");
});

test("an item without a code has a card as well", async () => {
  const [item] = backpackFor("Cara", 1);
  const red_text = ["Never again."];
  game.state.backpacks.set("Cara", [{ ...item, serial: "", item_type: "Grenade", red_text }]);
  await read("2|Cara");
  await page.hover("#invBackpackGrid .art");
  await page.click("#invBackpackGrid .item-card-view-button");
  await says(page, "[data-preview-mode=pinned]", "Never again.");
  await page.keyboard.press("Escape");
  await read("1|Bob");
});

test("to look at a player's items names nobody: the next command reaches whom it would have reached", async () => {
  game.state.selected_player = "Dan";
  await page.click("#statusBtn");
  await says(page, "[data-named-player]", "Dan");
  await page.select("#invTargetSelect", "");
  await press("#invRefreshBtn");
  await isRead("Dan");
  // In the middle of a command, the game may have named somebody else.
  const asked = recordOf(sent("read_inventory").at(-1)?.body.payload);
  assert.equal(asked.target_player, "3|Dan", "he is read by his name");
  for (const player of ["2|Cara", "1|Bob"]) {
    await read(player);
    await line(`${player.slice(2)}: 9 equipped`);
  }
  await press('[data-action="chaos_kill"]');
  await until("the game has heard the command", () => sent("chaos_kill").length);
  assert.deepEqual([sent("set_target_player"), game.state.selected_player], [[], "Dan"]);
});

/** As the player has picked them. */
const codes: string[] = [];

test("items are given only to a player whom the game has named", async () => {
  await page.click("#invMultiSelectToggle");
  for (const list of ["#invEquippedGrid", "#invBackpackGrid"]) {
    await press(`${list} > .item > button`);
    codes.push(await page.$eval("input#invDetailSerial", ({ value }) => value));
  }
  await page.select("#invGiveTargetSelect", "2|Cara");
  game.answerNext("refused", "set_target_player");
  await page.click("#invGiveSerialBtn");
  await line("The practice game was told to refuse this.");
  assert.deepEqual(sent("give_serial_selected"), []);

  await page.locator("#invSerialCopies").fill("2");
  await page.locator("#invSerialLevel").fill("12");
  await page.select("#invSerialOverride", "true");
  await page.click("#invGiveSerialBtn");
  await line("Delivery accepted: Delivering 4 item(s) to Cara.");
  const orders = sent("give_serial_selected").map(({ body }) => recordOf(body.payload));
  assert.deepEqual(
    orders.map((order) => [order.serial_text, order.serial_override_level, order.serial_level]),
    [[codes.flatMap((code) => [code, code]).join("\n"), true, 12]],
  );
  // Whom one looks at is another matter.
  assert.equal(await page.$eval("select#invTargetSelect", ({ value }) => value), "1|Bob");
});

test("of several items, one alone is copied and read: the one whose details are open", async () => {
  const copied = await noteCopied(page);
  await press("#invCopySerialBtn");
  await line("Serial copied.");
  assert.equal(await copied(), codes[1]);
  await press("#invSendRewardsBtn");
  await press("#invOpenToolsBtn");
  const opened = await page.$eval("textarea#serialToolsInput", ({ value }) => value);
  assert.equal(opened, codes[1]);
  await openPage(page, "Inventory & Bank");
  // What has been given gives way to the next.
  await press("#invBackpackGrid > .item:nth-child(2) > button");
  await says(page, "#invSelectedCount", "1 selected");
  await page.click("#invMultiSelectToggle");
});

test("an item without a name has the one that its code gives it, and one without a code has a card", async () => {
  const [gun] = backpackFor("Cara", 45).filter(({ item_type }) => item_type === "Pistol");
  game.state.backpacks.set("Cara", [itemOf(THORNWICK), { ...gun, serial: "" }]);
  await read("2|Cara");
  await says(page, "#invBackpackGrid", "Bolted Weighty Thornwick");
  await page.$eval("#invBackpackGrid", (grid) => grid.scrollIntoView());
  await page.waitForSelector("#invBackpackGrid iframe[data-rendered]");
  await read("1|Bob");
  await count("145 backpack");
});

test("of several items, only those with a code can be given, and the page says so before", async () => {
  const [other] = backpackFor("Dan", 1);
  game.state.backpacks.set("Dan", [itemOf(THORNWICK), { ...other, serial: "" }]);
  await read("3|Dan");
  await press("#invSelectAllBtn");
  await says(page, "#invSelectedCount", "2 selected");
  await says(page, "#invWhom", "2 copies of Bolted Weighty Thornwick go to");
  await press("#invClearSelectionBtn");
  await read("1|Bob");
});

test("whoever takes an item to the editor reads there what to do with it", async () => {
  await page.click("#invBackpackGrid > .item");
  // An editor that starts slowly would otherwise take the place of what he copies meanwhile.
  const copiedAtOnce = await page.$eval("#invOpenEditorBtn", (button) => {
    delete document.body.dataset.copied;
    (button as HTMLElement).click();
    return document.body.dataset.copied;
  });
  assert.match(copiedAtOnce ?? "", /^@U/);
  await says(page, "#editorNextStep", "The item's code is copied. Choose “Build an item”");
  // Whoever then pastes another one there to give it means that one alone.
  await openPage(page, "Give Items by Serial");
  await page.focus("#boostSerialText");
  const codesThere = () => page.$eval("textarea#boostSerialText", ({ value }) => value.split("\n").length);
  await page.keyboard.down("Control");
  for (const key of ["a", "c", "End", "v"] as const) await page.keyboard.press(key);
  await page.keyboard.up("Control");
  assert.equal(await codesThere(), 1);
  // What he had put together to give is not lost by that.
  await page.locator("#boostSerialStatus button").click();
  await line("Your codes are back.");
  const given = await page.$eval("textarea#boostSerialText", ({ value }) => value);
  assert.deepEqual(given.split("\n"), codes);
  await openPage(page, "Inventory & Bank");
  await press("#invClearSelectionBtn");
});

test("one's own inventory is still one's own after a restart, whatever the game's mod calls its player", async () => {
  game.state.names_slots = true;
  await page.select("#invTargetSelect", "0|Alice");
  await press("#invRefreshBtn");
  await isRead("Alice (Player 1)");
  page = await restart();
  await pastWelcome(page);
  await openPage(page, "Inventory & Bank");
  await page.waitForSelector('[data-chooses="0|Alice"][aria-pressed="true"]', { visible: true });
  await says(page, "#invReading", "Saved inventory — Alice (Player 1) — ");
  game.state.names_slots = false;
  await read("1|Bob");
  await count("145 backpack");
});

test("half an inventory is shown, but the one that is kept stays", async () => {
  game.answerNext("unknown", "read_inventory");
  game.answerNext("refused", "read_backpack_serials");
  await page.click("#invRefreshBtn");
  await line("The practice game was told to refuse this.");
  await count("0 backpack · 9 equipped");
});

test("a guest's saved inventory is not taken for one's own", async () => {
  page = await restart();
  await pastWelcome(page);
  await openPage(page, "Inventory & Bank");
  await says(page, "#invReading", "Saved inventory — Bob — ");
  await page.waitForSelector('[data-chooses="1|Bob"][aria-pressed="true"]', { visible: true });
  await page.select("#invTargetSelect", "0|Alice");
  await says(page, "#invReading", "These are not the items of the chosen player.");
});

test("without the game the inventory is there as it was saved, and says so", async () => {
  await game.stop();
  page = await restart();
  await pastWelcome(page);
  await openPage(page, "Inventory & Bank");
  await count("145 shown / 145 backpack · 9 equipped");
  await line("Showing saved inventory.");
  await says(page, "#invReading", "Saved inventory — Bob — ");
});

test("in the classic layout, nothing of the chosen item is cut off", async () => {
  await changeLayout(page);
  await page.click('.tab-bar [data-tab="inventory"]');
  await page.click("#invBackpackGrid > .item");
  const isWhole = await page.$eval("#invDetailCloseBtn", (close) => {
    const { left, right, top } = close.getBoundingClientRect();
    return [left + 4, right - 4].every((x) => close.contains(document.elementFromPoint(x, top + 2)));
  });
  assert.ok(isWhole, "its button can be read");
  await changeLayout(page);
});
