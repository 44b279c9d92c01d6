import assert from "node:assert/strict";
import { mkdir, readFile, rename, rmdir } from "node:fs/promises";
import { join } from "node:path";
import { before, test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, openPage, pastWelcome, says } from "../page_steps.ts";
import { restart, startSession } from "../session.ts";
import { until } from "../until.ts";

const PAGE = "Map Travel & Favorites";

let page: Page;
let game: PracticeGame;
let file: string;

before(async () => {
  let profile: string;
  ({ page, game, profile } = await startSession());
  file = join(profile, "travel_favorites.json");
  await openPage(page, PAGE);
  await says(page, "#travelMapSummary", "15 maps");
});

const journeys = () => game.requests.filter(({ body }) => String(body.action).startsWith("travel_to_"));
const favorites = async () => Object.keys(JSON.parse(await readFile(file, "utf8")).favorites);

/** Gives what makes it a file again. */
async function spoilFile(): Promise<() => Promise<void>> {
  const aside = `${file}.aside`;
  await rename(file, aside);
  await mkdir(file);
  return async () => {
    await rmdir(file);
    await rename(aside, file);
  };
}

test("to a station and back to a favorite it takes three clicks", async () => {
  await page.type("#travelMapSearch", "ember coast");
  await says(page, "#travelMapSummary", "1 shown");
  await page.click("#travelFavoriteAddStationBtn");
  await answered(page, "Added station favorite.");
  // A slip in the search does not lose the place that is chosen.
  await page.type("#travelMapSearch", "x");
  await says(page, "#travelMapSummary", "0 shown / 15 maps | selected: EmberCoast_P");
  await page.click("#travelMapSearch", { count: 3 });
  await page.keyboard.press("Delete");
  await says(page, "#travelTitle", "Lighthouse Road");
  await page.select("#travelMapList", "CinderFlats_P");

  await page.type("#travelStationSearch", "lighthouse road");
  await says(page, "#travelStationSummary", "None on this map. “Show all travel stations” has 1.");
  await page.click("#travelShowAllStations");
  await says(page, "#travelStationSummary", "1 shown for all maps");
  await says(page, "#travelTitle", "Lighthouse Road");
  // Whoever turns to another map goes there, also while the stations of all maps are listed.
  await page.locator("#travelStationSearch").fill("");
  await page.select("#travelMapList", "HollowOrchard_P");
  await says(page, "#travelTitle", "Cider Press");
  await page.select("#travelMapList", "CinderFlats_P");
  await page.click("#travelShowAllStations");

  // What is chosen stays so while a search hides it.
  await page.select("#travelStationList", "CinderFlats_P.BunkerNine");
  await page.type("#travelStationSearch", "nowhere");
  await says(page, "#travelStationSummary", "0 shown for Cinder Flats | selected: CinderFlats_P.BunkerNine");
  game.answerNext("refused", "travel_to_station");
  await page.click("#travelStationBtn");
  await answered(page, "told to refuse");
  await page.click("#travelStationBtn");
  await answered(page, "Travelling to Bunker Nine.");
  assert.deepEqual(game.state.place, { map: "CinderFlats_P", station: "CinderFlats_P.BunkerNine" });
  await page.locator("#travelStationSearch").fill("");
  await page.click("#travelFavoriteTravelBtn");
  await answered(page, "Travelling to Lighthouse Road.");
  assert.equal(game.state.place.station, "EmberCoast_P.LighthouseRoad");
});

test("hurried clicks are one journey", async () => {
  const before = journeys().length;
  await page.$eval("#travelPresetTubaBtn", (button) => {
    for (let click = 0; click < 5; click++) (button as HTMLElement).click();
  });
  await answered(page, "You are already on your way there.");
  await answered(page, "Travelling to Boss Fight Exit.");
  assert.equal(journeys().length, before + 1);
  assert.equal(game.state.place.station, "Tuba_P.BossFightExit");

  // Whoever changes his mind while the game is silent takes the party to one place, not to both.
  const [goOn] = await Promise.all([
    game.holdNext("travel_to_station"),
    page.click("#travelPresetDevMapBtn"),
  ]);
  await page.click("#travelMapBtn");
  await page.click("#travelStationBtn");
  goOn();
  await answered(page, "Travelling to Bunker Nine.");
  await answered(page, "Not sent: you have chosen another place since.");
  assert.equal(journeys().length, before + 3);

  // Also when it has fallen silent before it could hear of the first one.
  const speak = game.fallSilent();
  await page.click("#travelPresetTubaBtn");
  await answered(page, "The game has not answered yet...");
  await page.click("#travelPresetDevMapBtn");
  speak();
  await until("the party is there", () => game.state.place.station.startsWith("Bespoke_VisionQuest"));
  assert.equal(journeys().length, before + 4);

  // Nor does the party load a map twice that takes its time, though the game's answer was lost over it. Its status is
  // asked for now, and then in 4 s.
  await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  game.answerNext("garbled", "travel_to_station");
  await page.click("#travelPresetTubaBtn");
  await until("the party travels", () => journeys().length === before + 5);
  const speakAgain = await game.holdNext("/status");
  await page.click("#travelPresetTubaBtn");
  await answered(page, "Tuba Boss Arena You are already on your way there.");
  speakAgain();
  assert.equal(journeys().length, before + 5);
});

