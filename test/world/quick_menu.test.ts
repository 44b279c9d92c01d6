import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { recordOf } from "../../app/shared/loose_values.ts";
import type { PracticeGame } from "../../practice/game.ts";
import { answered, openPage, pastWelcome, pin, readStatus, says } from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;
let stoppedAt = 0;

before(async () => {
  ({ page, game } = await startSession(undefined, () => stoppedAt || Date.now()));
  await page.waitForSelector(".qm-add-button");
});

const slotOf = (at: number, pageNumber = 0) => game.state.quick_menu.layout.pages[pageNumber]?.[at];
const slotSays = (at: number, text: string) => says(page, `[data-quick-menu-slot="${at}"]`, text);

test("a command is pinned with the values that its controls have", async () => {
  await openPage(page, "Camera & Third Person");
  await page.click("#debugCamSpeed1xBtn");
  await page.hover("#debugCamSpeed");
  const pinBeside = "#debugCamSpeed1xBtn + .qm-add-button";
  assert.equal(await page.$eval(pinBeside, (button) => getComputedStyle(button).opacity), "0");
  await page.locator("#debugCamSpeed").fill("80");
  await page.hover("#debugCamSpeedApplyBtn");
  const isInTheWay = await page.$eval("#debugCamSpeedApplyBtn", (button) => {
    const { right, top } = button.getBoundingClientRect();
    return document.elementFromPoint(right - 20, top + 4) !== button;
  });
  assert.ok(!isInTheWay, "a click near the button's edge means the button");
  await pin(page, "#debugCamSpeedApplyBtn");
  await page.locator("#quickMenuAddLabel").fill("Fast camera");
  await page.select("#quickMenuAddPage", "1");
  game.answerNext("refused", "quick_menu_assign_slot");
  await page.click("#quickMenuAddConfirmBtn");
  await says(page, "#quickMenuAddStatus", "told to refuse");
  // It stays open: a dialog that has done its work would be closed by then.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 350)));
  stoppedAt = Date.now();
  game.answerNext("queued", "quick_menu_assign_slot");
  await page.click("#quickMenuAddConfirmBtn");
  await says(page, "#quickMenuAddStatus", "The game is paused or busy.");
  stoppedAt = 0;
  await slotSays(0, "Fast camera");
  await answered(page, "Pinned Fast camera to page 2, slot 1.");
  const pinned = { action: "debug_cam_set_speed", label_mode: "custom", custom_label: "Fast camera" };
  assert.deepEqual(slotOf(0, 1), { ...pinned, payload: { debug_cam_speed: 50 } });
  assert.equal(await page.$("#cxpToggleBtn + .qm-add-button"), null);
});

test("a slot is edited, while the menu changes in the game", async () => {
  await page.click('[data-quick-menu-page="0"]');
  assert.equal((await page.$$(".quick-menu-slot")).length, 21);
  await page.setViewport({ width: 900, height: 650 });
  await page.click('[data-quick-menu-slot="2"]');
  assert.ok(
    await page.$eval(
      "#quickMenuSaveSlotBtn",
      (button) => button.getBoundingClientRect().bottom < innerHeight,
    ),
  );
  await page.setViewport(null);
  await page.select("#quickMenuActionSelect", "max_all");
  await page.type("#quickMenuCustomLabel", "Every");
  const { layout } = game.state.quick_menu;
  const other = { action: "max_sdu", label_mode: "basic", custom_label: "", payload: {} };
  layout.pages = layout.pages.with(0, [other, ...Array(20).fill(null)]);
  game.state.quick_menu.revision += 1;
  await slotSays(0, "Max Sdu");
  await says(page, "#quickMenuSelectedSummary", "Page 1, slot 3: editing…");
  await page.type("#quickMenuCustomLabel", "thing");
  await page.keyboard.press("Enter");
  await says(page, "#quickMenuSelectedSummary", "Page 1, slot 3: Everything");
  // It told of the slot that was pinned before.
  assert.equal(await page.$eval("#quickMenuStatus", (line) => line.textContent), "");
  assert.equal(slotOf(2)?.action, "max_all");
  assert.equal(slotOf(0)?.action, "max_sdu");
});

