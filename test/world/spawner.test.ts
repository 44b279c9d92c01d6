import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, changeLayout, openPage, pin, says } from "../page_steps.ts";
import { startSession } from "../session.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
  await openPage(page, "Spawn Enemies & Objects");
  await says(page, "#devActorSummary", "in Characters");
});

const sent = () => game.requests.filter(({ body }) => String(body.action).startsWith("dev_spawner_")).length;

async function search(words: string): Promise<void> {
  await page.click("#devActorSearch", { count: 3 });
  await page.keyboard.press("Delete");
  await page.keyboard.type(words);
  await page.waitForFunction(
    (words) =>
      document.querySelector("#devActorRows [data-dev-pick]")?.textContent?.toLowerCase().includes(words),
    {},
    words,
  );
}

/** In the last row that these words leave: the first one is selected by then. */
async function press(words: string, control: "pick" | "spawn" | "star", times = 1): Promise<void> {
  await search(words);
  // What can be done with an actor at once comes when the pointer rests on its row.
  const row = "#devActorRows .dev-actor:last-child";
  await page.hover(row);
  const button = await page.waitForSelector(`${row} [data-dev-${control}]`, { visible: true });
  await button?.click({ count: times });
}

/** In a fold that may be closed. */
const clickFolded = (button: string) => page.$eval(button, (button) => (button as HTMLElement).click());

/** The player's choices right above the button that spawns. */
const choose = (picker: string, value: string) =>
  page.select(`[data-dev-part=spawn] [data-target-picker=${picker}] select`, value);

const spawnSelected = () => page.click('[data-dev-spawner-action="dev_spawner_spawnai"]');

test("whoever has to choose a player first is not asked about the risk", async () => {
  await press("elder quillhound", "pick");
  game.state.spawn_anchor = "selected";
  await says(page, "#devSpawnWhom", "Choose a player");
  await spawnSelected();
  await answered(page, "Choose a named player first.");
  game.state.spawn_anchor = "local";
  await says(page, "#devSpawnWhom", "near you");
  await clickFolded("#devRefreshLogBtn");
  await says(page, "#devSpawnerOutput", "SDK log");
});

test("the risk is asked for once, and the line says what the game did", async () => {
  await press("elder quillhound", "spawn");
  await page.waitForSelector("#confirmDialog");
  await page.keyboard.press("Escape");
  await answered(page, "Cancelled.");
  assert.equal(sent(), 0);

  // What he has found is what he means.
  await search("old mother");
  await says(page, "#devSelected", "Old Mother Kettlejaw");
  await spawnSelected();
  await page.waitForSelector("#confirmDialog");
  await page.click("#confirmDialog .primary");
  await answered(page, "Old Mother Kettlejaw has arrived.");
  await pin(page, '[data-dev-spawner-action="dev_spawner_spawnai"]');
  await page.locator("#quickMenuAddConfirmBtn").click();
  await answered(page, "Pinned Old Mother Kettlejaw to page 1, slot 1.");
  const { payload } = game.state.quick_menu.layout.pages[0]?.[0] ?? {};
  assert.equal(recordOf(payload).dev_ai_name, "Char_OldKettlejaw_Matriarch");
  await openPage(page, "Spawn Enemies & Objects");
  assert.deepEqual(game.state.spawned_actors, [{ name: "Char_OldKettlejaw_Matriarch", at: "local" }]);
  assert.equal(sent(), 1);
  await says(page, "#devSpawnerTimer", "Automatic cleanup in about");

  // The button's own line would tell of the one before, below the name of this one.
  game.answerNext("refused", "dev_spawner_spawnai");
  await spawnSelected();
  await says(page, "#devSend .answer", "told to refuse");
  await press("elder quillhound", "spawn");
  await answered(page, "Elder Quillhound has arrived.");
  assert.equal(await page.$eval("#devSend .answer", ({ textContent }) => textContent), "");
  assert.equal(sent(), 3);
});

test("whoever goes on clicking reads how often something was spawned", async () => {
  const before = sent();
  // One that no story before has spawned: that would count as well.
  await press("mudlark", "spawn", 3);
  await answered(page, "Young Mudlark has arrived. ×3");
  assert.equal(sent(), before + 3);
});

