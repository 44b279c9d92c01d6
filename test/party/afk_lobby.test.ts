import assert from "node:assert/strict";
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { perform, statusOf } from "../../practice/state.ts";
import { answered, holdClock, openPage, pastWelcome, readStatus, says } from "../page_steps.ts";
import { restart, startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;
let profile: string;
/** The game's clock stands still until a story moves it. */
let time = Date.now();

before(async () => {
  ({ page, game, profile } = await startSession(["Alice", "Bob"], () => time));
  await openPage(page, "AFK Lobby");
  await says(page, "#afkStatus", "The AFK lobby is ready.");
});

const code = (seed: number) => codeOfText(`13, 0, 1, 50| 2, ${seed}|| {1} {2} {3} {4} {5}|`);
const textIn = (field: string) => page.$eval(field, (field) => (field as HTMLTextAreaElement).value);
const sent = () =>
  game.requests.map(({ body }) => String(body.action)).filter((action) => action.startsWith("afk_"));

/** As if it had been pasted. */
const paste = (field: string, text: string) =>
  page.$eval(
    field,
    (field, text) => {
      (field as HTMLTextAreaElement).value = text;
      field.dispatchEvent(new Event("input", { bubbles: true }));
    },
    text,
  );

/** What gives way to a code that is pasted there now. */
const replacedIn = (field: string) =>
  page.$eval(field, (field) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", "@Uaaa");
    field.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    const { value, selectionStart, selectionEnd } = field as HTMLTextAreaElement;
    return value.slice(selectionStart, selectionEnd);
  });

test("a number that the game can't take is told, and nothing is sent", async () => {
  await paste("[name=mayhem_amount]", "21");
  await page.click("#afkStart");
  await answered(page, "Target Mayhem rank must be a whole number from 1 to 20.");
  assert.deepEqual(sent(), []);
  // The slider beside it has no such number.
  await paste(":has(> [name=mayhem_amount]) > [type=range]", "7");
  assert.equal(await textIn("[name=mayhem_amount]"), "7");
});

test("friends are accepted while the player plays, until he wants no more of them", async () => {
  await page.click("#afkShiftFold summary");
  await page.click("#afkBackgroundStart");
  await says(page, "#afkBackgroundStatus", "SHiFT background: active");
  await page.click("#afkBackgroundStop");
  await says(page, "#afkBackgroundStatus", "SHiFT background: idle");
});

test("whoever wants to send loot reads where there is some", async () => {
  await page.click("[name=loot]");
  await page.waitForSelector("::-p-text(In Item Catalog, filter and select your items)", { visible: true });
  await page.click("[name=loot]");
  await page.click("#afkLootDetails summary");
});

