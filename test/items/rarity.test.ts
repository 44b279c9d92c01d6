import assert from "node:assert/strict";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { STATUS_LAG_MS } from "../../app/shared/bridge.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import type { Home } from "../application.ts";
import { answered, holdClock, inSilence, openPage, pastWelcome, readStatus, says } from "../page_steps.ts";
import { newUser, restart } from "../session.ts";
import { until } from "../until.ts";

let home: Home;
let page: Page;
let game: PracticeGame;

const SETTINGS = "rarity_settings.json";
const settingsFile = () => join(home.profile, SETTINGS);

async function openRarity(): Promise<void> {
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  await openPage(page, "Drop Rates & Rarity");
}

before(async () => {
  ({ page, home } = await newUser(async ({ profile, endpointFile }) => {
    await writeFile(join(profile, SETTINGS), '{"preset":');
    game = await startPracticeGame({ endpointFile });
  }));
  await openRarity();
});
after(() => game?.stop());

const sliders = () =>
  page.$$eval("[data-rarity] input", (inputs) => inputs.map((input) => Number(input.value)));

const slidersShow = (percents: readonly number[]) =>
  until(`the sliders show ${percents}`, async () => String(await sliders()) === String(percents));

/** All of a rarity, or nothing, with the keys; the slider keeps the focus. */
async function move(slider: string, key: "Home" | "End"): Promise<void> {
  await page.focus(slider);
  await page.keyboard.press(key);
}

/** Somebody uses the Quick Menu in the game. */
async function changeInGame(weights: Record<string, number>): Promise<void> {
  Object.assign(game.state.rarity_weights, weights);
  game.state.rarity_revision += 1;
  await readStatus(page);
}

const send = (action: string) => page.click(`[data-rarity-action="${action}"]`);

test("a preset that can't be read is not called none", async () => {
  await says(page, "#rarityStatus", "Rarity settings file was malformed");
});

test("the sliders follow the game, but for the time that the player has one in hand", async () => {
  await changeInGame({ common: 0.5 });
  await says(page, "#rarityStatus", "Synced from in-game");
  await says(page, "#rarityCommonValue", "50%");

  await move("#rarityEpicPercent", "Home");
  await says(page, "#rarityEpicValue", "0%");
  await changeInGame({ common: 0.2, rare: 0.3 });
  assert.deepEqual(await sliders(), [50, 100, 100, 0, 100, 100]);
  await page.click("#rarityStatus");
  await readStatus(page);
  await says(page, "#rarityCommonValue", "20%");
  assert.deepEqual(await sliders(), [20, 100, 30, 100, 100, 100]);
});

test("what the player has set stays where the game refuses it", async () => {
  await move("#rarityEpicPercent", "Home");
  const chosen = [20, 100, 30, 0, 100, 100];
  game.answerNext("refused", "rarity_apply");
  await send("rarity_apply");
  await answered(page, "told to refuse");
  await readStatus(page);
  assert.deepEqual(await sliders(), chosen);
  await send("rarity_apply");
  await answered(page, "Apply Rarity weights set.");
  assert.deepEqual(Object.values(game.state.rarity_weights), [0.2, 1, 0.3, 0, 1, 1]);
});

test("a refused command leaves the game's own weights on the sliders, and its reason in sight", async () => {
  const before = await sliders();
  for (let click = 0; click < 2; click++) game.answerNext("refused", "rarity_only_pearlescent");
  await page.click('[data-rarity-action="rarity_only_pearlescent"]', { count: 2 });
  // Both clicks have come to the same.
  await answered(page, "told to refuse this. ×2");
  await slidersShow(before);

  const held = game.holdNext("rarity_only_legendary");
  await send("rarity_only_legendary");
  const goOn = await held;
  assert.deepEqual(await sliders(), [0, 0, 0, 0, 100, 0]);
  goOn();
  await answered(page, "Only Legendary Rarity weights set.");
  assert.deepEqual(game.requests.findLast(({ path }) => path === "/action")?.body.payload, {});
  assert.deepEqual(await sliders(), [0, 0, 0, 0, 100, 0]);
});

test("a game that says yes and changes nothing has its own weights on the sliders again", async () => {
  const { rarity_weights, rarity_revision } = game.state;
  game.state.status = { rarity_weights: { ...rarity_weights }, rarity_revision };
  const held = game.holdNext("rarity_reset");
  await send("rarity_reset");
  const goOn = await held;
  await slidersShow(Array(6).fill(100));
  const letTimePass = await holdClock(page);
  goOn();
  await answered(page, "Reset All Rarity weights set.");
  // The game's status may only be late.
  await readStatus(page);
  assert.deepEqual(await sliders(), Array(6).fill(100));
  await letTimePass();
  await slidersShow([0, 0, 0, 0, 100, 0]);
  game.state.status = {};
  await send("rarity_only_legendary");
  // The same words may still stand there from the story before.
  await until("the game has them again", () => game.state.rarity_weights.common === 0);
  await answered(page, "Only Legendary Rarity weights set.");
});