test("beside a player, the line names whom and how many, and him", async () => {
  await choose("spawn-near", "selected");
  await answered(page, "Things appear near: selected.");
  await choose("named-player", "2|Cara");
  await page.locator("#devActorCount").fill("3");
  await press("elder quillhound", "spawn");
  await answered(page, "3 × Elder Quillhound have arrived. (Cara)");
  await choose("named-player", "");
  await press("elder quillhound", "spawn");
  await answered(page, "Choose a named player first.");
});

test("what is sent is what the fields say, within their limits", async () => {
  const fields = { devActorCount: "40", devActorDistance: "", devActorWorldX: "100", devActorWorldZ: "-40" };
  await page.evaluate((fields) => {
    for (const [id, text] of Object.entries(fields)) {
      const field = document.getElementById(id) as HTMLInputElement;
      field.value = text;
      field.dispatchEvent(new Event("change"));
    }
    // Letters are made of the actor that is selected by now.
    document.getElementById("devLogoUseSelectedBtn")?.click();
  }, fields);
  await press("young mudlark", "spawn");
  await answered(page, "12 × Young Mudlark have arrived.");
  const spawn = game.requests.findLast(({ path }) => path === "/action");
  const { dev_ai_count, dev_ai_distance, world_xyz, z, dev_logo_actor } = recordOf(spawn?.body.payload);
  assert.deepEqual([dev_ai_count, dev_ai_distance, world_xyz, z], [12, 350, { x: 100, y: 0, z: -40 }, -40]);
  assert.equal(dev_logo_actor, "Char_Quillhound_Elder");
  assert.equal(await page.$eval("#devActorCount", (field) => (field as HTMLInputElement).value), "12");
  await choose("spawn-near", "local");
  await answered(page, "Things appear near: local.");
  await page.select("#devAggroMode", "attack_me");
  await answered(page, "Spawned actors: attack_me.");
});

test("the list goes by pages, and a selection reaches across them", async () => {
  // One click finds what is no character.
  await page.click('[data-dev-category="Characters"]');
  await page.click("#devActorSearch", { count: 3 });
  await page.keyboard.type("barrel");
  await page.click('#devActorRows [data-dev-category="All"]');
  await says(page, "#devActorRows [data-dev-pick]", "Barrel");
  // His word is still there for the next kind.
  await page.click('[data-dev-category="Boss"]');
  await says(page, "#devActorRows", 'No actors match "barrel" in Boss.');
  // Whatever was searched for before.
  await clickFolded("#devShowIoCategoryBtn");
  await says(page, "#devActorSummary", "1-15 of 15 shown");
  await page.click('[data-dev-category="Characters"]');
  await says(page, "#devActorSummary", "1-36 of 93 shown");
  await page.click("#devActorRows [data-dev-pick]");
  await page.click("#devNextActorPageBtn");
  await says(page, "#devActorSummary", "37-72 of 93 shown");
  await page.keyboard.down("Shift");
  await page.click("#devActorRows [data-dev-pick]");
  await page.keyboard.up("Shift");
  await says(page, "#devActorSelectedCount", "37 selected");
  await page.click("#devPrevActorPageBtn");
  await says(page, "#devActorSummary", "1-36 of 93 shown");
  await page.click("#devActorMore summary");
  await page.click("#devActorClearSelectionBtn");
  await page.click("#devActorSelectAllBtn");
  await says(page, "#devActorSelectedCount", "36 selected");
  await page.keyboard.press("Escape");
});

test("in a small window, a star moves nothing, and whoever goes down the list with the keys sees where he is", async () => {
  await page.setViewport({ width: 900, height: 650 });
  const row = await page.waitForSelector("#devActorRows .dev-actor");
  await row?.hover();
  const star = await page.waitForSelector("#devActorRows [data-dev-star]", { visible: true });
  const before = await row?.boundingBox();
  await star?.click();
  await says(page, ".dev-pages .answer", "Saved.");
  assert.deepEqual(await row?.boundingBox(), before);
  await star?.click();
  await says(page, ".dev-pages .answer", "Removed from My Favorites.");
  await page.click("#devActorSearch");
  await page.keyboard.press("Tab");
  for (let row = 0; row < 10; row++) await page.keyboard.press("ArrowDown");
  const isSeen = await page.$eval("#devActorRows :focus", (actor) => {
    const { left, bottom } = actor.getBoundingClientRect();
    return actor.contains(document.elementFromPoint(left + 20, bottom - 4));
  });
  assert.ok(isSeen);
  await page.setViewport({ width: 1280, height: 820 });
});

