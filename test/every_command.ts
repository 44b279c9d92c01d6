import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import type { ActionRequest, BridgeRequest } from "../app/shared/bridge.ts";
import { isForNamedPlayer } from "../app/shared/named_player_commands.ts";
import type { PracticeGame } from "../practice/game.ts";
import { listenToPage } from "./cancelled_question.ts";
import { describeCommands, expectedCommands } from "./heard_commands.ts";
import { openPage, says } from "./page_steps.ts";
import { startSession } from "./session.ts";
import { PATIENCE_MS, until } from "./until.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession(["Alice", "Bob"]));
  // The game aims at him from now on: it is the commands themselves that are refused.
  await openPage(page, "Players & Targets");
  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob");
  // Boosts are for somebody else: each command goes where it belongs.
  await page.click('[data-boost-scope="local"]');
  // One command has worked, so that there is a last one.
  await openPage(page, "Currency & Vault Keys");
  await page.click("#giveCurrencyBtn");
  await page.waitForSelector(".answer.ok");
  await openPage(page, "Random Loot Pools");
  await says(page, "#itempoolSummary", "250 shown");
  await openPage(page, "Hoard Builder");
  await page.waitForSelector("[data-hoard-pick]");
  await openPage(page, "Spawn Enemies & Objects");
  await says(page, "#devActorSummary", "in Characters");
  await openPage(page, "Map Travel & Favorites");
  await says(page, "#travelMapSummary", "15 maps");
});

/** Nobody throws himself out. A page that asks the game for what it shows says so in its own words. */
const OTHERS = "#kickTargetBtn, #devKickTargetBtn, #quickMenuRefreshBtn, #quickMenuRefreshPinBtn";

/** Whoever chooses in another list chooses a player, or commands the game. */
const LISTS =
  "#movementScope, #vehicleScope, #combatScope, #xpTrack, #currencyKind, #itempoolSpit, #vehiclePresetSelect, #hoardWaveAggro";

/** What goes along with a command, and does nothing by itself. */
const TICKS =
  "#movementIndividualJumpGoals, #movementZeroVaultOnApply, #devActorNoActivate, #devLogoIncludeNonGenerated";

/** No field says what it says at first, nor what another one does: what the game hears must come from there. */
const fillFields = () =>
  page.evaluate(
    (lists, ticks) => {
      const panels = document.querySelector(".tab-panel.active .workspace-panels");
      for (const box of panels?.querySelectorAll<HTMLInputElement>(ticks) ?? []) box.checked = true;
      for (const list of panels?.querySelectorAll<HTMLSelectElement>(lists) ?? []) {
        list.selectedIndex = list.options[1]?.defaultSelected ? 0 : 1;
        list.dispatchEvent(new Event("change", { bubbles: true }));
      }
      const numbers = panels?.querySelectorAll<HTMLInputElement>("input:is([type=number], [type=range])");
      for (const [at, field] of numbers?.entries() ?? []) {
        const usual = Number(field.defaultValue);
        const half = Math.floor(usual / 2);
        const other = usual > 1 ? half + at : usual + 1 + (at % 5);
        // Where a number may have a fraction, it has one.
        const part = Number(field.step || 1) >= 1 ? 0 : 0.2 + at / 100;
        const value = (other + part > Number(field.max || Infinity) ? half : other) + part;
        field.value = String(Number(value.toFixed(2)));
        for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
      }
    },
    LISTS,
    TICKS,
  );

/** Numbers the page's commands in the order in which they stand, with every fold open, and gives their names. */
const listCommands = () =>
  page.evaluate((others) => {
    for (const old of document.querySelectorAll("[data-command]")) old.removeAttribute("data-command");
    const panels = document.querySelector(".tab-panel.active .workspace-panels");
    for (const fold of panels?.querySelectorAll("details") ?? []) fold.open = true;
    // Some commands are for what is named in a field, or chosen in a list.
    const fields = "#locationBookmarkName, #devAiName, #boostSerialText";
    for (const name of panels?.querySelectorAll<HTMLInputElement>(fields) ?? []) {
      name.value = name.matches("textarea") ? "@Ugr$ZCm/&tH!t{KgK/Shxu>k" : "Here";
      name.dispatchEvent(new Event("input"));
    }
    for (const list of panels?.querySelectorAll<HTMLSelectElement>("select:is([size], [multiple])") ?? []) {
      list.selectedIndex = 0;
    }
    const { commandButtons } = window as unknown as { commandButtons: string[] };
    const found =
      panels?.querySelectorAll<HTMLElement>(`:is(${commandButtons}):enabled:not(${others})`) ?? [];
    const commands = [...found].filter((button) => button.checkVisibility());
    for (const [at, button] of commands.entries()) button.dataset.command = String(at);
    return commands.map((button) => {
      // Some say in smaller letters what they do.
      const { textContent } = button.querySelector(":scope > b") ?? button;
      return (button.ariaLabel || textContent || "").trim().replace(/: (On|Off)$/, "");
    });
  }, OTHERS);