test("items of every page join the lobby's lists with a click, and are there after a restart", async () => {
  await openPage(page, "Give Items by Serial");
  // It stays open, on every page.
  await page.click("[data-afk-source=serials] > summary");
  const add = (source: string, list: string) =>
    page.click(`[data-afk-source=${source}] [data-afk-handoff=${list}]`);
  await paste("#boostSerialText", `${code(1)}\n7, 0, 1, 50| 2, 1|| {1}|`);
  await add("serials", "pool");
  await answered(page, "One or more entries are not encoded @U serials. Nothing added.");
  await paste("#boostSerialText", `${code(1)}\n\n ${code(2)}`);
  await add("serials", "pool");
  await answered(page, "Added 2 item code(s) to AFK loot pool.");
  // Otherwise they would come along with the next ones.
  assert.equal(await replacedIn("#boostSerialText"), `${code(1)}\n\n ${code(2)}`);

  await openPage(page, "Serial Converter");
  await paste("#serialToolsInput", code(5));
  await says(page, "#serialToolsStatus", "Item code decoded.");
  await add("converter", "pool");
  await answered(page, "Added 1 item code(s) to AFK loot pool.");
  assert.equal(await replacedIn("#serialToolsInput"), code(5));

  await openPage(page, "Inventory & Bank");
  await page.click("#invRefreshBtn");
  await page.click("#invMultiSelectToggle");
  for (const place of [1, 2]) await page.locator(`#invBackpackGrid > .item:nth-child(${place})`).click();
  await add("inventory", "pool");
  await answered(page, "Added 2 item code(s) to AFK loot pool.");
  // What is found next is meant alone.
  await page.type("#invSearch", "shield");
  await page.$eval("#invSelectAllBtn", (button) => (button as HTMLElement).click());
  await says(page, "#invSelectedCount", "2 selected");

  await openPage(page, "Item Catalog");
  await page.waitForSelector(".bl4-code-card");
  const tick = (place: number) => page.click(`.bl4-code-card:nth-of-type(${place}) input`);
  for (const place of [1, 2]) await tick(place);
  await add("catalog", "pool");
  await answered(page, "Added 2 item code(s) to AFK loot pool.");
  // The first two are still ticked.
  for (const place of [3, 4, 5]) await tick(place);
  await add("catalog", "pool");
  await answered(page, "Added 3 item code(s) to AFK loot pool.");
  const isWhole = (answer: Element) => answer.scrollHeight <= answer.clientHeight;
  assert.ok(await page.$eval("[data-afk-source=catalog] .answer", isWhole), "its end is out of sight");
  await page.click(".bl4-code-card:nth-of-type(3) > button");
  await tick(4);
  await page.click("#bl4OpenCode > summary");
  await page.click("#bl4AddThisToAfkBtn");
  await answered(page, "Added 1 item code(s) to AFK loot pool.");

  await openPage(page, "Saved Items & Community");
  await page.click("#bookmarkNewBtn");
  await page.locator("#bookmarkSerial").fill([code(3), code(4)].join("\n"));
  await page.click("#bookmarkSaveBtn");
  await says(page, "#savedDeliverySelection", "2 item(s) selected");
  await add("bookmarks", "pool");
  await answered(page, "Added 2 item code(s) to AFK loot pool.");
  await add("bookmarks", "guaranteed");
  await answered(page, "Added 2 item code(s) to AFK guaranteed items.");
  await page.click("[data-afk-source=bookmarks] [data-afk-review]");
  await page.waitForFunction(() => document.activeElement?.id === "afkGuaranteedCodes");

  await page.select(
    "#afkBookmarks",
    await page.$eval("#afkBookmarks option:last-child", ({ value }) => value),
  );
  await page.click("#afkAddBookmarks");
  await answered(page, "Added 1 item code(s) to AFK loot pool.");
  await page.click("#afkAddGuaranteedBookmarks");
  await answered(page, "Added 1 item code(s) to AFK guaranteed items.");

  const pool = await textIn("#afkCodes");
  assert.deepEqual(pool.split("\n").slice(0, 3), [1, 2, 5].map(code));
  assert.deepEqual(pool.split("\n").slice(-3), [3, 4, 4].map(code));
  // It stays as it is typed, however many items are on a line.
  const typed = `${pool}  ${code(4)}\n`;
  await paste("#afkCodes", typed);
  page = await restart();
  await pastWelcome(page);
  await openPage(page, "AFK Lobby");
  await says(page, "#afkLootSummary", "18 item(s) for everyone");
  assert.deepEqual(
    [await textIn("#afkCodes"), await textIn("#afkGuaranteedCodes")],
    [typed, [3, 4, 4].map(code).join("\n")],
  );
});

test("whoever is refused a lobby reads so also where a phone has just opened one", async () => {
  const start = game.holdNext("afk_lobby_start");
  await page.click("#afkStart");
  const refuse = await start;
  const asked = game.requests.findLast(({ body }) => body.action === "afk_lobby_start");
  perform(game.state, "afk_lobby_start", recordOf(asked?.body.payload), time);
  refuse();
  await says(page, "#afkTitle", "AFK Lobby is running");
  await says(page, "#afkAnswer", "The AFK lobby is running already.");
  perform(game.state, "afk_lobby_stop", {}, time);
  await says(page, "#afkTitle", "AFK stopped");
  await page.waitForSelector("#afkStart:enabled");
});

test("a lobby that has opened can be closed at once, although the game has not answered", async () => {
  game.answerNext("lost", "afk_lobby_start");
  await page.click("#afkStart");
  await says(page, "#afkTitle", "AFK Lobby is running");
  // A click of the mouse would be one on what has just come under it.
  await page.$eval("#afkStop:enabled", (button) => (button as HTMLElement).click());
  await says(page, "#afkTitle", "AFK stopped");
  await page.waitForSelector("#afkStart:enabled");
});