test("a new name leaves the values that a slot was pinned with", async () => {
  await page.click('[data-quick-menu-page="1"]');
  await page.locator("#quickMenuCustomLabel").fill("");
  await page.click("#quickMenuSaveSlotBtn");
  await slotSays(0, "Debug Cam Set Speed");
  assert.deepEqual(slotOf(0, 1)?.payload, { debug_cam_speed: 50 });
  await page.click("#quickMenuClearSlotBtn");
  await slotSays(0, "+ Assign");
  assert.equal(slotOf(0, 1), null);
});

test("a slot that gets another command loses the old one's name, but not one that is typed for it", async () => {
  const pickCommand = async (action: string, name: string) => {
    await page.select("#quickMenuActionSelect", action);
    assert.equal(await page.$eval("input#quickMenuCustomLabel", ({ value }) => value), name);
  };
  await openPage(page, "Currency & Vault Keys");
  await pin(page, "#giveCurrencyBtn");
  await page.locator("#quickMenuAddOpenEditorBtn").click();
  await page.click('[data-quick-menu-page="1"]');
  await page.$eval("#giveCurrencyBtn + .qm-add-button", (button) => (button as HTMLElement).click());
  await page.locator("#quickMenuAddConfirmBtn").click();
  await page.waitForSelector("#quickMenuAddModal:not([open])");
  await slotSays(0, "Give Currency");
  const payload = { currency_kind: "cash", amount: 1_000_000 };
  assert.deepEqual(slotOf(0, 1), {
    action: "give_currency",
    label_mode: "custom",
    custom_label: "Give Currency",
    payload,
  });

  await page.locator("#quickMenuCustomLabel").fill("Money");
  await page.click("#quickMenuSaveSlotBtn");
  await slotSays(0, "Money Give Currency");
  await pickCommand("kick_player", "");
  await pickCommand("give_currency", "Money");
  await pickCommand("kick_player", "");
  await page.click("#quickMenuSaveSlotBtn");
  await slotSays(0, "Kick Player");

  await page.type("#quickMenuCustomLabel", "Everything");
  await pickCommand("max_all", "Everything");
  await page.click("#quickMenuSaveSlotBtn");
  await slotSays(0, "Everything");
  assert.equal(slotOf(0, 1)?.action, "max_all");
  await page.click("#quickMenuClearSlotBtn");
  await slotSays(0, "+ Assign");
});

test("what the player begins while the game still answers is left alone", async () => {
  const pickSlot = (at: number) => page.click(`[data-quick-menu-slot="${at}"]`);
  await pickSlot(3);
  await page.select("#quickMenuActionSelect", "max_all");
  const saving = game.holdNext("quick_menu_assign_slot");
  await page.click("#quickMenuSaveSlotBtn");
  const answerSave = await saving;
  await pickSlot(4);
  await page.type("#quickMenuCustomLabel", "Next");
  answerSave();
  await slotSays(3, "Max All");
  await says(page, "#quickMenuSelectedSummary", "Page 2, slot 5: editing…");
  assert.equal(await page.$eval("input#quickMenuCustomLabel", ({ value }) => value), "Next");

  // The game does this one later.
  game.answerNext("queued", "quick_menu_assign_slot");
  await page.click("#quickMenuSaveSlotBtn");
  await says(page, "#quickMenuSelectedSummary", "Page 2, slot 5: Next");
  assert.equal(slotOf(4, 1)?.custom_label, "Next");
});

test("a slot takes the place and the loot that are chosen elsewhere, also before anybody has looked", async () => {
  const cases = [
    ["travel_to_station", "travel_station", "Brasshaven_P.HarbourSteps"],
    ["travel_to_map", "travel_map", "Brasshaven_P"],
    ["spawn_itempool", "itempool_name", "ItemPool_CommonAssaultRifles"],
    ["set_level", "level", 70],
    ["rarity_apply", "rarity_common_percent", 100],
    ["movement_set_time", "movement_time_dilation", 1],
  ] as const;
  for (const [at, [action, field, value]] of cases.entries()) {
    await page.click(`[data-quick-menu-slot="${at + 10}"]`);
    await page.select("#quickMenuActionSelect", action);
    await page.click("#quickMenuSaveSlotBtn");
    await says(page, "#quickMenuPageSummary", `${at + 3} / 21 assigned`);
    assert.equal(recordOf(slotOf(at + 10, 1)?.payload)[field], value);
  }
  // The game shows another page.
  await page.click("#quickMenuClearPageBtn");
  await says(page, "#quickMenuPageSummary", "0 / 21 assigned");
  assert.equal(slotOf(2)?.action, "max_all");
});