/** Clicks it, and waits until a line beside it says this of it, in sight; no other button may have moved then. */
async function press(at: number, name: string, text: string): Promise<void> {
  const problem = await page.evaluate(
    async (at, name, text, patience) => {
      const button = document.querySelector<HTMLElement>(`[data-command="${at}"]`);
      const panels = button?.closest(".workspace-panels") as Element;
      button?.scrollIntoView({ block: "end" });
      // The page may scroll to the answer, and so may the list in which the button is.
      const still = [panels, button as Element];
      const start = still.map((element) => element.getBoundingClientRect().top);
      const others = Array.from(panels.querySelectorAll("[data-command]"), (other) => ({
        other,
        top: other.getBoundingClientRect().top,
      }));
      const heightOf = (part: Element) => Math.round(part.getBoundingClientRect().height);
      const parts = () => [...panels.querySelectorAll(":not(.answer *)")];
      const heights = new Map(parts().map((part) => [part, heightOf(part)]));
      /** The innermost parts that are not as high as before: one of them has pushed the others. */
      const resized = () => {
        const all = parts().filter((part) => heights.get(part) !== heightOf(part));
        const innermost = all.filter((part) => !all.some((other) => other !== part && part.contains(other)));
        const describe = (part: Element) =>
          `${part.outerHTML.slice(0, 100)} ${heights.get(part) ?? "new"} → ${heightOf(part)}`;
        return innermost.slice(0, 3).map(describe).join(", ");
      };
      button?.click();
      for (const end = performance.now() + patience; performance.now() < end; ) {
        await new Promise(requestAnimationFrame);
        document.querySelector<HTMLElement>("#confirmDialog .primary")?.click();
        const clicked = document.querySelector(`[data-command="${at}"]`)?.getBoundingClientRect();
        for (const answer of document.querySelectorAll(".line > [data-of]")) {
          const said = answer.textContent ?? "";
          const line = answer.parentElement as Element;
          const { left, top, bottom } = line.getBoundingClientRect();
          const isNear = clicked && top - clicked.bottom < 200 && clicked.top - bottom < 200;
          if (!isNear || !said.startsWith(name) || !said.includes(text)) continue;
          const ends = [top, bottom - 4].map((y) => document.elementFromPoint(left + 2, y + 2));
          if (!ends.every((found) => line.contains(found))) continue;
          const scrolled = still.map((element, at) => element.getBoundingClientRect().top - (start[at] ?? 0));
          const moved = others.find(
            ({ other, top }) =>
              other.checkVisibility() &&
              scrolled.every((by) => Math.abs(other.getBoundingClientRect().top - top - by) > 1),
          );
          return moved ? `it moves "${moved.other.textContent}": ${resized()}` : "";
        }
      }
      const lines = [...document.querySelectorAll(".line")].filter((line) => line.checkVisibility());
      return `it does not say "${text}", but "${lines.map(({ textContent }) => textContent).join("|")}"`;
    },
    at,
    name,
    text,
    PATIENCE_MS,
  );
  assert.equal(problem, "");
}

/** What "+ QM" beside it would put into the Quick Menu; nothing where it has none. */
const pinOf = (at: number): Promise<Pick<ActionRequest, "action" | "payload"> | undefined> =>
  page.evaluate(async (at) => {
    const pin = document.querySelector<HTMLElement>(`[data-command="${at}"] + .qm-add-button`);
    if (!pin) return;
    const { state } = window as unknown as {
      state: { quickMenuPendingAdd: { action: string; commandPayload: ActionRequest["payload"] } | null };
    };
    // The dialog itself would take longer than all else here.
    (document.getElementById("quickMenuAddModal") as HTMLDialogElement).showModal = () => {};
    pin.click();
    while (!state.quickMenuPendingAdd) await new Promise((resolve) => setTimeout(resolve));
    const { action, commandPayload: payload } = state.quickMenuPendingAdd;
    state.quickMenuPendingAdd = null;
    return { action, payload };
  }, at);

