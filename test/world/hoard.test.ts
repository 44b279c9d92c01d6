import assert from "node:assert/strict";
import { before, test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, openPage, pastWelcome, says } from "../page_steps.ts";
import { restart, startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;
/** The game's clock stands still until a story moves it. */
let time = Date.now();

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob"], () => time));
  await openPage(page, "Hoard Builder");
});

const sent = () =>
  game.requests
    .map(({ body }) => String(body.action))
    .filter((action) => action.startsWith("hoard_") && action !== "hoard_status");

/** "Bogmaw ×5", wave by wave. */
const waves = () =>
  page.$$eval("[data-hoard-wave]", (rows) =>
    rows.map((row) =>
      [...row.querySelectorAll("[data-hoard-actor]")].map(
        (entry) =>
          `${entry.querySelector(".hoard-name > .cut")?.textContent} ×${entry.querySelector("b")?.textContent}`,
      ),
    ),
  );

const showsWaves = (expected: string[][]) =>
  until(`the plan is ${JSON.stringify(expected)}`, async () => isDeepStrictEqual(await waves(), expected));

const openFolds = () =>
  page.$$eval(".hoard-plan details", (folds) => folds.map((fold) => fold.toggleAttribute("open", true)));

const savedAs = () => page.$eval("input#hoardFavoriteName", ({ value }) => value);

const row = (actor: string) => `[data-hoard-pick="${actor}"] > :first-child`;

test("a hoard is built, refused while a wave is empty, and runs to its end", async () => {
  await page.type("#hoardActorSearch", "cinderfox");
  await page.locator("#hoardWaveCount").fill("3");
  // A click selects, a double click adds.
  await page.locator(row("Char_Cinderfox")).click();
  await showsWaves([[]]);
  await page.click("#hoardApplyActorBtn");
  await answered(page, "Wave 1: added 1 selected actor type(s) × 3.");
  await page.click(row("Char_Cinderfox_Elder"), { count: 2 });
  await showsWaves([["Cinderfox ×3", "Elder Cinderfox ×3"]]);
  await page.click("#hoardUndoBtn");
  await page.click("#hoardAddWaveBtn");
  await page.click("#hoardStartBtn");
  await answered(page, "Wave 2 needs at least one actor before Start.");
  assert.deepEqual(sent(), []);

  // What is selected stays through every search, and for the next wave.
  await page.click(".hoard-picker summary");
  await page.locator("#hoardActorSearch").fill("mossy chest");
  await page.click("#hoardShowAllActors");
  await page.waitForSelector(row("IO_MossyChest"));
  await page.click("#hoardSelectAllBtn");
  await says(page, "#hoardSelectedCount", "2 selected");
  await page.click("#hoardShowAllActors");
  await page.locator("#hoardActorSearch").fill("cinderfox");
  await page.click("#hoardMultiSelectToggle");
  await page.click("#hoardClearSelectionBtn");
  await page.click(row("Char_Cinderfox_Elder"));
  await page.click("#hoardApplyActorBtn");
  await page.click('[data-hoard-wave="1"] [data-hoard-change="more"]');
  await showsWaves([["Cinderfox ×3"], ["Elder Cinderfox ×4"]]);
  await page.locator("#hoardWaveCount").fill("60");
  await page.click("#hoardApplyActorBtn");
  await answered(page, "Wave 2: added 56 of 60 enemies. Wave limit: 60 enemies");
  await page.click("#hoardUndoBtn");
  await page.locator("#hoardWaveCount").fill("40");
  await page.click(row("Char_Cinderfox"));
  await says(page, "#hoardSelectedCount", "2 selected");
  await page.click("#hoardAddAsNewWaveBtn");
  await answered(page, "Wave 3: added 60 of 80 enemies.");
  await page.click("#hoardUndoBtn");
  await page.click('[data-hoard-wave="0"] .hoard-number');
  await answered(page, "What you add goes into wave 1");

  // An impatient player gets one hoard.
  await page.evaluate(() => {
    for (let click = 0; click < 5; click++) document.getElementById("hoardStartBtn")?.click();
  });
  await says(page, "#hoardRun", "Wave 1 of 2");
  await answered(page, "Done.");
  // The other half of a double click, once the game has answered.
  await page.click("#hoardStartBtn", { clickCount: 2 });
  const speakAgain = game.answerEvery("broken", "/status");
  await says(page, "#hoardStatusLine", "Game not connected");
  speakAgain();
  await says(page, "#hoardRun", "Wave 1 of 2");
  assert.deepEqual(sent(), ["hoard_set_plan", "hoard_start"]);
  // Whoever has changed his plan need not stop the last one.
  await page.click("#hoardStartBtn");
  await until("the game starts anew", () => sent().length === 4);
  // In the Quick Menu, each is what it is here.
  for (const name of ["Start", "Stop"]) {
    await page.waitForSelector(`#hoard${name}Btn + [title="Add Hoard ${name} to Quick Menu"]`);
  }
  await page.click("#hoardStopBtn");
  await says(page, "#hoardStatusLine", "Paused.");
  await page.click("#hoardStartBtn");
  await until("the hoard goes on", () => game.state.hoard.run?.pausedAt === undefined);
  time += 60_000;
  await says(page, "#hoardStatusLine", "The hoard is beaten: 7 enemies in 2 wave(s).");
});