test("a lobby that is over as soon as it has begun is not taken for one that runs", async () => {
  const { message } = game.state.afk_lobby;
  const start = game.holdNext("afk_lobby_start");
  await page.click("#afkTestHost");
  const startNow = await start;
  const status = game.holdNext("/status");
  startNow();
  await says(page, "#afkTitle", "Testing on my character");
  const tellStatus = await status;
  perform(game.state, "afk_lobby_stop", {}, time);
  // All is as the page has heard it before.
  game.state.afk_lobby.message = message;
  tellStatus();
  await says(page, "#afkTitle", "AFK stopped");
  await page.waitForSelector("#afkStart:enabled");

  // Nor is one that has just begun taken for one that is over, where the game's status is late.
  // Something else in it may be new all the same, and is shown where no reply has told of it.
  const { afk_lobby } = statusOf(game.state, time);
  const news = { concurrency_pilot: { phase: "draining" } };
  game.state.status = { afk_lobby: { ...structuredClone(recordOf(afk_lobby)), ...news } };
  const goOn = await holdClock(page);
  await page.click("#afkTestHost");
  await says(page, "#afkTitle", "Testing on my character");
  await readStatus(page);
  await says(page, "#afkMode", "Concurrent test ending");
  await says(page, "#afkTitle", "Testing on my character");
  await goOn();
  game.state.status = {};
  await page.$eval("#afkStop:enabled", (button) => (button as HTMLElement).click());
  await says(page, "#afkTitle", "AFK stopped");
  await page.waitForSelector("#afkStart:enabled");
});

test("5,000 codes are handed over in parts, and can be called back", async () => {
  await paste(
    "#afkCodes",
    Array.from({ length: 5000 }, (_, at) => `${code(at)}${"A".repeat(100)}`).join(" "),
  );
  await page.$$eval(".afk-folds > details", (folds) =>
    folds.map((fold) => fold.toggleAttribute("open", true)),
  );
  await page.focus("#afkKickExemptNames");
  await page.keyboard.sendCharacter("Ad\u200bam ");
  await page.keyboard.down("Control");
  for (const key of ["a", "x", "v"] as const) await page.keyboard.press(key);
  await page.keyboard.up("Control");
  await page.select("#afkLootMode", "random70");
  await page.locator("#afkRandomCount").fill("100");
  await says(page, "#afkLootSummary", "then a random fill up to 100 from a pool of 5,000");
  const begin = game.holdNext("afk_config_upload");
  await page.click("#afkStart");
  const beginNow = await begin;
  const firstPart = game.holdNext("afk_config_upload");
  beginNow();
  const goOn = await firstPart;
  await page.click("#afkTransferCancel");
  await answered(page, "AFK start cancelled.");
  await page.waitForSelector("#afkTransfer", { hidden: true });
  goOn();
  assert.equal(game.state.afk_lobby.lobby, null);
});

const SECRET = "hush-hush-4711";
const STARTED = "afk_lobby_start_uploaded";

test("the password for many items is asked for once, and kept nowhere", async () => {
  await page.click("#afkStart");
  await page.waitForSelector("#backpackPasswordField");
  // Busy with the list, a game may miss its status. It still has what it can do.
  const missStatus = game.answerEvery("broken", "/status");
  await page.$eval("#refreshActivityBtn", (button) => (button as HTMLElement).click());
  await says(page, "#afkTitle", "Waiting for the game");
  await page.type("#backpackPasswordField", SECRET);
  await page.keyboard.press("Enter");
  await until("the list is sent again", () => sent().filter((action) => action === STARTED).length > 1);
  missStatus();
  await says(page, "#afkTitle", "AFK Lobby is running");
  // Whether the signs that nobody sees are his or the chat's, he is spared.
  assert.equal(game.state.afk_lobby.lobby?.config.kick_exempt_names, "Ad\u200bam \nAdam");
  const request = game.requests.findLast(({ body }) => body.action === STARTED);
  assert.ok(request && game.state.afk_lobby.isUnlocked);

  const files = await readdir(profile, { recursive: true, withFileTypes: true });
  const texts = files
    .filter((file) => file.isFile())
    .map(({ parentPath, name }) => readFile(join(parentPath, name)).catch(() => Buffer.alloc(0)));
  const holding = (await Promise.all(texts)).filter((text) => text.includes(SECRET));
  assert.equal(holding.length, 0);
  assert.ok(!(await page.content()).includes(SECRET));
});