test("a slider that is moved after a command stays, also where that has changed nothing in the game", async () => {
  const { rarity_weights, rarity_revision } = game.state;
  game.state.status = { rarity_weights: { ...rarity_weights }, rarity_revision };
  await send("rarity_apply");
  await answered(page, "Apply Rarity weights set.");
  await move("#rarityEpicPercent", "End");
  await page.click("#rarityStatus");
  const since = performance.now();
  await until("the game's status counts again", async () => {
    await readStatus(page);
    return performance.now() > since + STATUS_LAG_MS;
  });
  assert.deepEqual(await sliders(), [0, 0, 0, 100, 100, 0]);
  game.state.status = {};

  await send("rarity_reset");
  await slidersShow(Array(6).fill(100));
  const held = game.holdNext("rarity_only_legendary");
  await send("rarity_only_legendary");
  const goOn = await held;
  await move("#rarityEpicPercent", "End");
  await page.click("#rarityStatus");
  goOn();
  await answered(page, "Only Legendary Rarity weights set.");
  await readStatus(page);
  assert.deepEqual(await sliders(), [0, 0, 0, 100, 100, 0]);
  // Somebody chooses the same in the Quick Menu.
  await changeInGame({});
  await slidersShow([0, 0, 0, 0, 100, 0]);

  await inSilence(page, game, async () => {
    await move("#rarityRarePercent", "End");
    await send("rarity_apply");
    await move("#rarityEpicPercent", "End");
    await page.click("#rarityStatus");
  });
  await until("the game has them", () => game.state.rarity_weights.rare === 1);
  await readStatus(page);
  assert.equal(game.state.rarity_weights.epic, 0);
  assert.deepEqual(await sliders(), [0, 0, 100, 100, 100, 0]);
  // What another command has made of them is no choice of the player's.
  await inSilence(page, game, async () => {
    await send("rarity_reset");
    await send("rarity_only_legendary");
  });
  await until("the game has the last", () => game.state.rarity_weights.rare === 0);
  await slidersShow([0, 0, 0, 0, 100, 0]);
});

test("the drop rate's line tells what the game has, and why a switch was refused", async () => {
  await send("drop_rate_on");
  await page.waitForSelector("#dropRateStatus.ok");
  await page.waitForSelector('[data-rarity-action="drop_rate_on"][aria-pressed="true"]');
  await says(page, "#dropRateStatus", "100% Drop Rate: ON");
  const refusal = "100% Drop Rate Off The practice game was told to refuse this.";
  game.answerNext("refused", "drop_rate_off");
  await send("drop_rate_off");
  await answered(page, refusal);
  await readStatus(page);
  await answered(page, refusal);
  const takeBack = game.answerEvery("refused", "/status");
  await readStatus(page);
  await says(page, "#liveSummary", "Game not connected");
  await says(page, "#dropRateStatus", "100% Drop Rate: ON");
  takeBack();
  game.state.drop_rate = { active: true, conflict: true, last_error: "" };
  await page.click("#statusBtn");
  await says(page, "#dropRateStatus", "code conflict. Restoration requires attention.");
});

test("a remembered preset is back on the sliders after a restart, and the game keeps its weights", async () => {
  const file = settingsFile();
  await rm(file);
  await mkdir(file);
  await page.click("#rarityRememberPreset");
  await page.waitForSelector("#rarityStatus.bad");
  assert.ok(await page.$("#rarityRememberPreset:not(:checked)"));
  await rm(file, { recursive: true });

  await move("#rarityRarePercent", "End");
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "It will load into the sliders on startup");
  const saved = [0, 0, 100, 0, 100, 0];

  page = await restart();
  await openRarity();
  await says(page, "#rarityStatus", "Saved rarity sliders loaded.");
  assert.deepEqual(await sliders(), saved);
  assert.equal(game.state.rarity_weights.rare, 0);
  await changeInGame({ common: 0.4 });
  await says(page, "#rarityCommonValue", "40%");
  assert.deepEqual(await sliders(), [40, 0, 0, 0, 100, 0]);

  await page.click("#rarityLoadPresetBtn");
  await says(page, "#rarityStatus", "Loaded saved rarity sliders.");
  assert.deepEqual(await sliders(), saved);
});

test("the tick that brings back the saved sliders saves those that the player has chosen, and no others", async () => {
  const saved = await sliders();
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "Startup loading is off");
  page = await restart();
  await openRarity();
  await slidersShow([40, 0, 0, 0, 100, 0]);
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "The preset keeps its saved values, not those shown here.");
  await page.click("#rarityLoadPresetBtn");
  await says(page, "#rarityStatus", "Loaded saved rarity sliders.");
  assert.deepEqual(await sliders(), saved);
  // These are his choice as well.
  await send("rarity_only_pearlescent");
  await answered(page, "Only Pearlescent Rarity weights set.");
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "Startup loading is off");
  await page.click("#rarityLoadPresetBtn");
  await says(page, "#rarityStatus", "Loaded saved rarity sliders.");
  assert.deepEqual(await sliders(), [0, 0, 0, 0, 0, 100]);
  await move("#rarityCommonPercent", "End");
  await page.click("#rarityRememberPreset");
  await says(page, "#rarityStatus", "It will load into the sliders on startup");
  await changeInGame({ common: 0.3, legendary: 1, pearlescent: 0 });
  await slidersShow([30, 0, 0, 0, 100, 0]);
  await page.click("#rarityLoadPresetBtn");
  await slidersShow([100, 0, 0, 0, 0, 100]);
  // Nobody reads any longer that the drops stay as they are until he clicks there.
  await send("rarity_apply");
  await says(page, "#rarityStatus", "Adjust weights, then Apply.");
});
