import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { ZorvTranslateUi } from "../app/page/language/page_translator.ts";
import type { PracticeGame } from "../practice/game.ts";
import { changeLayout, openPage, says } from "./page_steps.ts";
import { startSession } from "./session.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
});

async function callFinder(): Promise<void> {
  await page.keyboard.down("Control");
  await page.keyboard.press("k");
  await page.keyboard.up("Control");
}

async function callFinderAnew(): Promise<void> {
  // The browser has all keys for itself while a list is unfolded.
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await callFinder();
}

/** The mark is there for a moment, in which a busy machine may not look. */
const noteWhatIsMarked = () =>
  page.evaluate(() => {
    document.querySelector("[data-marked]")?.removeAttribute("data-marked");
    window.onanimationstart = ({ target, animationName }) => {
      if (animationName === "app-finder-flash") (target as Element).setAttribute("data-marked", "");
    };
  });

async function find(words: string): Promise<void> {
  await noteWhatIsMarked();
  await callFinderAnew();
  await page.keyboard.type(words);
}

const results = () =>
  page.$$eval("#appFinderResults > *", (options) => options.map(({ textContent }) => textContent?.trim()));
const focused = () => page.evaluate(() => document.activeElement?.id);

/** Until the control is in sight, and has been marked. */
const isPointedOut = (control: string) =>
  page.waitForFunction(
    (control) => {
      const element = document.querySelector(control);
      if (!element?.checkVisibility()) return false;
      const { top, bottom } = element.getBoundingClientRect();
      return top > 0 && bottom <= innerHeight && element.closest("[data-marked]");
    },
    {},
    control,
  );

const hasFocus = (control: string) => page.$eval(control, (control) => control === document.activeElement);

async function findsEverything(): Promise<void> {
  // In a tab of its own; behind a fold, in the workspace; in a menu; a toggle; a box to tick; a button; on a page that is
  // drawn once it is opened.
  for (const [words, field] of [
    ["repkit cooldown", "#combatRepairCooldown"],
    ["spawn near", "#boostSpawnAnchor"],
    ["text size", "#viewTextScale"],
    ["god", '[data-farming-feature="god_mode"]'],
    ["automatic backpack", "#autoInventorySizes"],
    ["max eridium", "[data-action=max_eridium]"],
    ["apply to selected wave", "#hoardApplyOptionsBtn"],
  ] as const) {
    await find(words);
    await page.click("#appFinderOption-0");
    await isPointedOut(field);
    assert.ok(await hasFocus(field));
    assert.deepEqual(await results(), []);
  }
  // A choice, named as a whole; a fold; one that can't be taken back.
  for (const [words, control] of [
    ["boost scope", '[data-boost-scope="local"]'],
    ["vendor refresh experimental", '[data-zorv-panel="boost-farm"] summary'],
    ["empty back", '[data-action="chaos_empty_backpack"]'],
  ] as const) {
    await find(words);
    await page.keyboard.press("Enter");
    await isPointedOut(control);
    assert.ok(!(await hasFocus(control)), words);
    await page.keyboard.press("Tab");
    assert.ok(await hasFocus(control), words);
  }
}

test("Ctrl+K, a few letters and Enter lead to a control, wherever it is", findsEverything);

test("pages are found by name, and the keys go through the list", async () => {
  await find("serial");
  const found = await results();
  assert.match(found[0] ?? "", /^Serial Converter\s+Items & Loot$/);
  for (const key of ["ArrowDown", "ArrowUp", "ArrowUp", "Escape", "ArrowUp"] as const) {
    await page.keyboard.press(key);
  }
  assert.equal(
    await page.$eval("#appFinderResults .active", ({ id }) => id),
    `appFinderOption-${found.length - 1}`,
  );
  await page.keyboard.press("Escape");
  assert.deepEqual(await results(), []);
  const other = "Give Items by Serial";
  const down = found.findIndex((result) => result?.startsWith(other));
  assert.ok(down > 0);
  for (let press = 0; press <= down; press++) await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await says(page, ".tab-panel.active .workspace-heading", other);
  // Whoever comes back with the mouse looks for something else.
  await page.click("#appFinderInput");
  await page.keyboard.type("hoard");
  assert.match((await results())[0] ?? "", /^Hoard Builder/);
  // So does whoever has closed the list.
  await page.keyboard.press("Escape");
  await page.click("#appFinderInput");
  await page.keyboard.type("vehicles");
  assert.match((await results())[0] ?? "", /^Vehicles/);
  await page.keyboard.press("Escape");
});

test("whoever called the finder by its key and wants nothing of it is back where he was", async () => {
  const place = "#workspaceNavigation [aria-current]";
  await page.focus(place);
  await callFinder();
  await page.keyboard.type("serial");
  for (const key of ["Escape", "Escape"] as const) await page.keyboard.press(key);
  assert.ok(await hasFocus(place));
  // The list is no stop of its own, however long it is.
  await find("players");
  await page.keyboard.press("Tab");
  assert.ok(!(await hasFocus("#appFinderResults")));
});

