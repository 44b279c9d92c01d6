import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, asksBeforeClosing, openPage, pin, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
  await openPage(page, "Random Loot Pools");
  await says(page, "#itempoolSummary", "250 shown / 250 saved");
});

const sent = (action: string) =>
  game.requests.filter(({ body }) => body.action === action).map(({ body }) => body.payload as object);
const topOfCancel = () =>
  page.$eval("#spawnItempoolCancelBtn", (button) => button.getBoundingClientRect().top);
const dropped = () => game.state.ground_loot.flatMap(({ pool, near }) => (pool ? `${pool} ${near}` : []));

test("in a small window, what spawns them covers no half of a line", async () => {
  await page.setViewport({ width: 900, height: 650 });
  await answered(page, "250 shown / 250 saved");
  await page.setViewport(null);
});

test("a finger chooses what it taps, also where the list has chosen that already", async () => {
  const chosen = () =>
    page.$eval("select#itempoolList", ({ selectedOptions }) =>
      Array.from(selectedOptions, ({ index }) => index),
    );
  const tap = async (row: number) => {
    const option = await page.$(`#itempoolList option:nth-child(${row + 1})`);
    const { x, y } = (await option?.boundingBox()) ?? { x: 0, y: 0 };
    await page.touchscreen.tap(x + 20, y + 10);
  };
  assert.deepEqual(await chosen(), [0]);
  await tap(4);
  assert.deepEqual(await chosen(), [4]);
  await tap(2);
  assert.deepEqual(await chosen(), [2, 4]);
  await page.type("#itempoolSearch", "legendary vantrell sh");
  await says(page, "#itempoolSummary", "1 shown");
  await tap(0);
  assert.deepEqual(await chosen(), [0]);
  await page.locator("#itempoolSearch").fill("");
});

test("a pool that stands in two categories stays chosen while the player searches on", async () => {
  await page.evaluate("state.itemPools.push({ ...state.itemPools[3], category: 'Shiny' })");
  const search = page.locator("#itempoolSearch");
  await search.fill("item");
  await page.select("#itempoolList", "ItemPool_EpicAssaultRifles");
  await search.fill("itempool");
  const chosen = await page.$eval("select#itempoolList", ({ value }) => value);
  await page.evaluate("state.itemPools.pop()");
  await search.fill("");
  assert.equal(chosen, "ItemPool_EpicAssaultRifles");
});

test("what was searched for drops as loot, beside whoever is meant", async () => {
  await page.type("#itempoolSearch", "legendary vantrell sh");
  await says(page, "#itempoolSummary", "1 shown");
  await page.locator("#itempoolCount").fill("0");
  await page.locator("#itempoolLevel").fill("999");
  await page.click("[data-zorv-panel=item-pool-main] summary");
  await page.locator("#itempoolDelay").fill("0.25");
  await page.click("#spawnItempoolBtn");
  await answered(page, "Legendary Vantrell Shotguns: 1 item(s) dropped near Alice.");
  assert.deepEqual(sent("spawn_itempool"), [
    {
      itempool_name: "ItemPool_LegendaryVantrellShotguns",
      itempool_level: 70,
      itempool_count: 1,
      itempool_delay: 0.25,
      itempool_items_per_tick: 1,
      itempool_spit: "forward",
    },
  ]);

  await page.select("[data-zorv-panel=item-pool-main] [data-target-picker=spawn-near] select", "selected");
  await answered(page, "Things appear near: selected.");
  await page.select("[data-zorv-panel=item-pool-main] [data-target-picker=named-player] select", "2|Cara");
  await page.locator("#itempoolSearch").fill("repkits");
  await page.select("#itempoolList", "ItemPool_RareRepkits", "ItemPool_EpicRepkits");
  await says(page, "#itempoolTitle", "2 selected");
  await says(page, "#itempoolWhom", "near Cara");
  game.answerNext("refused", "spawn_itempool");
  await page.click("#spawnItempoolBtn");
  await answered(page, "Spawned 1 of 2 item pools.");
  assert.deepEqual(dropped(), ["ItemPool_LegendaryVantrellShotguns Alice", "ItemPool_EpicRepkits Cara"]);
});

test("several pools can be stopped half-way", async () => {
  const before = sent("spawn_itempool").length;
  const [goOn] = await Promise.all([
    game.holdNext("spawn_itempool"),
    page.click("#spawnItempoolBtn"),
    answered(page, "1/2: Rare Repkits"),
  ]);
  await asksBeforeClosing(page);
  // What was clicked since is stopped too, or it would start as soon as this one has ended.
  await page.click("#spawnItempoolAllBtn");
  const [cancel] = await Promise.all([
    game.holdNext("spawn_itempool_cancel"),
    page.click("#spawnItempoolCancelBtn"),
  ]);
  cancel();
  await answered(page, "Stopping...");
  goOn();
  await answered(page, "Stopped. Spawned 1 of 2 item pools.");
  assert.equal(sent("spawn_itempool").length, before + 1);
  assert.deepEqual(sent("spawn_itempool_all"), []);
});

test("pools that are under way all drop at the place that they were started for", async () => {
  const before = dropped().length;
  const [goOn] = await Promise.all([
    game.holdNext("spawn_itempool"),
    page.click("#spawnItempoolBtn"),
    answered(page, "1/2: Rare Repkits"),
  ]);
  const place = "[data-zorv-panel=item-pool-main] [data-target-picker=spawn-near] select";
  await page.select(place, "local");
  goOn();
  await answered(
    page,
    "Spawned 2 of 2 item pools. Spawn near: Named player (Cara): Rare Repkits, Epic Repkits.",
  );
  await answered(page, "Things appear near: local.");
  assert.deepEqual(dropped().slice(before), ["ItemPool_RareRepkits Cara", "ItemPool_EpicRepkits Cara"]);
});