test("the dialog knows what was changed in the game, and is free for the next command at once", async () => {
  // What he has begun to change in another slot stays.
  await page.click('[data-quick-menu-slot="9"]');
  await page.type("#quickMenuCustomLabel", "Later");
  await openPage(page, "Map Travel & Favorites");
  await says(page, "#travelMapSummary", "15 maps");
  const { layout } = game.state.quick_menu;
  const added = { action: "max_sdu", label_mode: "basic", custom_label: "", payload: {} };
  layout.pages = layout.pages.with(1, [added, ...Array(20).fill(null)]);
  game.state.quick_menu.revision += 1;
  // Of two commands in a row the later one is meant, also where the game answers for the first one last.
  const slow = game.holdNext("/quick_menu");
  await pin(page, "#travelMapBtn");
  const answerSlow = await slow;
  // The dialog for the first one does not wait for long.
  await page.$eval("#travelStationBtn + .qm-add-button", (button) => (button as HTMLElement).click());
  await page.waitForSelector("#quickMenuAddModal[open]");
  await page.select("#quickMenuAddPage", "0");
  answerSlow();
  await readStatus(page);
  await says(page, "#quickMenuAddSlot", "Slot 3 — replace Everything");
  await page.select("#quickMenuAddPage", "1");
  await says(page, "#quickMenuAddSlot", "Slot 1 — replace Max Sdu");
  assert.equal(await page.$eval("select#quickMenuAddSlot", ({ value }) => value), "1");

  const first = game.holdNext("quick_menu_assign_slot");
  await page.click("#quickMenuAddConfirmBtn");
  const answerFirst = await first;
  await page.click("#quickMenuAddCloseBtn");
  await pin(page, "#travelMapBtn");
  await page.locator("#quickMenuAddLabel").fill("Home");
  // The one before still waits for its slot.
  await says(page, "#quickMenuAddSlot", "Slot 2 — replace [Fast Travel] Harbour Steps");
  assert.equal(await page.$eval("select#quickMenuAddSlot", ({ value }) => value), "2");
  answerFirst();
  await says(page, "#activityOutput", "Quick Menu: added travel_to_station to page 2, slot 2.");
  assert.equal(await page.$eval("input#quickMenuCustomLabel", ({ value }) => value), "Later");

  // While it is open, he puts another one into that slot in the game.
  const { pages } = game.state.quick_menu.layout;
  const filled = (pages[1] ?? []).with(2, added);
  game.state.quick_menu.layout = { ...game.state.quick_menu.layout, pages: pages.with(1, filled) };
  game.state.quick_menu.revision += 1;
  await page.click("#quickMenuAddConfirmBtn");
  await says(page, "#quickMenuAddStatus", "Slot 3 of page 2 has Max Sdu now. Nothing was changed");
  assert.equal(await page.$eval("select#quickMenuAddSlot", ({ value }) => value), "3");
  // Whoever takes it all the same stays there, although others have changed and the game refuses once.
  await page.select("#quickMenuAddSlot", "2");
  game.state.quick_menu.revision += 1;
  game.answerNext("refused", "quick_menu_assign_slot");
  await page.click("#quickMenuAddConfirmBtn");
  await says(page, "#quickMenuAddStatus", "told to refuse");
  await page.click("#quickMenuAddConfirmBtn");
  await answered(page, "Pinned Home to page 2, slot 3.");
  await slotSays(1, "Harbour Steps");
  await slotSays(2, "Home");
  assert.deepEqual(slotOf(1, 1)?.payload, { travel_station: "Brasshaven_P.HarbourSteps" });
  assert.deepEqual(slotOf(2, 1)?.payload, { travel_map: "Brasshaven_P" });
});