test("what is found lies above whatever stays in sight on the page", async () => {
  await openPage(page, "Levels, XP & Skills");
  await find("travel");
  await page.waitForSelector("#appFinderResults > :nth-child(5)");
  const isReached = await page.$$eval("#appFinderResults > *", (options) =>
    options.every((option) => {
      const { left, top, height } = option.getBoundingClientRect();
      return option.contains(document.elementFromPoint(left + 20, top + height / 2));
    }),
  );
  assert.ok(isReached);
  await page.keyboard.press("Escape");
});

test("finding what can't be taken back never presses it, whatever the hand does next", async () => {
  await page.evaluate(() => {
    for (const type of ["click", "change"]) {
      document.addEventListener(type, ({ target }) => {
        const isPressed = target instanceof Element && target.closest("button, summary, [type=checkbox]");
        if (isPressed) document.body.dataset.pressed = isPressed.outerHTML;
      });
    }
  });
  const commands = () => game.requests.filter(({ path }) => path === "/action").length;
  const before = commands();
  for (const words of ["empty back", "kick", "drop my backpack", "reset skill", "pairing code", "kill all"]) {
    await find(words);
    for (const key of ["Enter", "Enter", "Space", "Space"] as const) {
      await page.keyboard.down(key);
      await page.keyboard.down(key);
      await page.keyboard.up(key);
    }
  }
  // The second half of a double click meets what the list has covered.
  await page.$eval("main", (main) =>
    main.insertAdjacentHTML("beforeend", '<button id="covered" style="position: fixed; inset: 0">'),
  );
  await find("kick");
  await page.click("#appFinderOption-0", { count: 2 });
  await page.$eval("#covered", (button) => button.remove());
  assert.equal(await page.$eval("body", ({ dataset }) => dataset.pressed), undefined);
  assert.equal(commands(), before);
});

test("a screen reader hears what was found, and where", async () => {
  const told = () =>
    page.evaluate(() => {
      const { activeElement } = document;
      return activeElement?.ariaLabel ?? activeElement?.getAttribute("aria-description");
    });
  await find("empty back");
  await page.keyboard.press("Enter");
  assert.equal(await told(), "Empty Backpack, Streamer Chaos. Press Tab to reach it.");
  await find("spawn near");
  await page.keyboard.press("Enter");
  assert.equal(await told(), "Spawn near, Players & Targets");
});

test("the finder says when it has found nothing", async () => {
  const nothing = () => page.$eval("#appFinderNothing", (line) => line.textContent);
  await find("xyzzy");
  assert.match(await nothing(), /^Nothing found/);
  await page.keyboard.press("Enter");
  assert.equal(await focused(), "appFinderInput");
  await page.keyboard.press("Escape");
  assert.equal(await nothing(), "");
});

/** What players type, and what they mean by it. */
const WORDS: Readonly<Record<string, RegExp>> = {
  cash: /^Max Cash/,
  money: /^Max Cash/,
  eridium: /^Max Eridium/,
  "max all": /^Max All/,
  "level up": /^Set Level/,
  xp: /^(Levels, XP & Skills|XP Track)/,
  "reset skills": /^Reset Skill Tree/,
  "god mode": /^God Mode\s+Survival/,
  "turn everything off": /^Turn Off All Gameplay Toggles/,
  fly: /^Toggle Force Fly/,
  speed: /^Speed Scale/,
  teleport: /^Teleport Selected Player/,
  fog: /^(Map Reveal & Fog|Host Clear Fog)/,
  reveal: /^(Map Reveal & Fog|Party Reveal Map)/,
  kick: /^Kick Player/,
  "give item": /^Give Items by Serial/,
  "item code": /^Give Items by Serial/,
  bank: /^Open Bank Anywhere/,
  "return originals": /^Clean reward loot/,
  "target character level": /^Target character level/,
  "golden chest": /^Open Golden Chest/,
  legendary: /^Spawn Legendary/,
  "drop rate": /^(Drop Rates & Rarity|100% Drop Rate)/,
  mayhem: /^Mayhem/,
  language: /^Language/,
  "text size": /^Text size/,
  layout: /^(Classic layout|Layout toolbar)/,
  deleted: /^Undo Empty Backpack/,
  undo: /^Undo Empty Backpack/,
  "lost items": /^Undo Empty Backpack/,
  bag: /^Inventory/,
  items: /^(Item Catalog|BL4 Codes)/,
  shotgun: /^(Item Catalog|BL4 Codes)/,
  shields: /^(Item Catalog|BL4 Codes)/,
  enemies: /^(Spawn Enemies & Objects|Dev Spawner)/,
  enemy: /^(Spawn Enemies & Objects|Dev Spawner)/,
  boss: /^(Spawn Enemies & Objects|Dev Spawner)/,
  spawn: /^(Spawn Enemies & Objects|Dev Spawner)/,
  horde: /^Hoard Builder/,
  level: /^(Levels, XP & Skills|Max Character Level)/,
  community: /^(Saved Items & Community|Serial Tools)/,
  save: /^Tarv Editor/,
  "save file": /^Import from save/,
  bug: /^(Help & Report an Issue|Report to Dev)/,
  opacity: /^Opacity/,
  "skill points": /^Max Character Level/,
  cosmetics: /^All Customs/,
  "golden keys": /^Open Golden Chest/,
  "one shot": /^Damage Dealt Multiplier/,
  "unlock all": /^Max All/,
  "free cam": /^Toggle Debug Cam/,
  hoverbike: /^Spawn Selected Vehicle/,
  "unlock map": /^Party Reveal Map/,
  "bring friend": /^Selected → Me/,
  "slow motion": /^Time Dilation/,
  "loot magnet": /^Pull Loot Here/,
  dupe: /^Send to Game/,
  "god rolls": /^(Item Catalog|BL4 Codes)/,
  "get a gun": /^(Item Catalog|BL4 Codes)/,
  "keep item": /^Bookmark This/,
  achievements: /^(Mayhem, UVH & Challenges|Challenges)/,
  hotkeys: /^(In-game F7 Menu|Quick Menu)/,
  tutorial: /^Walkthroughs/,
  "new version": /^Updates/,
};