test("a start that the game has not answered is stopped at once, and one that still waits is not sent", async () => {
  for (const [button, command] of [
    ["#hoardStopBtn", "hoard_stop"],
    ["#hoardClearBtn", "hoard_clear"],
  ] as const) {
    const before = sent().length;
    const [goOn] = await Promise.all([game.holdNext("hoard_set_plan"), page.click("#hoardStartBtn")]);
    await page.click(button);
    await until(`the game hears ${command}`, () => sent().at(-1) === command);
    goOn();
    await answered(page, "Not sent: you have stopped it.");
    assert.deepEqual(sent().slice(before), ["hoard_set_plan", command]);
  }
  // A game that is silent hears of no stop, and does not start afterwards.
  const before = sent().length;
  const [goOn] = await Promise.all([game.holdNext("hoard_set_plan"), page.click("#hoardStartBtn")]);
  const speakAgain = game.answerEvery("broken", "/status");
  await says(page, "#liveSummary", "Game not connected");
  await answered(page, "The game has not answered yet...");
  await page.click("#hoardStopBtn");
  await answered(page, "The game is not connected.");
  speakAgain();
  goOn();
  await answered(page, "Not sent: you have stopped it.");
  assert.deepEqual(sent().slice(before), ["hoard_set_plan"]);
  await says(page, "#liveSummary", "Game connected");
  // The game would run the plan of before.
  game.answerNext("refused", "hoard_set_plan");
  await page.click("#hoardStartBtn");
  await answered(page, "told to refuse");
  assert.equal(sent().at(-1), "hoard_set_plan");
});

test("the arena that the player has chosen stays, whatever the game tells of the last one", async () => {
  await openFolds();
  await page.select("#hoardWaveAggro", "attack_party");
  await says(page, '[data-hoard-wave="0"]', "Attack Party");
  for (const [option, value] of [
    ["#hoardBurstSize", "4"],
    ["#hoardStagger", "0.6"],
  ] as const) {
    await page.click(option, { count: 3 });
    await page.keyboard.type(value);
  }
  await page.click("#hoardAutoCleanup");
  await page.click('[data-hoard-wave="1"] .hoard-number');
  await page.select("#hoardWaveAggro", "free_for_all");
  const arena = "World_P.FT_GRA_BeachTower";
  await page.select("#hoardArenaSelect", arena);
  game.state.hoard.run = null;
  await says(page, "#hoardStatusLine", "No hoard is running.");
  await page.click("#hoardHarvestBtn");
  await says(
    page,
    "#hoardHarvestStatus",
    "(-46500, 0, 90) · (-47250, 1299, 90) · (-48750, 1299, 90) · (-49500, 0, 90) +2 more",
  );
  assert.equal(game.state.hoard.arena_station, arena);
  assert.deepEqual(
    game.state.hoard.waves.map((wave) => [wave.aggro, wave.burst, wave.stagger, wave.cleanup_loot]),
    [
      ["attack_party", 4, 0.6, true],
      ["free_for_all", 2, 0.45, false],
    ],
  );

  // What is found there by the time that he has turned to another one is of no use to him.
  const [goOn] = await Promise.all([game.holdNext("hoard_harvest"), page.click("#hoardHarvestBtn")]);
  await page.select("#hoardArenaSelect", "here");
  goOn();
  // The first answer still stands there: the second one has come once nothing is on its way.
  await page.waitForSelector(".fields:has(#hoardHarvestBtn) + .answer.ok");
  await answered(page, "6 spawn points found.");
  await says(page, "#hoardHarvestStatus", "No harvested pads yet");
});