test("the rarity sliders come into the game's menu without undoing what was changed there", async () => {
  const { layout } = game.state.quick_menu;
  const takeBack = game.answerEvery("broken", "/quick_menu");
  await page.click("#quickMenuRarityPanelEquip");
  await page.waitForSelector('[data-zorv-panel="qm-modules"] .answer.warning');
  takeBack();
  assert.equal(
    layout.chrome,
    game.state.quick_menu.layout.chrome,
    "nothing is sent back without a fresh menu",
  );

  // Nobody has read this yet, and a slot is still on its way to be emptied.
  const added = { action: "reset_skills", label_mode: "basic", custom_label: "", payload: {} };
  layout.pages = layout.pages.with(3, [added]);
  layout.chrome = { clock_equipped: true };
  game.state.quick_menu.revision += 1;
  await page.click('[data-quick-menu-slot="2"]');
  const held = game.holdNext("quick_menu_assign_slot");
  await page.click("#quickMenuClearSlotBtn");
  const goOn = await held;
  await page.click("#quickMenuRarityPanelEquip");
  await says(page, '[data-zorv-panel="qm-modules"]', "Equipping rarity sliders on F7...");
  goOn();
  await says(page, "#quickMenuModulesStatus", "Rarity panel: equipped on F7");
  assert.deepEqual(game.state.quick_menu.layout.chrome, {
    clock_equipped: true,
    rarity_panel_equipped: true,
  });
  assert.equal(slotOf(0, 3)?.action, "reset_skills");
  assert.equal(slotOf(2, 1), null);
});

test("the last command can be pinned, without the password that it was sent with", async () => {
  game.state.last_command = {
    action: "max_all",
    label: "Max All",
    payload: { bulk_loot_password: "secret", party_indices: [0] },
  };
  await page.click("#quickMenuRefreshPinBtn");
  await says(page, "#quickMenuLastCommand", "Last command: Max Allparty_indices=[0]");
  assert.ok(!(await page.$eval("#quickMenuLastCommand", ({ outerHTML }) => outerHTML)).includes("secret"));
  await page.click('[data-quick-menu-slot="5"]');
  await page.click("#quickMenuPinLastBtn");
  await slotSays(5, "Max All");
  assert.deepEqual(slotOf(5, 1)?.payload, { party_indices: [0] });
  assert.ok(!JSON.stringify(game.requests).includes("secret"));

  // The slot is still selected when the next one is to be pinned.
  game.state.last_command = { action: "max_sdu", label: "Max Sdu", payload: {} };
  await page.click("#quickMenuPinLastBtn");
  await slotSays(5, "Max Sdu");
});

test("what is chosen while a slow game answers is meant for later clicks", async () => {
  await page.click('[data-quick-menu-slot="7"]');
  const status = game.holdNext("/status");
  await page.click("#quickMenuPinLastBtn");
  let goOn = await status;
  await page.click('[data-quick-menu-slot="8"]');
  await page.click("#quickMenuPinLastBtn");
  await slotSays(8, "Max Sdu");
  goOn();
  await slotSays(7, "Max Sdu");

  await page.select("#targetSelect", "1|Bob");
  await until("Bob is named", () => game.state.selected_player === "Bob");
  let lock = game.holdNext("set_drop_player_lock");
  await page.click("#quickMenuLockToggleBtn");
  goOn = await lock;
  await page.select("#targetSelect", "2|Cara");
  goOn();
  await says(page, "#quickMenuLockStatus", "Lock Player: ON → Bob");
  await page.click("#quickMenuLockToggleBtn");
  await says(page, "#quickMenuLockStatus", "Lock Player: off");

  // Whoever clicks again, as nothing happens, does not want it off.
  lock = game.holdNext("set_drop_player_lock");
  await page.click("#quickMenuLockToggleBtn", { count: 2 });
  goOn = await lock;
  await readStatus(page);
  goOn();
  await answered(page, "Drops are for Cara. ×2");
  await says(page, "#quickMenuLockStatus", "Lock Player: ON → Cara");

  // Where the game gives a slot alone, drops are for whoever stands there.
  const { players } = game.state;
  Object.assign(game.state, { drop_player_lock: { enabled: true, index: 1 } });
  await says(page, "#quickMenuLockStatus", "Lock Player: ON → Bob");
  game.state.players = players.with(1, { index: 1, name: "Eve" });
  await says(page, "#quickMenuLockStatus", "Lock Player: ON → Eve");
  game.state.players = players;
});

