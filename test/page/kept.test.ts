import assert from "node:assert/strict";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { before, test } from "node:test";
import { isDeepStrictEqual } from "node:util";
import type { Page } from "puppeteer-core";
import type { PracticeGame } from "../../practice/game.ts";
import { openPage, pastWelcome, says } from "../page_steps.ts";
import { restart, startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;
let profile: string;

before(async () => {
  ({ page, game, profile } = await startSession(["Alice", "Bob"]));
});

const LANGUAGE = "[data-language-selector]";
const KNOWN_LANGUAGE = "ui-language.txt";
const FIELD = ":is(input, select, textarea)";

/**
 * By their pages: whatever the player has last had in these fields is there again. The page says when it has what was
 * kept before, and some things are kept by a button.
 */
const FIELDS: readonly [label: string, fields: string, ready: string, save?: string, saved?: string][] = [
  ["AFK Lobby", `#afkForm ${FIELD}[name]`, "The AFK lobby is ready."],
  ["Hoard Builder", `#hoardWaveOptions ${FIELD}, #hoardArenaSelect`, "Cinderfox"],
  ["Ground Loot & Backpack Drops", "#lootPullRadius, #lootPullUnlimited", "150 m"],
  [
    "Movement & Flight",
    "[data-zorv-panel=move-presets] input:not(#movementFlySpeed, #movementAutoApplySaved)",
    "No saved movement preset yet.",
    "#movementAutoApplySaved",
    "Applied the saved movement preset after the game connected.",
  ],
  [
    "Drop Rates & Rarity",
    "[data-zorv-panel=boost-rarity] [type=range]",
    "It will load into the sliders on startup",
    "#raritySavePresetBtn",
    "Saved current rarity sliders",
  ],
  ["Help & Report an Issue", `#reportForm ${FIELD}`, "Automatic reporting is off."],
];

const valuesOf = (fields: string) =>
  page.$$eval(fields, (fields) =>
    Object.fromEntries(
      (fields as HTMLInputElement[]).map(({ name, id, type, checked, value }) => [
        name || id,
        type === "checkbox" ? checked : value,
      ]),
    ),
  );

/** To others than the first ones, and no two numbers alike. */
const changeAll = (fields: string) =>
  page.$$eval(fields, (fields) => {
    for (const [at, field] of (fields as HTMLInputElement[]).entries()) {
      const { value: before } = field;
      if (field.type === "checkbox") field.checked = !field.checked;
      else if (field instanceof HTMLSelectElement) field.selectedIndex++;
      else if (/number|range/.test(field.type)) {
        field.stepDown(at + 1);
        if (field.value === before) field.stepUp(at + 1);
      } else field.value = `The player's own ${at}`;
      for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
    }
  });

const press = (button: string) => page.$eval(button, (button) => (button as HTMLElement).click());

const windowNow = async () => {
  const session = await page.createCDPSession();
  return { session, ...(await session.send("Browser.getWindowForTarget")) };
};
async function makeWindow(windowState: "maximized" | "normal"): Promise<void> {
  const { session, windowId } = await windowNow();
  await session.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
}

/** What comes back in another way than in a field of its page. */
const look = async () => ({
  isCompact: (await page.$("body.zorv-density-compact")) !== null,
  opacity: await page.$eval("#appOpacity", (slider) => (slider as HTMLInputElement).value),
  window: (await windowNow()).bounds.windowState,
  pairingCode: await page.$eval("#mobileGatewayCode", ({ textContent }) => textContent),
  hasGuide: await page.$eval("#hoardFirstRunGuide", (guide) => !(guide as HTMLElement).hidden),
  // Ticked, it reaches the game at once, and again at the next start.
  presetsSent: game.requests.filter(({ body }) => body.action === "movement_apply_all").length,
});

test("what the player has set is there at the next start", async () => {
  const set: Record<string, object> = {
    look: {
      isCompact: true,
      opacity: "99",
      window: "maximized",
      pairingCode: "246810",
      hasGuide: false,
      presetsSent: 2,
    },
  };
  // What is saved after this takes the place of what is saved with it.
  await press("#rarityRememberPreset");
  for (const [label, fields, ready, save, saved = ""] of FIELDS) {
    await openPage(page, label);
    await says(page, ".tab-panel.active", ready);
    await changeAll(fields);
    if (save) await press(save);
    await says(page, ".tab-panel.active", saved);
    set[label] = await valuesOf(fields);
  }
  await press("#hoardGuideDismissBtn");
  await press("[data-zorv-density-toggle]");
  await changeAll("#viewAppOpacity");
  await makeWindow("maximized");
  const fileHas = (name: string, text: string) =>
    until(`${name} has ${text}`, () => existsSync(join(profile, name)) && readFile(name).includes(text));
  const readFile = (name: string) => readFileSync(join(profile, name), "utf8");
  await fileHas("window-state.json", '"maximized": true,\n  "opacity": 0.99');
  // As earlier versions have kept it.
  writeFileSync(join(profile, "mobile_gateway_pairing.json"), JSON.stringify({ pairingCode: "246810" }));
  await page.select(LANGUAGE, "de");
  await fileHas(KNOWN_LANGUAGE, "de");
  // The host is told at each start, also when it has missed the choice.
  rmSync(join(profile, KNOWN_LANGUAGE));

  page = await restart();
  await pastWelcome(page);
  await fileHas(KNOWN_LANGUAGE, "de");
  await page.select(LANGUAGE, "en");
  await says(page, "#workspaceNavigation", "AFK Lobby");
  for (const label of [...FIELDS.map(([label]) => label), "Mobile Pairing"]) await openPage(page, label);
  const now: typeof set = {};
  const isBack = async () => {
    now.look = await look();
    for (const [label, fields] of FIELDS) now[label] = await valuesOf(fields);
    return isDeepStrictEqual(now, set);
  };
  await until("all is back", isBack).catch(() => assert.deepEqual(now, set));
  // The other stories have the same window.
  await makeWindow("normal");
  await page.evaluate(() => zorv.setWindowOpacity(1));
});