test("the waves come where spawn points were found last, be it by the game's own menu or just now", async () => {
  const { hoard } = game.state;
  Object.assign(hoard, { arena_station: "here", harvested_points: [{ x: 1, y: 2, z: 3 }] });
  await says(page, "#hoardHarvestStatus", "1 harvested pad(s): (1, 2, 3)");
  // A game that was started anew knows of none, and may not have said so yet.
  const tellStatus = await game.holdNext("hoard_status");
  hoard.harvested_points = [];
  await page.click("#hoardStartBtn");
  await says(page, "#hoardRun", "Wave 1 of 2");
  assert.equal(hoard.harvested_points.length, 6);
  tellStatus();
  await page.click("#hoardClearBtn");
  await says(page, "#hoardStatusLine", "No hoard is running.");

  const [goOn] = await Promise.all([game.holdNext("hoard_harvest"), page.click("#hoardHarvestBtn")]);
  await page.click("#hoardStartBtn");
  // Whoever builds on meanwhile does not hold them up.
  await page.click("#hoardAddWaveBtn");
  goOn();
  await says(page, "#hoardRun", "Wave 1 of 2");
  assert.equal(hoard.harvested_points.length, 6);
  await page.click("#hoardUndoBtn");
  await page.click("#hoardClearBtn");
  await says(page, "#hoardStatusLine", "No hoard is running.");
});