test("each click is answered beside its own button, also where the game answers the first one last", async () => {
  const reading = game.holdNext("/quick_menu");
  await page.click("#quickMenuRefreshBtn");
  const goOn = await reading;
  game.answerNext("refused", "quick_menu_assign_slot");
  await page.click("#quickMenuSaveSlotBtn");
  await answered(page, "told to refuse");
  goOn();
  await says(page, "#quickMenuStatus", "The Quick Menu is as in the game.");
  await answered(page, "told to refuse");
});

test("what was done last is told in words, in one line that leaves the buttons where they are", async () => {
  const gift = (action: string, codes: number) => ({
    action,
    label: "Give",
    payload: {
      serial_text: Array(codes)
        .fill(`@U${"gr$ZCm/&tH!t{KgK/Shxu>k".repeat(9)}`)
        .join("\n"),
    },
  });
  game.state.last_command = gift("give_serial_local", 1);
  game.state.last_drop = gift("give_serial_selected", 120);
  await page.click("#quickMenuRefreshPinBtn");
  await says(page, "#quickMenuLastCommand", "Last command: Give to me: 1 item");
  await says(page, "#quickMenuLastDrop", "Last drop: Give to Named Player: 120 items");
  for (const [width, height] of [
    [1280, 800],
    [900, 650],
  ] as const) {
    await page.setViewport({ width, height });
    const { lines, outside } = await page.$eval('[data-zorv-panel="qm-pin"]', (panel) => {
      const { right } = panel.getBoundingClientRect();
      const line = panel.querySelector("#quickMenuLastDrop") as HTMLElement;
      const text = document.createRange();
      text.selectNodeContents(line);
      const { height } = text.getBoundingClientRect();
      return {
        lines: Math.round(height / Number.parseFloat(getComputedStyle(line).lineHeight)),
        outside: [...panel.querySelectorAll("button")].filter(
          (button) => button.getBoundingClientRect().right > right,
        ).length,
      };
    });
    assert.deepEqual({ lines, outside }, { lines: 1, outside: 0 });
  }
  await page.setViewport(null);
});

test("another game's menu takes the place of this one's", async () => {
  const { layout, revision } = game.state.quick_menu;
  const takeBack = game.answerEvery("broken", "/status");
  await page.click("#statusBtn");
  await says(page, "#quickMenuStatus", "Connect to the game");
  layout.pages = layout.pages.with(1, []);
  assert.equal(game.state.quick_menu.revision, revision);
  // Whoever pins a command meanwhile need not wait, and is not led away later.
  const reading = game.holdNext("/quick_menu");
  await page.$eval("#giveCurrencyBtn + .qm-add-button", (button) => (button as HTMLElement).click());
  await page.locator("#quickMenuAddModal[open] #quickMenuAddCloseBtn").click();
  const readMenu = await reading;
  // It is there again, but has not said so yet.
  const status = game.holdNext("/status");
  takeBack();
  await page.click("#quickMenuSaveSlotBtn");
  await answered(page, "The game is not connected.");
  (await status)();
  readMenu();
  await slotSays(5, "+ Assign");
  await says(page, "#quickMenuStatus", "The Quick Menu is as in the game.");
});

test("no slot is filled or emptied before the game has told what it holds", async () => {
  const { layout } = game.state.quick_menu;
  const filled = { action: "max_sdu", label_mode: "basic", custom_label: "", payload: {} };
  layout.pages = layout.pages.with(Number(layout.page), [filled]);
  const takeBack = game.answerEvery("broken", "/quick_menu");
  await page.reload();
  await pastWelcome(page);
  await says(page, "#liveSummary", "4 players");
  await openPage(page, "In-game F7 Menu");
  for (const button of ["Clear", "Save"]) {
    await page.click(`#quickMenu${button}SlotBtn`);
    await page.waitForSelector('[data-zorv-panel="qm-slot-editor"] .answer.warning');
  }
  await page.click("#quickMenuPinLastBtn");
  await answered(page, "Connect to the game and load the Quick Menu first.");
  assert.equal(game.state.quick_menu.layout, layout);
  takeBack();
  await slotSays(0, "Max Sdu");
});
