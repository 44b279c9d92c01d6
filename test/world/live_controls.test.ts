import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, holdClock, noteCopied, openPage, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
});

const typedIn = (field: string) => page.$eval(field, (input) => (input as HTMLInputElement).value);

/** Types into a field and leaves it. */
async function enter(field: string, text: string): Promise<void> {
  await page.click(field, { count: 3 });
  await page.keyboard.type(text);
  await page.keyboard.press("Tab");
}

test("a live mod is switched with what was typed, and follows the game", async () => {
  await openPage(page, "Levels, XP & Skills");
  await enter("#cxpMultiplier", "5000");
  await readStatus(page);
  const held = game.holdNext("cxp_toggle");
  await page.click("#cxpToggleBtn");
  const goOn = await held;
  // Whoever types fast is at the next number by then.
  await page.click("#cxpMultiplier", { count: 3 });
  await page.keyboard.type("300");
  await page.keyboard.press("Tab");
  await readStatus(page);
  goOn();
  await says(page, "#cxpToggleBtn", "Combat XP Multiplier: On");
  assert.deepEqual(game.state.cxp, { enabled: true, multiplier: 5000 });
  await readStatus(page);
  await says(page, "#liveModsStatus", "Combat XP ON x5000 | Drops OFF");
  assert.equal(await typedIn("#cxpMultiplier"), "300");

  await openPage(page, "World & Interaction");
  game.answerNext("refused", "instant_drops_toggle");
  await page.click("#instantDropsToggleBtn");
  await answered(page, "told to refuse");
  await readStatus(page);
  await answered(page, "told to refuse");
  await says(page, "#cxpToggleBtn", "On");

  game.state.cxp = { enabled: false, multiplier: 20 };
  game.state.instant_holds.enabled = true;
  await readStatus(page);
  for (const mod of ["cxp", "instantDrops", "instantHolds", "thirdPerson"]) {
    await says(page, `#${mod}ToggleBtn`, mod === "instantHolds" ? "On" : "Off");
  }
  await says(page, "#liveModsStatus", "Combat XP OFF x20");
  assert.equal(await typedIn("#cxpMultiplier"), "20");

  // Whoever clicks again, as nothing happens, does not want it off.
  const slow = game.holdNext("instant_drops_toggle");
  await page.click("#instantDropsToggleBtn", { count: 2 });
  await answered(page, "The game has not switched it yet.");
  (await slow)();
  await answered(page, "Instant Drops is on.");
  await readStatus(page);
  assert.ok(game.state.instant_drops.enabled);
});

test("whatever is chosen in the lists of levels and currencies is what the player gets", async () => {
  /** Each of the list's choices gets another number, from 2 on. */
  const giveEach = (list: string, field: string, button: string) =>
    page.evaluate(
      (...ids) => {
        const [list, field, button] = ids.map((id) => document.getElementById(id));
        for (const [at, option] of [...(list as HTMLSelectElement).options].entries()) {
          option.selected = true;
          (field as HTMLInputElement).value = String(at + 2);
          button?.click();
        }
      },
      list,
      field,
      button,
    );
  await giveEach("xpTrack", "xpLevel", "setLevelBtn");
  await openPage(page, "Currency & Vault Keys");
  await giveEach("currencyKind", "currencyAmount", "giveCurrencyBtn");
  const alice = () => game.state.characters.get("Alice");
  await until("the last one has come", () => alice()?.currencies.VaultCard05_Tokens);
  const { level, specialization, vault_cards = [], currencies = {} } = alice() ?? {};
  const cards = [4, 5, 6, 7, 8];
  assert.deepEqual([level, specialization, ...vault_cards.map(({ rank }) => rank)], [2, 3, ...cards]);
  assert.deepEqual(Object.values(currencies), [2, 3, ...cards]);
  // However many are answered there, the newest can be read as a whole.
  await page.waitForFunction(() => {
    const newest = [...document.querySelectorAll("li:has(#giveCurrencyBtn) [data-of]")].at(-1);
    const line = newest?.parentElement?.getBoundingClientRect();
    const { top = 0, bottom = 0 } = newest?.getBoundingClientRect() ?? {};
    return newest?.textContent?.includes("8 ") && line && top > line.top - 2 && bottom < line.bottom + 2;
  });

  await page.$eval("#currencyAmount", (field) => {
    (field as HTMLInputElement).value = "3000000000";
    document.getElementById("giveCurrencyBtn")?.click();
  });
  assert.equal(await typedIn("#currencyAmount"), "2147483647");
  await until("as much as goes has come", () => alice()?.currencies.VaultCard05_Tokens === 2_147_483_647);
  // The next amount takes its place, also where it is marked from the click before.
  for (const place of ["#currencyAmount", "#giveCurrencyBtn", "#currencyAmount"]) await page.click(place);
  await page.keyboard.type("7");
  assert.equal(await typedIn("#currencyAmount"), "7");
});