test("things appear where the player reads, whatever the game's older words or its refusal say", async () => {
  const place = "[data-zorv-panel=item-pool-main] [data-target-picker=spawn-near] select";
  const before = dropped().length;
  game.state.spawn_anchor = "selected";
  await page.click("#statusBtn");
  await page.waitForFunction(
    (list) => document.querySelector<HTMLSelectElement>(list)?.value === "selected",
    {},
    place,
  );

  // Asked for before the choice, and answered after it.
  const status = game.holdNext("/status");
  await page.click("#statusBtn");
  const goOn = await status;
  await page.select(place, "local");
  await until("the game has heard the choice", () => game.state.spawn_anchor === "local");
  game.state.spawn_anchor = "selected";
  goOn();
  // That answer alone tells of it: a poll that comes just then does not.
  await new Promise(setImmediate);
  game.state.spawn_anchor = "local";
  await says(page, "#bridgeSummary", "Game connected");
  await page.click("#spawnItempoolBtn");
  // The same words may still stand there from the story before.
  await until("both pools have dropped", () => dropped().length === before + 2);
  await answered(page, "Spawned 2 of 2 item pools.");

  // A status would bring the list back to what the game does, and the player would read that.
  game.state.status = { spawn_anchor: undefined };
  game.answerNext("refused", "dev_spawner_set_anchor");
  await page.select(place, "selected");
  await answered(page, "told to refuse");
  await page.click("#spawnItempoolBtn");
  await until("all pools have dropped", () => dropped().length === before + 4);
  assert.deepEqual(
    dropped()
      .slice(before)
      .map((drop) => drop.split(" ")[1]),
    ["Alice", "Alice", "Cara", "Cara"],
  );

  // What is stopped while the game is still told of the place is not sent after it.
  game.answerNext("refused", "dev_spawner_set_anchor");
  await page.select(place, "local");
  await answered(page, "told to refuse");
  const stops = sent("spawn_itempool_cancel").length;
  const [tellOn] = await Promise.all([
    game.holdNext("dev_spawner_set_anchor"),
    page.click("#spawnItempoolAllBtn"),
  ]);
  await page.click("#spawnItempoolCancelBtn");
  await until("the game hears of the stop", () => sent("spawn_itempool_cancel").length > stops);
  tellOn();
  await answered(page, "Not sent: you have stopped it.");
  assert.deepEqual(sent("spawn_itempool_all"), []);
  game.state.status = {};
  await page.select(place, "local");
  await answered(page, "Things appear near: local.");
});

test("a pool goes into the Quick Menu with its name", async () => {
  await pin(page, "#spawnItempoolBtn");
  await page.locator("#quickMenuAddConfirmBtn").click();
  await answered(page, "Pinned Rare Repkits to page 1, slot 1.");
  await says(page, "#quickMenuSlotGrid", "Rare Repkits");
  const { payload } = game.state.quick_menu.layout.pages[0]?.[0] ?? {};
  assert.equal((payload as Record<string, unknown>).itempool_name, "ItemPool_RareRepkits");
  await openPage(page, "Random Loot Pools");
});

test("of 250 pools one command takes 200, and the player reads of the rest and can stop it", async () => {
  // There are some of these, but in other categories.
  await page.select("#itempoolCategory", "Pistol");
  await page.locator("#itempoolSearch").fill("sniper");
  await page.click("#spawnItempoolAllBtn");
  await answered(page, "No filtered item pools to spawn.");
  await page.locator("#itempoolSearch").fill("sniper legendary");
  await page.select("#itempoolCategory", "Shield");
  await says(page, "#itempoolSummary", "0 shown");
  assert.equal(await page.$eval("input#itempoolSearch", ({ value }) => value), "sniper legendary");
  await page.locator("#itempoolSearch").fill("");
  await page.select("#itempoolCategory", "All");
  const top = await topOfCancel();
  await page.click("#spawnItempoolAllBtn", { count: 2 });
  await answered(page, "Only the first 200 of these 250 item pools.");
  const [{ itempool_names }] = sent("spawn_itempool_all") as [{ itempool_names: string[] }];
  assert.equal(new Set(itempool_names).size, 200);

  await page.waitForSelector("#zorvBulkProgress", { visible: true });
  assert.equal(await topOfCancel(), top);
  await page.click("#spawnItempoolCancelBtn");
  await page.waitForSelector("#zorvBulkProgress", { hidden: true });
  await answered(page, "Stopped after");
  assert.ok(dropped().length < 200);
  assert.equal(sent("spawn_itempool_all").length, 1);
});

test("pools whose command got no answer are followed to their end all the same", async () => {
  await page.locator("#itempoolSearch").fill("pearlescent repkits");
  await says(page, "#itempoolSummary", "1 shown");
  game.answerNext("garbled", "spawn_itempool_all");
  const { pool_run: before } = game.state;
  const [goOn] = await Promise.all([game.holdNext("/status"), page.click("#spawnItempoolAllBtn")]);
  await until("the game is at it", () => game.state.pool_run !== before);
  // It is over before a status has told of it.
  if (game.state.pool_run) game.state.pool_run.startsAt = 0;
  goOn();
  await answered(page, "1 of 1 item pools spawned.");
  assert.match(dropped().at(-1) ?? "", /^ItemPool_PearlescentRepkits /);

  // One that never arrived has no end: what is told is of the one before.
  game.answerNext("broken", "spawn_itempool_all");
  await page.click("#spawnItempoolAllBtn");
  await answered(page, "The game has not answered.");
  await readStatus(page);
  await answered(page, "The game has not answered.");
});