test("favorites keep their names, and hurried clicks remove one alone", async () => {
  await page.click("#travelFavoriteAddMapBtn");
  await answered(page, "Added map favorite.");
  await page.locator("#travelFavoriteLabel").fill("  Farm   here ");
  await page.keyboard.press("Enter");
  await answered(page, "Saved travel favorite label/note.");
  await says(page, "#travelFavoriteRows", "Farm here");
  await page.click("#travelFavoriteAddStationBtn");
  await says(page, "#travelFavoriteSummary", "Travel favorites: 3");
  await page.click("#travelFavoriteRemoveBtn", { count: 3 });
  await answered(page, "Removed travel favorite.");
  const left = ["station:EmberCoast_P.LighthouseRoad", "map:CinderFlats_P"];
  await until("two are left", async () => isDeepStrictEqual(await favorites(), left));
  // The next one is chosen, and can be travelled to.
  await page.waitForSelector("#travelFavoriteRows > :first-child > [aria-pressed=true]");

  // A name that was typed is there again with its favorite, and saved by its button alone.
  await page.click('[data-travel-favorite="map:CinderFlats_P"]');
  await page.locator("#travelFavoriteLabel").fill("Home");
  await page.click('[data-travel-favorite="station:EmberCoast_P.LighthouseRoad"]');
  await page.click('[data-travel-favorite="map:CinderFlats_P"]');
  assert.equal(await page.$eval("input#travelFavoriteLabel", ({ value }) => value), "Home");
  await says(page, '[data-travel-favorite="map:CinderFlats_P"]', "Farm here");
  // Whoever comes back reads no answers of before.
  await openPage(page, "Home");
  await openPage(page, PAGE);
  await page.click('[data-travel-favorite="map:CinderFlats_P"]');
  await page.click("#travelFavoriteRemoveBtn");
  await answered(page, "Removed travel favorite.");
  // Whoever has clicked another one by the time that it is back stays there.
  const other = '[data-travel-favorite="station:EmberCoast_P.LighthouseRoad"]';
  await page.$eval(
    "[data-zorv-panel=travel-favorites] .answer button",
    (undo, other) => {
      (undo as HTMLElement).click();
      document.querySelector<HTMLElement>(other)?.click();
    },
    other,
  );
  await answered(page, "Added map favorite.");
  await page.waitForSelector('[data-travel-favorite="map:CinderFlats_P"]');
  assert.ok(await page.$(`${other}[aria-pressed=true]`));
  await page.click('[data-travel-favorite="map:CinderFlats_P"]');
  await page.locator("#travelFavoriteLabel").fill("Farm here");
  await page.keyboard.press("Enter");
  await answered(page, "Saved travel favorite label/note.");
  // Whoever has left a place on foot can travel there again.
  const before = journeys().length;
  await until("the last journey is over", async () => {
    await page.click("#travelPresetTubaBtn");
    return journeys().length > before;
  });
  await page.click('[data-travel-favorite="map:CinderFlats_P"]', { count: 2 });
  await answered(page, "Travelling to Cinder Flats.");
});

test("a note that can't be saved is not lost", async () => {
  await page.click("[data-travel-favorite]");
  const mend = await spoilFile();
  await page.locator("#travelFavoriteNote").fill("Bring a  boat");
  await page.click("#travelFavoriteSaveBtn");
  await answered(page, "Travel favorites failed to save");
  // Nor is it by a look at another one.
  await page.click("li:last-child > [data-travel-favorite]");
  // One that can't be removed stays chosen: the next click is meant for it, too.
  await page.click("#travelFavoriteRemoveBtn");
  await answered(page, "Remove Favorite Travel favorites failed to save");
  await page.waitForSelector("li:last-child > [data-travel-favorite][aria-pressed=true]");
  await mend();
  await page.click("[data-travel-favorite]");
  await page.click("#travelFavoriteSaveBtn");
  await says(page, "#travelFavoriteRows", "Bring a boat");
});

test("the reveal of the map is stopped at once, whatever the game is at", async () => {
  await openPage(page, "Map Reveal & Fog");
  const [goOn] = await Promise.all([
    game.holdNext("party_reveal_start"),
    page.click("[data-action=party_reveal_start]"),
  ]);
  await page.click("[data-action=party_reveal_abort]");
  await answered(page, "The map is not being revealed.");
  goOn();
  await answered(page, "Revealing the map to Bob, Cara, Dan.");
});

test("favorites are there after a restart, and after a start that could not read them", async () => {
  page = await restart();
  await pastWelcome(page);
  await openPage(page, PAGE);
  await says(page, '[data-travel-favorite="station:EmberCoast_P.LighthouseRoad"]', "EmberCoast_P");
  // The first one is chosen already, and still is once its name puts it behind the others.
  await page.locator("#travelFavoriteLabel").fill("Zoo");
  await page.keyboard.press("Enter");
  await says(page, "li:last-child > [data-travel-favorite]", "Zoo");
  await page.click("#travelFavoriteTravelBtn");
  await answered(page, "Travelling to Lighthouse Road.");

  const mend = await spoilFile();
  page = await restart();
  await pastWelcome(page);
  await openPage(page, PAGE);
  await says(page, "#travelFavoriteSummary", "Travel favorites failed to load");
  await says(page, "#travelMapSummary", "15 maps");
  await page.click("#travelFavoriteAddMapBtn");
  await answered(page, "Add Map to Favorites Travel favorites failed to load");
  await mend();
  await page.click("#travelFavoriteAddMapBtn");
  await says(page, "#travelFavoriteSummary", "Travel favorites: 3");
  await says(page, "#travelFavoriteRows", "Farm here");
});

test("two clicks within the same moment are both answered, also in a page that has just opened", async () => {
  await page.evaluate(() => {
    performance.now = () => 0;
  });
  await page.type("#travelStationSearch", "nowhere");
  await page.select("#travelMapList", "HollowOrchard_P");
  for (const answer of ["Select a travel station first.", "Select a travel station first. ×2"]) {
    await page.click("#travelStationBtn");
    await answered(page, answer);
  }
  await page.evaluate("delete performance.now");
});