test("a favorite brings back the plan, and so does undoing its removal", async () => {
  await page.click("#hoardFavoriteSavePlanBtn");
  await answered(page, "Enter a favorite name first.");
  await page.type("#hoardFavoriteName", "Foxes");
  await page.keyboard.press("Enter");
  await answered(page, "Saved favorite “Foxes” (2 wave(s)).");
  const full = await waves();

  await page.click("#hoardRemoveWaveBtn");
  await page.click("#hoardRemoveWaveBtn");
  await showsWaves([[]]);
  assert.equal(await savedAs(), "Foxes");
  await page.click("#hoardUndoBtn");
  await page.click("#hoardUndoBtn");
  await showsWaves(full);
  await says(page, "#hoardAddStatus", "goes into wave 2");
  await page.click('[data-hoard-wave="0"] [data-hoard-change="more"]');
  await page.click("#hoardUndoBtn");
  await showsWaves(full);
  await says(page, "#hoardAddStatus", "goes into wave 1");

  await page.click("#hoardRemoveWaveBtn");
  await page.click("#hoardFavoriteLoadBtn");
  await answered(page, "Loaded favorite “Foxes”.");
  await showsWaves(full);
  // What becomes of the plan since then leaves the favorite as it was saved.
  await page.click("#hoardMoveDownBtn");
  await page.click('[data-hoard-wave="1"] [data-hoard-change="fewer"]');
  await showsWaves([["Elder Cinderfox ×4"], ["Cinderfox ×2"]]);
  await page.click('[data-hoard-wave="0"] .hoard-number');
  await page.click("#hoardRemoveWaveBtn");
  await showsWaves([["Cinderfox ×2"]]);
  await page.click('[data-hoard-change="remove"]');
  await showsWaves([[]]);
  await page.click("#hoardFavoriteLoadBtn");
  await showsWaves(full);
  // A single wave would now be saved under the name of the whole plan.
  await page.click("#hoardFavoriteSaveWaveBtn");
  await says(page, "#confirmText", "This takes the place of the favorite “Foxes” (2 wave(s)).");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  await page.click('[data-hoard-wave="1"] .hoard-number');
  await page.locator("#hoardFavoriteName").fill("Elders");
  await page.click("#hoardFavoriteSaveWaveBtn");
  await answered(page, "Saved favorite “Elders” (1 wave(s)).");
  // The name is still there for the next wave.
  await page.click('[data-hoard-wave="0"] .hoard-number');
  await page.click("#hoardFavoriteSaveWaveBtn");
  await says(page, "#confirmText", "This takes the place of the favorite “Elders” (1 wave(s)).");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  await page.click("#hoardFavoriteLoadBtn");
  await showsWaves(full.slice(1));
  await page.click("#hoardUndoBtn");
  // The plan of before would take the place of the favorite.
  assert.equal(await savedAs(), "");
  const [, last = ""] = await page.$$eval("#hoardFavoriteSelect option", (rows) =>
    rows.map(({ value }) => value),
  );
  await page.select("#hoardFavoriteSelect", last);
  assert.equal(await savedAs(), "Foxes");
  await page.click("#hoardFavoriteDeleteBtn");
  await answered(page, "Deleted favorite “Foxes”.");
  // Whoever gives no names keeps one wave after the other.
  await page.locator("#hoardFavoriteName").fill("");
  for (const wave of [1, 2]) {
    await page.click(`[data-hoard-wave="${wave - 1}"] .hoard-number`);
    await page.click("#hoardFavoriteSaveWaveBtn");
    await answered(page, `Saved favorite “Wave ${wave}” (1 wave(s)).`);
  }
  await page.click("#hoardFavoriteSaveWaveBtn");
  await says(page, "#confirmText", "This takes the place of the favorite “Wave 2” (1 wave(s)).");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  await page.click("#hoardHarvestBtn");
  await says(page, "#hoardHarvestStatus", "6 harvested pad(s)");

  const own = { label: "Of my own", note: "", created_at: "", updated_at: "" };
  await page.evaluate(
    (own) => zorv.saveDevSpawnerFavorites({ version: 1, favorites: { Char_Own: own } }),
    own,
  );

  page = await restart();
  await pastWelcome(page);
  await openPage(page, "Hoard Builder");
  await page.waitForSelector('[data-hoard-pick="Char_Cinderfox"]');
  await showsWaves(full);
  await says(page, "#hoardFavoriteSummary", "3 favorite(s) saved");
  await says(page, "#hoardFavoriteSelect", "Elders");
  await says(page, "#hoardHarvestStatus", "6 harvested pad(s)");
  // The catalog does not know of it, and nobody has opened the spawner's page yet.
  await page.locator("#hoardActorSearch").fill("own");
  await page.click(".hoard-picker summary");
  await page.click("#hoardShowAllActors");
  await page.waitForSelector(row("Char_Own"));
});

test("by keyboard, the arrows go from enemy to enemy, and Tab leaves the whole list", async () => {
  await page.click("#hoardActorSearch", { count: 3 });
  await page.keyboard.press("Backspace");
  const focused = () =>
    page.evaluate(() => document.activeElement?.closest<HTMLElement>("[data-hoard-pick]")?.dataset.hoardPick);
  await page.focus("[data-hoard-pick] > :first-child");
  const met = [await focused()];
  // Further than what is drawn at first.
  for (let step = 0; step < 40; step++) {
    await page.keyboard.press("ArrowDown");
    met.push(await focused());
  }
  assert.equal(new Set(met).size, 41);
  await page.keyboard.press("ArrowUp");
  assert.equal(await focused(), met.at(-2));
  await page.keyboard.press("Tab");
  assert.equal(await focused(), undefined);
  await page.keyboard.down("Shift");
  await page.keyboard.press("Tab");
  await page.keyboard.up("Shift");
  assert.ok(await focused());
});
