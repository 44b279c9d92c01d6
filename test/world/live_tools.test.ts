import assert from "node:assert/strict";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { Payload } from "../../practice/feature.ts";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import type { Home } from "../application.ts";
import { answered, inSilence, openPage, pastWelcome, readStatus, says } from "../page_steps.ts";
import { newUser } from "../session.ts";
import { until } from "../until.ts";

let home: Home;
let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, home } = await newUser());
  await pastWelcome(page);
});
after(() => game?.stop());

const textOf = (selector: string) => page.$eval(selector, (element) => element.textContent?.trim());
const valuesIn = (list: string) =>
  page.$$eval(`${list} option`, (options) => options.map(({ value }) => value));

/** What the game was last told to do. */
const lastPayload = (action: string) =>
  game.requests.filter(({ body }) => body.action === action).at(-1)?.body.payload as Payload | undefined;

test("the challenges are listed once there is a game, and nothing alarms before", async () => {
  assert.match((await textOf("#challengeStatus")) ?? "", /^Challenges idle/);
  assert.ok(!(await textOf("#activityOutput"))?.includes("challenge"));

  game = await startPracticeGame({ endpointFile: home.endpointFile });
  await page.click("#statusBtn");
  await says(page, "#challengeStatus", "90 challenge(s) listed.");
  await openPage(page, "Mayhem, UVH & Challenges");
  await page.select("#challengeCategorySelect", "Combat");
  await says(page, "#challengeStatus", "10 challenge(s) listed.");
  await page.type("#challengeSearchInput", "loot_1");
  await says(page, "#challengeStatus", "0 challenge(s) listed.");
  // One word is tried in one category after the other.
  await page.select("#challengeCategorySelect", "Loot");
  await says(page, "#challengeStatus", "2 challenge(s) listed.");
  await says(page, "#challengeListSelect", "challenge_loot_10");
  assert.deepEqual(await valuesIn("#challengeListSelect"), ["challenge_loot_1", "challenge_loot_10"]);
});

test("a position is saved, gone to and deleted by its name, and a redraw keeps the chosen one", async () => {
  await openPage(page, "Saved Locations");
  await page.click("#locationBookmarkGoBtn");
  await answered(page, "Select a bookmark first.");
  await page.select("#locationBookmarkList", "Camp");
  assert.equal(
    await page.$eval("#locationBookmarkName", (field) => (field as HTMLInputElement).value),
    "Camp",
  );
  const name = '<img src="x">';
  await page.locator("#locationBookmarkName").fill(name);
  await page.focus("#locationBookmarkName");
  await page.keyboard.press("Enter");
  await says(page, "#locationBookmarkList", name);
  assert.deepEqual(await valuesIn("#locationBookmarkList"), ["Camp", name]);
  assert.equal(await textOf("#locationBookmarkSummary"), "Saved positions: 2");

  await page.click("#locationBookmarkGoBtn");
  await answered(page, 'You are at "Camp".');
  // What he has typed counts there, whatever is chosen in the list.
  const [, typed] = game.state.location_bookmarks;
  await page.click("#locationBookmarkSaveBtn");
  await says(page, "#confirmText", `Replace the saved position “${name}” with the place where you are now?`);
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  assert.equal(game.state.location_bookmarks[1], typed);
  await page.click("#locationBookmarkName");
  await page.keyboard.type("The next one");
  assert.equal(
    await page.$eval("#locationBookmarkName", (field) => (field as HTMLInputElement).value),
    "The next one",
  );
  // While the page still looks for the game, he can choose another one.
  await inSilence(page, game, async () => {
    await page.click("#locationBookmarkDeleteBtn");
    await page.select("#locationBookmarkList", name);
  });
  await page.waitForFunction(() => document.querySelectorAll("#locationBookmarkList option").length === 1);
  // The second click of two does not take the next one as well.
  await page.click("#locationBookmarkDeleteBtn", { clickCount: 2 });
  await readStatus(page);
  assert.deepEqual(
    game.state.location_bookmarks.map((bookmark) => bookmark.name),
    [name],
  );
});