test("whoever comes back after ten hours reads what his guests have got", async () => {
  await says(page, "#afkQueue", "Bob");
  // While the game loads a map, all of it stays.
  const speak = game.fallSilent();
  await says(page, "#liveSummary", "Game not connected");
  assert.match(await page.$eval("#afkState", (state) => String(state.textContent)), /AFK Lobby is running/);
  speak();
  await says(page, "#liveSummary", "Game connected");
  assert.ok(await page.$("#afkForm:disabled"));
  await paste("#boostSerialText", code(1));
  const serials = "[data-afk-source=serials]";
  await page.$eval(`${serials} [data-afk-handoff]`, (button) => (button as HTMLElement).click());
  await says(page, `${serials} .answer`, "Stop AFK Lobby before changing its loot list.");
  // Once he has got everything, Bob is still here.
  time += 60_000;
  await says(page, "#afkGuestProgress", "Whoever joins gets everything automatically.");
  assert.doesNotMatch(await page.$eval("#afkGuestProgress", (list) => String(list.textContent)), /Nobody/);
  const unchanged = await page.$("#afkBackgroundStatus span");
  time += 10 * 3_600_000;
  await says(page, "#afkHistorySummary", "8 needs review");
  // Written anew, it would be read aloud with each status.
  assert.ok(await unchanged?.evaluate((line) => line.isConnected));
  const { session_joins: joins } = game.state.afk_lobby;
  await says(page, "#afkJoinCounts", `Guest joins: ${joins} this session`);
  await page.click(".afk-past summary");
  await says(page, "#afkLog", "2,147,483,647");
  await page.click("#afkShowSettings");
  await page.waitForSelector("#afkForm", { visible: true });
  await page.click("#afkStop");
  await says(page, "#afkTitle", "AFK stopped");
  await page.waitForSelector("#afkStart:enabled");
  assert.equal((await textIn("#afkCodes")).split(" ").length, 5000);
  // Whom the game still protects can have that ended.
  game.state.status = { afk_lobby: { god_mode_restore_pending: true } };
  await readStatus(page);
  await page.waitForSelector("#afkStop:enabled", { visible: true });
  game.state.status = {};
  await readStatus(page);
});

test("a lobby that a phone has started leaves the player his own items, and how they are sent", async () => {
  const own = await textIn("#afkCodes");
  await paste("#afkGuaranteedCodes", "");
  await paste("#afkKickExemptNames", "Bob");
  await paste("#afkItemLevel", "50");
  await page.click("[name=loot]");
  const lists = { guaranteed_codes: code(2), codes: code(1), kick_exempt_names: "" };
  const guests = {
    level: true,
    level_amount: 50,
    auto_accept: false,
    auto_kick: true,
    kick_delay_minutes: 5,
    cleanup_rewards: true,
  };
  perform(game.state, "afk_lobby_start", { loot: true, loot_mode: "all", ...lists, ...guests }, time);
  await says(page, "#afkTitle", "AFK Lobby is running");
  await says(page, "#afkGiven", "Character level 50Items, 1 guaranteed 2");
  await says(page, "#afkGuestsSummary", "friends yourself; guests are kicked 5 minute(s) after their boosts");
  await says(page, "#afkHostSummary", "No God Mode while AFK; reward loot is cleaned up");
  assert.equal(await textIn("#afkCodes"), code(1));
  perform(game.state, "afk_lobby_stop", {}, time);
  await says(page, "#afkTitle", "AFK stopped");
  assert.equal(await textIn("#afkCodes"), own);
  assert.equal(await textIn("#afkKickExemptNames"), "Bob");
  assert.equal(await textIn("#afkItemLevel"), "50");
  await says(page, "#afkLootSummary", "Not sent: 0 item(s) for everyone, then a random fill up to 100");
});

test("lists that are changed while the game is closed stay so when it is back", async () => {
  const loot = { loot: true, loot_mode: "all", guaranteed_codes: "", codes: code(1) };
  perform(game.state, "afk_lobby_start", loot, time);
  await says(page, "#afkTitle", "AFK Lobby is running");
  const openGame = game.answerEvery("broken", "/status");
  await says(page, "#afkTitle", "Waiting for the game");
  await says(page, "#afkJoinCounts", "Guest joins:");
  perform(game.state, "afk_lobby_stop", {}, time);
  await page.waitForSelector("#afkForm:enabled");
  await paste("#afkCodes", code(7));
  openGame();
  await says(page, "#afkTitle", "AFK stopped");
  assert.equal(await textIn("#afkCodes"), code(7));
});

test("whoever stops the lobby that a phone has opened does not get his own after it", async () => {
  const press = (button: string) => page.$eval(button, (button) => (button as HTMLElement).click());
  const before = game.holdNext("shift_overlay_control");
  await press("#afkBackgroundStop");
  const goOn = await before;
  await press("#afkStart");
  perform(game.state, "afk_lobby_start", { codes: "", guaranteed_codes: "", kick_exempt_names: "" }, time);
  await says(page, "#afkTitle", "AFK Lobby is running");
  await press("#afkStop:enabled");
  await says(page, "#afkTitle", "AFK stopped");
  goOn();
  await page.waitForFunction(() => !document.getElementById("afkAnswer")?.textContent);
  assert.equal(sent().at(-1), "afk_lobby_stop");
});