/** Until nothing is on its way. Whoever is asked first means it. */
const isAnswered = () =>
  page.waitForFunction(
    () => {
      document.querySelector<HTMLElement>("#confirmDialog .primary")?.click();
      return ![...document.querySelectorAll(".line")].some((line) => line.textContent?.includes("Sending"));
    },
    { polling: 10 },
  );

async function forEachCommand(
  run: (at: number, name: string) => Promise<unknown>,
  begin: (label: string) => unknown = () => {},
): Promise<number> {
  let count = 0;
  const pages = await page.$$eval("#workspaceNavigation details button", (buttons) =>
    buttons.map(({ textContent }) => textContent?.trim() ?? ""),
  );
  for (const label of pages) {
    await openPage(page, label);
    await fillFields();
    const names = await listCommands();
    if (names.length) begin(label);
    for (const [at, name] of names.entries()) {
      await run(at, name).catch((error) => {
        assert.fail(`${label}, ${name}: ${error}`);
      });
      count++;
    }
  }
  return count;
}

/** At any time, and by no button. */
const ASKED_BY_PAGE =
  /^(native_card_|hoard_status|challenge_catalog_list|quick_menu_action|(mission|full_progress)\w*_(status|preview)$)/;

/** Undefined as long as there is more to come: in the end, the game names whom it has named before. */
function commandsSince(start: number): ActionRequest[] | undefined {
  const heard = game.requests.slice(start).filter(({ path }) => path === "/action");
  const commands = heard
    .map(({ body }) => body as unknown as ActionRequest)
    .filter(({ action }) => !ASKED_BY_PAGE.test(action));
  const isThere = commands.some(({ action }) => action !== "set_target_player");
  return isThere && game.state.selected_player === "Bob" ? commands : undefined;
}

/** Some buttons say whom they reach: the user himself, or Bob. */
async function assertReaches(at: number, name: string, [first]: readonly ActionRequest[]): Promise<void> {
  const told = await page.$eval(`[data-command="${at}"]`, (button) => {
    const { for: isForSomebody, reaches } = (button as HTMLElement).dataset;
    return isForSomebody && reaches;
  });
  // The game names him first, or gets his place in the party.
  const reached = /"0\|Alice"|\[0\]/.test(JSON.stringify(first?.payload)) ? "Me" : "Bob";
  if (told) assert.equal(told, reached, `whom ${name} reaches`);
}

/** A phone's taps are kept from the wrong player by what is known of each command: the page has to see it as well. */
function assertAimedAsKnown(requests: readonly BridgeRequest[]): void {
  const wrong = new Set<string>();
  let aimed = 0;
  for (const { method, named, payload } of requests) {
    const command = payload as ActionRequest;
    if (method !== "POST" || command.action === "set_target_player") continue;
    const isAimed = named !== undefined;
    if (isAimed) aimed++;
    // The page also aims those that name their player themselves.
    const { target_player: _, ...others } = command.payload;
    const isKnown = isForNamedPlayer(isAimed ? { ...command, payload: others } : command);
    if (isKnown !== isAimed) wrong.add(command.action);
  }
  assert.deepEqual([...wrong], [], "Either the button's route or named_player_commands.ts is wrong");
  assert.ok(aimed > 30, `${aimed} commands for the named player`);
}

const pressRefused = (at: number, name: string) => press(at, name, "told to refuse");

/** As soon as something else is chosen there, they command the game, or are saved and tell of it. Some follow the game. */
const TIED_TO_GAME =
  "[data-target-picker] *, [data-player-select=''], #boostSpawnAnchor, #devAggroMode, #autoInventorySizes, #quickMenuRarityPanelEquip, #debugCamSpeed, #movementAutoApplySaved, #rarityRememberPreset";