test("vehicles and combat settings go out as the fields say, within their ranges", async () => {
  await openPage(page, "Vehicles");
  await page.click("#vehicleSpawnBtn");
  await answered(page, "Choose a vehicle first.");
  await page.select("#vehicleCatalogSelect", "runner_racer");
  await page.click("#vehicleSpawnBtn");
  await answered(page, "Racer spawned for Alice.");
  await page.select("#vehicleScope", "others");
  await page.click("#vehicleSpawnBtn");
  await answered(page, "Racer spawned for Bob, Cara, Dan.");
  // On a map that lacks it, no other one takes its place.
  game.state.status = { vehicle_catalog: [] };
  await readStatus(page);
  await page.click("#vehicleSpawnBtn");
  await until("none is asked for", () => lastPayload("vehicle_spawn")?.vehicle_id === "");
  game.state.status = {};
  await readStatus(page);
  await page.click("#vehicleSpawnBtn");
  await answered(page, "Racer spawned for Bob, Cara, Dan.");
  // The game says which presets there are.
  game.state.status = { vehicle_presets: ["orbit"] };
  await readStatus(page);
  await page.click("#vehiclePresetApplyBtn");
  await answered(page, "orbit is on for Bob, Cara, Dan.");
  const isWhole = await page.$eval(
    "li:has(#vehiclePresetApplyBtn) > .answer",
    (answer) => answer.scrollHeight <= answer.clientHeight,
  );
  assert.ok(isWhole, "he reads at once that all of them have it");
  game.state.status = {};

  await openPage(page, "Damage & Repair Kits");
  await page.locator("#combatDamageDealt").fill("0");
  await page.locator("#combatRepairMax").fill("");
  await page.focus("#combatRepairMax");
  await page.keyboard.press("Enter");
  await until("the game has heard the command", () => lastPayload("combat_tuning_apply"));
  assert.deepEqual(lastPayload("combat_tuning_apply"), {
    damage_dealt: 0.1,
    damage_taken: 1,
    ammo_regen: 0,
    repair_kit_max: 3,
    repair_kit_cooldown: 20,
    scope: "local",
    sticky: false,
  });
  // The default settings are the game's: his numbers stay for the next click.
  await page.locator("#combatDamageDealt").fill("25");
  await page.click("#combatResetBtn");
  await answered(page, "Apply Default Settings Combat settings written for Alice.");
  await page.click("#combatApplyBtn");
  await until("his numbers are sent", () => game.state.last_combat_tuning?.damage_dealt === 25);
});

test("challenges are completed only when the user says so, and the run is followed to its end", async () => {
  await openPage(page, "Mayhem, UVH & Challenges");
  await page.click("#challengeCompleteSelectedBtn");
  await answered(page, "Select a challenge first.");

  const ids = ["challenge_loot_1", "challenge_loot_10"];
  await page.select("#challengeListSelect", ...ids);
  await page.click("#challengeCompleteSelectedBtn");
  await says(page, "#confirmText", "Permanently complete the selected challenges?");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  assert.equal(lastPayload("complete_challenges"), undefined);

  await page.click("#challengeCompleteSelectedBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "Complete Selected 2 of 2 challenges completed.");
  assert.deepEqual(lastPayload("complete_challenges"), { challenge_id: ids[0], challenge_ids: ids });

  game.answerNext("broken", "complete_challenges_status");
  const begun = game.requests.length;
  await page.click("#challengeCompleteAllBtn");
  await page.click("#confirmDialog .primary");
  await page.waitForSelector("#zorvBulkProgress", { visible: true });
  await until("an answer is lost", () =>
    game.requests.slice(begun).some(({ body }) => body.action === "complete_challenges_status"),
  );
  // A refusal says nothing of the run that is under way.
  await page.click("#challengeCompleteCategoryBtn");
  await page.click("#confirmDialog .primary");
  await answered(page, "A challenge run is still going.");
  assert.deepEqual(lastPayload("complete_challenges"), { category: "Loot" });
  assert.ok(await page.$("#zorvBulkProgress:not([hidden])"));
  await page.locator("#uvhBoostUpToRank").fill("99");
  await page.click("#uvhBoostUpToBtn");
  await until("seven ranks are run", () => lastPayload("uvh_boost_tier_7"));
  await page.locator("#mayhemBoostRank").fill("99");
  // What was clicked before neither holds up the end of it, nor begins it anew.
  const [goOn] = await Promise.all([game.holdNext("mayhem_boost"), page.click("#mayhemBoostBtn")]);
  const ranks = await page.$$eval("#uvhBoostUpToRank, #mayhemBoostRank", (fields) =>
    fields.map((field) => (field as HTMLInputElement).value),
  );
  assert.deepEqual(ranks.sort(), ["20", "7"], "the ranks that were sent");
  await page.click("#challengeCompleteCategoryBtn");
  await page.click("#confirmDialog .primary");
  await page.click("#challengeCancelBtn");
  await until("the run is cancelled", () => game.state.challenge_run === null);
  goOn();
  await answered(page, "Not sent: you have stopped it.");
  await answered(page, "Complete Non-UVH Challenges No challenge run is going.");
  await page.waitForSelector("#zorvBulkProgress", { hidden: true });
  await says(page, "#challengeStatus", "No challenge run is going.");

  await page.click("#challengeCompleteAllBtn");
  await page.click("#confirmDialog .primary");
  await page.waitForSelector("#zorvBulkProgress", { visible: true });
  await game.stop();
  await answered(page, "Complete Non-UVH Challenges The game is not connected.");
});
