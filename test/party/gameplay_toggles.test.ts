import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, changeLayout, openPage, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

const PICKER = '[data-zorv-panel="combat-skill-tests"] [data-target-picker="boosts"] select';
const GOD_MODE = "#farmingLab_god_mode";
const ON = `${GOD_MODE} [aria-label="Enable God Mode"]`;
const ALL_OFF = '[data-zorv-panel="combat-skill-tests"] [data-farming-all-off]';

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
  await openPage(page, "God Mode & Action Skills");
});

const sent = () => game.requests.filter(({ body }) => body.action === "farming_lab").map(({ body }) => body);

/** Until every place says it, also those on other pages. */
const allSay = (text: string) =>
  page.waitForFunction(
    (text) => {
      const lines = [...document.querySelectorAll("[data-farming-status]")];
      return lines.length > 1 && lines.every(({ textContent }) => textContent === text);
    },
    {},
    text,
  );

test("a toggle reaches whom the choice beside it names, and says for whom it is on", async () => {
  await page.click(ON);
  await says(page, GOD_MODE, "ON · Me");
  assert.deepEqual(sent().at(-1), {
    action: "farming_lab",
    payload: { op: "set", feature: "god_mode", enabled: true, target_scope: "local" },
    timeout: 15,
  });
  await allSay("Gameplay controls ready · 1 active across the lobby.");

  await page.select(PICKER, "scope:all");
  await says(page, GOD_MODE, "OFF · 1/4 ON");
  await page.select(PICKER, "player:1|Bob");
  await says(page, GOD_MODE, "OFF · Bob");
  await says(page, "#targetSummary", "Boost scope: Named player | Bob");
  await page.waitForSelector(`${PICKER}:enabled`);
  await page.click(ON);
  await says(page, GOD_MODE, "ON · Bob");
  assert.deepEqual(sent().at(-1)?.payload, {
    op: "set",
    feature: "god_mode",
    enabled: true,
    target_scope: "selected",
    target_player: "1|Bob",
  });
  assert.deepEqual(game.state.toggles.god_mode, ["Alice", "Bob"]);

  await page.select("#combatScope", "others");
  await says(page, '[data-whom="#combatScope"]', "These settings go to Bob, Cara, Dan");
});

test("a toggle waits until the game has confirmed the chosen player, and is not sent if it refuses him", async () => {
  const before = sent().length;
  const held = game.holdNext("set_target_player");
  await page.select(PICKER, "player:2|Cara");
  await says(page, GOD_MODE, "OFF · Cara");
  await page.click(ON);
  await says(page, GOD_MODE, "Sending...");
  assert.equal(sent().length, before);
  // Until its turn, somebody else may come into her slot.
  const { players } = game.state;
  game.state.players = players
    .filter(({ name }) => name !== "Bob")
    .map(({ name }, index) => ({ index, name }));
  await readStatus(page);
  (await held)();
  await says(page, GOD_MODE, "ON · Cara");
  const set = { op: "set", feature: "god_mode", enabled: true };
  assert.deepEqual(sent().at(-1)?.payload, { ...set, target_scope: "selected", target_player: "1|Cara" });
  game.state.players = players;
  await readStatus(page);
  game.answerNext("refused", "set_target_player");
  await page.select(PICKER, "player:3|Dan");
  await answered(page, "The practice game was told to refuse this.");
  await page.click(ON);
  await says(page, GOD_MODE, "The game has not confirmed the named player.");
  assert.equal(sent().length, before + 1);
});

test("a refusal stays in sight, and everything is switched off at once for everybody", async () => {
  game.answerNext("refused", "farming_lab");
  await page.click(ALL_OFF);
  await answered(page, "The practice game was told to refuse this.");
  await readStatus(page);
  await answered(page, "The practice game was told to refuse this.");
  await page.click(ALL_OFF);
  await allSay("Gameplay controls ready · 0 active across the lobby.");
  assert.deepEqual(sent().at(-1)?.payload, { op: "off" });
});

test("a toggle for the whole lobby names nobody", async () => {
  await openPage(page, "Chests & Vendors");
  await page.$eval("#farmingLabVendorControls", (place) =>
    place.closest("details")?.setAttribute("open", ""),
  );
  await page.click('[aria-label="Enable Vendor Refresh On Close"]');
  await says(page, "#farmingLab_vendor_refresh", "ON · Whole lobby");
  assert.deepEqual(sent().at(-1)?.payload, { op: "set", feature: "vendor_refresh", enabled: true });
  await answered(page, "Vendor refresh is on");
  // Somebody switches it off in the game.
  Object.assign(game.state.toggles, { vendor_refresh: [] });
  await page.waitForSelector("#farmingLab_vendor_refresh .answer:empty");
  Object.assign(game.state.toggles, { vendor_refresh: ["Alice"] });
  await says(page, "#farmingLab_vendor_refresh", "ON · Whole lobby");
});

test("the classic layout has the same choice, and what was on stays in sight without a game", async () => {
  await changeLayout(page);
  await says(page, "#farmingLab_vendor_refresh", "ON · Whole lobby");
  await page.select(
    '[data-zorv-panel="boost-weapon-tests"] [data-target-picker="boosts"] select',
    "scope:all",
  );
  await says(page, "#farmingLab_no_reload", "OFF · 0/4 ON");

  // There, a panel's first row is cut off close above its buttons.
  const first = '[data-zorv-panel="boost-essentials"] [data-action="max_all"]';
  await until("+ QM can be read", async () => {
    // What the page still hears of may move the buttons from under the pointer.
    await page.locator(first).hover();
    return page.$eval(`${first} + .qm-add-button`, (button) => {
      const { left, top } = button.getBoundingClientRect();
      return document.elementFromPoint(left + 8, top + 6) === button;
    });
  });

  // What is for a player who is chosen on another panel says who he is.
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob");
  for (const [panel, choice] of [
    ["move-teleport", "named-player"],
    ["combat-skill-tests", "named-player"],
    ["streamer-chaos", "party-actions"],
  ]) {
    await says(page, `[data-zorv-panel="${panel}"] [data-whom="${choice}"]`, "Bob");
  }
  const actions = ["select_character_late_join", "load_character_late_join", "devperk_7", "fog_of_war_clear"];
  for (const action of actions) {
    await page.waitForSelector(`[data-action="${action}"][data-added="for Bob"]`);
  }

  await game.stop();
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "Game not connected");
  await says(page, "#farmingLab_vendor_refresh", "ON · Whole lobby");
  await says(page, "#farmingLab_no_reload", "OFF · Bob");
});