/** Wherever that sends nothing, the player chooses something else. Gives the way back. */
const chooseOthers = () =>
  page.evaluateHandle((tied) => {
    const panels = document.querySelector(".tab-panel.active .workspace-panels");
    const scopes = ["boost", "dev", "loot"].map((kind) => `[data-${kind}-scope`);
    const chosen = scopes.map((scope) => document.querySelector<HTMLElement>(`${scope}][aria-pressed=true]`));
    // Some lists fill the fields beside them.
    const fields = ["select", "input, textarea"].flatMap((kind) => [
      ...(panels?.querySelectorAll<HTMLInputElement & HTMLSelectElement>(`:is(${kind}):not(${tied})`) ?? []),
    ]);
    const changes = fields
      // Some lists are drawn as buttons beside them.
      .filter((field) => [field, field.parentElement].some((part) => part?.checkVisibility()))
      .map((field) => {
        const { value, checked, defaultValue = "" } = field;
        const other = field.options?.[field.selectedIndex ? 0 : 1]?.value ?? defaultValue;
        return { field, before: { value, checked }, after: { value: other, checked: !checked } };
      });
    const choose = (when: "before" | "after") => {
      for (const { field, ...values } of changes) {
        Object.assign(field, values[when]);
        // He may still be typing.
        const type = field.matches("select, [type=checkbox]") ? "change" : "input";
        field.dispatchEvent(new Event(type, { bubbles: true }));
      }
    };
    choose("after");
    for (const scope of scopes) document.querySelector<HTMLElement>(`${scope}=all]`)?.click();
    return () => {
      choose("before");
      for (const button of chosen) button?.click();
    };
  }, TIED_TO_GAME);

/** What the game has heard of each, one after the other. */
const heardBefore: string[][] = [];

/** The game falls silent and then is late. Whom a click is for, and what the fields said, holds all the same. */
async function pressLate(at: number, name: string): Promise<void> {
  const start = game.requests.length;
  const goOn = game.holdCommands();
  const status = game.holdNext("/status");
  await page.evaluate(() => {
    const { state } = window as unknown as { state: { bridgeOnline: boolean } };
    // A game that is really silent has nobody named for the page: commands for him would not even go out.
    // After a silence, nobody knows what its slots hold.
    state.bridgeOnline = document.querySelector("#quickMenuSlotGrid")?.checkVisibility() === true;
  });
  await press(at, name, "Sending");
  const before = heardBefore.shift();
  // Whoever clicks again, as nothing happens, does not want it switched back.
  if (/toggle|devperk_[56]/.test(before?.join() ?? "")) {
    await page.$eval(`[data-command="${at}"]`, (button) => (button as HTMLElement).click());
  }
  const others = before && (await chooseOthers());
  void status.then((answer) => answer());
  goOn();
  await isAnswered();
  if (!others) return;
  const heard = await until("the game has heard it", () => commandsSince(start));
  await others.evaluate((chooseAgain) => chooseAgain());
  assert.deepEqual(describeCommands()(name, heard), before, "what is chosen or clicked meanwhile counts");
}

/** Holds what the game hears of each against what its mod understands. */
async function hearEachCommand(): Promise<number> {
  const commands: string[] = [];
  const describe = describeCommands();
  const count = await forEachCommand(
    async (at, name) => {
      const pinned = await pinOf(at);
      const before = game.requests.length;
      await pressRefused(at, name);
      const heard = await until("the game has heard it", () => commandsSince(before));
      commands.push(...describe(name, heard, pinned));
      heardBefore.push(describeCommands()(name, heard));
      await assertReaches(at, name, heard);
    },
    (label) => commands.push(label),
  );
  assert.deepEqual(
    commands,
    expectedCommands(),
    "The game hears something else than heard_commands.txt says",
  );
  return count;
}

/** A story of its own for each size: they take long, and so run side by side. One of them looks at what the game hears. */
export const testAnswersAt = (width: number, height: number, isHeard = false) =>
  test(`each command is answered beside its button, refused or late, at ${width} × ${height}`, async () => {
    await page.setViewport({ width, height });
    game.state.location_bookmarks = [{ name: "Camp", x: 0, y: 0, z: 0 }];
    // This field follows the game, and another button has filled it by then.
    game.state.debug_cam.speed = 10;
    // Nothing that is done locks other controls.
    game.answerEvery("refused");
    game.answerEvery("usual", "set_target_player");
    const asked: BridgeRequest[] = [];
    await listenToPage(page, ({ call, args }) => {
      if (call === "bridgeRequest") asked.push(args[0] as BridgeRequest);
    });
    const refused = await (isHeard ? hearEachCommand() : forEachCommand(pressRefused));
    assert.ok(refused > 150, `${refused} commands`);
    assertAimedAsKnown(asked);

    const late = await forEachCommand(pressLate);
    assert.equal(late, refused);
  });