test("where things appear follows the game again after a choice that it refused", async () => {
  await openPage(page, "Players & Targets");
  game.answerNext("refused", "dev_spawner_set_anchor");
  await page.select("#boostSpawnAnchor", "party");
  await answered(page, "told to refuse");
  await readStatus(page);
  await says(page, "#targetSummary", "spawn near: me");
  game.state.status = { spawn_anchor: "local" };
  const goOn = await holdClock(page);
  await page.select("#boostSpawnAnchor", "npc_nearest");
  await answered(page, "Things appear near: npc_nearest.");
  assert.equal(game.state.spawn_anchor, "npc_nearest");
  // The game's status is late.
  await readStatus(page);
  assert.equal(await typedIn("#boostSpawnAnchor"), "npc_nearest");
  await goOn();
  game.state.status = {};
});

test("the camera's fields show what the game made of them, and its location is copied", async () => {
  await openPage(page, "Camera & Third Person");
  await page.click('[data-action="toggle_debug_cam"]');
  await answered(page, "The debug camera is on.");
  await page.click('[data-action="disable_debug_cam"]');
  await answered(page, "The debug camera is off.");
  const lines = await page.$$eval(".answer", (lines) => lines.map(({ textContent }) => textContent).join());
  assert.ok(!lines.includes("camera is on"), "of a switch, only the newest answer stands");
  await page.click('[data-action="disable_debug_cam"]');
  await answered(page, "The debug camera is off. ×2");
  await enter("#debugCamSpeed", "80");
  await page.click("#debugCamSpeedApplyBtn");
  await answered(page, "speed is 50");
  assert.equal(await typedIn("#debugCamSpeed"), "50");
  await page.click("#debugCamSpeed10xBtn");
  await answered(page, "speed is 10");
  assert.equal(await typedIn("#debugCamSpeed"), "10");
  // The Quick Menu has buttons of its own beside these.
  await page.waitForSelector("#debugCamSpeed10xBtn + .qm-add-button");
  await page.click("#debugCamSpeed", { count: 3 });
  await page.keyboard.type("7\n");
  await answered(page, "speed is 7");
  // It is done with: the next number takes its place.
  await page.click("#debugCamSpeed");
  await page.keyboard.type("0.7\n");
  await answered(page, "speed is 0.7");
  // Whoever is still in the field goes on with what he has typed there.
  await readStatus(page);
  await page.keyboard.press("Backspace");
  await page.keyboard.type("8");
  await page.keyboard.press("Tab");
  await readStatus(page);
  assert.equal(await typedIn("#debugCamSpeed"), "0.8");
  game.answerNext("refused", "debug_cam_set_speed");
  await page.click("#debugCamSpeedApplyBtn");
  await answered(page, "told to refuse");
  await enter("#debugCamSpeed", "4");
  await readStatus(page);
  assert.equal(await typedIn("#debugCamSpeed"), "4");
  // What the game has made of the last number takes the place of no other.
  await enter("#debugCamSpeed", "0.3");
  const held = game.holdNext("debug_cam_set_speed");
  await page.click("#debugCamSpeedApplyBtn");
  const goOn = await held;
  await enter("#debugCamSpeed", "5");
  goOn();
  await answered(page, "speed is 0.3");
  await readStatus(page);
  assert.equal(await typedIn("#debugCamSpeed"), "5");

  await enter("#debugCamDistance", "5000");
  await page.click("#debugCamDistanceApplyBtn");
  await answered(page, "distance is 5000");
  assert.equal(await typedIn("#debugCamDistance"), "5000");
  const copied = await noteCopied(page);
  await page.click("#debugCamCopyLocBtn");
  await answered(page, "Location copied.");
  assert.equal(await copied(), "X=1200.5 Y=-340 Z=5000");
});