const GERMAN_WORDS: typeof WORDS = {
  geld: /^Max Cash/,
  sprache: /^Language/,
  textgröße: /^Text size/,
  gottmodus: /^God Mode\s+Survival/,
  fliegen: /^Toggle Force Fly/,
};

async function knows(words: typeof WORDS): Promise<void> {
  await callFinderAnew();
  // With a question to the browser for each, so many words would take long.
  const found = await page.$eval(
    "#appFinderInput",
    (input, words) => {
      const { ZorvTranslateUi: translator } = window as unknown as {
        ZorvTranslateUi: typeof ZorvTranslateUi;
      };
      return words.map((word) => {
        (input as HTMLInputElement).value = word;
        input.dispatchEvent(new Event("input"));
        const first = document.querySelector("#appFinderOption-0");
        return first ? translator.originalText(first) : "";
      });
    },
    Object.keys(words),
  );
  for (const [at, [word, meant]] of Object.entries(words).entries()) {
    assert.match(found[at] ?? "", meant, word);
  }
}

async function speak(language: string, button: string): Promise<void> {
  await page.select("[data-language-selector]", language);
  await says(page, "#statusBtn", button);
}

async function knowsPlayersWords(): Promise<void> {
  await knows(WORDS);
  await speak("fr", "État");
  await speak("de", "Status");
  await knows({ ...WORDS, ...GERMAN_WORDS });
  await page.select("[data-language-selector]", "en");
}

test("the first result is what a player means by his word, in whatever language he reads", knowsPlayersWords);

test("the key leaves a field alone in which the player writes, and works from the drawer of a narrow window", async () => {
  await openPage(page, "Give Items by Serial");
  await page.focus("#boostSerialText");
  await callFinder();
  assert.equal(await focused(), "boostSerialText");

  await page.setViewport({ width: 700, height: 800 });
  await page.click("#workspaceMenuBtn");
  await callFinder();
  await page.waitForFunction(() => !document.querySelector("dialog #workspaceNavigation"));
  assert.equal(await focused(), "appFinderInput");
  await page.setViewport({ width: 1280, height: 820 });
});

test("in every window, with large text too, the header leads everywhere and says how the connection is", async () => {
  await page.evaluate(() => document.documentElement.style.setProperty("--zorv-text-scale", "1.5"));
  for (const language of ["en", "fr", "de"]) {
    await page.select("[data-language-selector]", language);
    for (const width of [900, 700, 560, 420, 360]) {
      await page.setViewport({ width, height: 640 });
      const cut = await page.$$eval(
        "#workspaceMenuBtn, #appFinderInput, #liveSummary, .workspace-app-menu > summary",
        (elements) =>
          elements.filter((element) => {
            const { left, right } = element.getBoundingClientRect();
            return left < 0 || right > innerWidth || element.scrollWidth > element.clientWidth;
          }).length,
      );
      assert.equal(cut, 0, `${language}, ${width} px`);
    }
  }
  await page.click("#workspaceMenuBtn");
  await page.waitForSelector("dialog #workspaceNavigation");
  await page.keyboard.press("Escape");
  await page.select("[data-language-selector]", "en");
  await page.evaluate(() => document.documentElement.style.removeProperty("--zorv-text-scale"));
  await page.setViewport({ width: 1280, height: 820 });
});

test("the classic layout has the same finder, which knows its tabs", async () => {
  await changeLayout(page);
  await findsEverything();
  await knowsPlayersWords();
  await find("install it");
  assert.doesNotMatch(
    (await results()).join("\n"),
    /^Install it/m,
    "this game has its mod: no such button is there",
  );
  await find("stations");
  assert.match((await results())[0] ?? "", /^Map Travel\s+Tab$/);
  await page.keyboard.press("Enter");
  await page.waitForSelector("#tab-map-travel.active");
});