test("a spawn of which nothing came, or that the game has refused, is told as such", async () => {
  await page.locator("summary ::-p-text(Selected actor details)").click();
  await page.click("#devAiName", { count: 3 });
  await page.keyboard.type("Char_Nobody");
  await says(page, "#devSelected", "Char_Nobody");
  await spawnSelected();
  await answered(page, "Char_Nobody has not arrived.");
  await says(page, "#devSpawnerOutput", "no live template found for Char_Nobody");
  // By now the log holds spawns that worked.
  game.answerNext("refused", "dev_spawner_spawnai");
  await spawnSelected();
  await answered(page, "told to refuse");
  // Whoever has spawned too much need not wait until the game has done the last one.
  const [goOn] = await Promise.all([game.holdNext("dev_spawner_spawnai"), spawnSelected()]);
  await page.click('[data-dev-spawner-action="dev_spawner_clear"]');
  await answered(page, "20 spawned actor(s) cleared.");
  assert.deepEqual(game.state.spawned_actors, []);
  goOn();
});

test("a favorite keeps its own name, and spawns with one click in either layout", async () => {
  await press("quillhound", "star");
  await says(page, "#devFavoriteStrip", "Young Quillhound");
  await search("");
  await page.click("#devSelected [data-dev-edit]");
  await page.waitForSelector("#devMyFavoriteLabel:focus");
  await page.keyboard.down("Control");
  await page.keyboard.press("a");
  await page.keyboard.up("Control");
  await page.keyboard.type("Save");
  await page.type("#devMyFavoriteNote", "Drops the crown\n");
  await says(page, "#devFavoriteStrip", "Save");
  await says(page, "#devSelected", "Save");
  await press("old mother", "star");
  await says(page, "#devFavoriteStrip", "Old Mother");
  await press("quillhound", "pick");
  await page.click("#devMyFavoriteRemoveBtn");
  await answered(page, "Removed from My Favorites.");
  await page.locator(".answer ::-p-text(Undo)").click();
  // It is where it was, and not behind the others.
  await says(page, "#devFavoriteStrip :first-child", "Save");
  await press("old mother", "star");
  // Told after the next one, it would offer its own Undo beside that one's.
  await says(page, ".dev-pages .answer", "Removed from My Favorites.");
  await search("");
  await page.click('[data-dev-category="★ Favorites"]');
  await says(page, "#devActorSummary", "1 of 1 shown");
  // There, its row goes with the star.
  await page.hover("#devActorRows .dev-actor");
  await page.click("#devActorRows [data-dev-star]");
  await says(page, "#devActorSummary", "0 of 0 shown");
  await page.locator(".dev-pages .answer:not(:has(.warning)) ::-p-text(Undo)").click();
  await says(page, "#devActorSummary", "1 of 1 shown");

  await changeLayout(page);
  await page.click('.tab-bar [data-tab="dev-spawner"]');
  await says(page, "#devFavoriteStrip", "Save");
  await page.click('[data-dev-layout-mode="docked"]');
  await says(page, "#devMyFavoriteRows", "Save");
  // A click there leaves it selected, though the list of all actors shows others.
  await press("fox", "pick");
  await page.click("#devActorSearch", { count: 3 });
  await page.keyboard.press("Delete");
  await page.click("#devMyFavoriteRows [data-dev-pick]");
  await says(page, "#devSelected", "Save");
  assert.equal(await page.$eval("input#devMyFavoriteNote", ({ value }) => value), "Drops the crown");
  await page.click("#devActorRows [data-dev-pick]");
  await page.click("#devFavoriteStrip button");
  await page.waitForSelector("#confirmDialog");
  await page.click("#confirmDialog .primary");
  await answered(page, "Young Quillhound has arrived.");

  // It is no word of the page, whatever the page speaks.
  await page.select("[data-language-selector]", "de");
  await page.click("#devFavoriteStrip button");
  await says(page, ".answer b[data-i18n-skip]", "Save");
  await page.select("[data-language-selector]", "en");

  await page.click('[data-dev-layout-mode="fixed"]');
  const below = "#tab-dev-spawner > :is([data-zorv-layout-root], [data-zorv-layout-root] + p)";
  const isSeen = await page.$$eval(below, (left) => left.map((element) => element.checkVisibility()));
  assert.deepEqual(isSeen, [false, false], "nothing of the panels is left below it");
});
