import assert from "node:assert/strict";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { type PracticeGame, startPracticeGame } from "../../practice/game.ts";
import type { Home } from "../application.ts";
import { answered, changeLayout, holdClock, openPage, pastWelcome, readStatus, says } from "../page_steps.ts";
import { newUser } from "../session.ts";

let home: Home;
let page: Page;
let game: PracticeGame;

const SETTINGS = "movement_settings.json";

before(async () => {
  const saved = { version: 1, preset: { speedScale: "3", jumpHeight: "300" }, autoApplyOnStart: true };
  ({ page, home } = await newUser(async ({ profile, endpointFile }) => {
    await writeFile(join(profile, SETTINGS), JSON.stringify(saved));
    game = await startPracticeGame({ endpointFile });
    game.state.status = { snapshot_ready: false };
  }));
  await pastWelcome(page);
});
after(() => game?.stop());

const sent = (action: string) =>
  game.requests.filter(({ body }) => body.action === action).map(({ body }) => body.payload);
const lastSent = (action: string) => sent(action).at(-1) as Record<string, unknown>;

const button = (action: string) => `[data-movement-action="${action}"]`;
const typedIn = (field: string) => page.$eval(field, (input) => (input as HTMLInputElement).value);
const fill = (field: string, value: string) => page.locator(field).fill(value);

test("a saved preset is applied once the game has its whole picture, and never again", async () => {
  await says(page, "#liveSummary", "4 players");
  assert.equal(await typedIn("#movementSpeedScale"), "3");
  assert.deepEqual(sent("movement_apply_all"), []);

  // The game takes its time with the command, and the status goes on meanwhile.
  const held = game.holdNext("movement_apply_all");
  game.state.status = {};
  await readStatus(page);
  const goOn = await held;
  await says(page, "#movementSavedSummary", "Applying the saved movement preset...");
  game.state.players = game.state.players.toSpliced(2, 1);
  await readStatus(page);
  await says(page, "#liveSummary", "3 players");
  goOn();
  await says(page, "#movementSavedSummary", "Applied the saved movement preset after the game connected.");
  await readStatus(page);
  assert.equal(sent("movement_apply_all").length, 1);
  assert.equal(game.state.movement.get("Bob")?.movement_speed_scale, 3);
});

test("what is sent is within the game's ranges, and an emptied field has its usual value", async () => {
  await openPage(page, "Movement & Flight");
  await fill("#movementSpeedScale", "100");
  for (const fold of ["Jump / Gravity", "Glide / Dash / Vault"]) {
    await page.locator(`summary ::-p-text(${fold})`).click();
  }
  await fill("#movementJumpHeight", "250");
  await fill("#movementSprintJumpGoal", "");
  await fill("#movementGlideSpeed", "");
  await page.select("#movementScope", "others");
  // A slow motion that is over does not come back with the next command, and takes nothing else along.
  await openPage(page, "World & Interaction");
  await fill("#movementTimeDilation", "0.5");
  await page.click(button("movement_reset_time"));
  await openPage(page, "Movement & Flight");
  await page.click(button("movement_apply_all"));
  await answered(page, "Movement set for Bob, Dan.");
  assert.deepEqual(lastSent("movement_apply_all"), {
    movement_speed_scale: 25,
    movement_walk_speed: 600,
    movement_jump_height: 250,
    movement_jump_velocity: 250,
    movement_gravity_scale: 1,
    movement_step_height: 45,
    movement_jump_count: 2,
    movement_jump_off_z_factor: 0.5,
    movement_floor_angle: 44.8,
    movement_floor_z: 0.71,
    movement_individual_jump_goals: false,
    movement_sprint_jump_goal: 250,
    movement_double_jump_goal: 198,
    movement_slide_jump_goal: 198,
    movement_glide_speed: 1200,
    movement_glide_boost: 0,
    movement_glide_air_control: 0.6,
    movement_dash_speed: 2500,
    movement_zero_vault_on_apply: false,
    movement_time_dilation: 1,
    movement_scope: "others",
    fly_speed: 2400,
    target_player: "",
    infinite_jump_target: "",
  });
});

test("a number goes out as the player's language writes it, and the wheel leaves it alone", async () => {
  const cases = [
    ["de", "0,5", "5.000"],
    ["en", "0.5", "5,000"],
  ] as const;
  for (const [language, half, thousands] of cases) {
    await page.select("[data-language-selector]", language);
    await fill("#movementSpeedScale", half);
    await fill("#movementWalkSpeed", thousands);
    const held = game.holdNext("movement_apply_all");
    await page.click(button("movement_apply_all"));
    (await held)();
    const { movement_speed_scale, movement_walk_speed } = lastSent("movement_apply_all");
    assert.deepEqual([movement_speed_scale, movement_walk_speed], [0.5, 5000], language);
  }

  await page.setViewport({ width: 900, height: 400 });
  await page.locator("#movementWalkSpeed").click();
  await page.evaluate(() => {
    const scrolled = new Promise((resolve) => document.addEventListener("scroll", resolve, true));
    Object.assign(window, { scrolled });
  });
  await page.mouse.wheel({ deltaY: 50 });
  await page.evaluate(() => (window as unknown as { scrolled: Promise<unknown> }).scrolled.then(() => {}));
  assert.equal(await typedIn("#movementWalkSpeed"), "5000");
  await page.setViewport(null);
});

test("a number that an input method composes stands there once", async () => {
  await page.locator("#movementSpeedScale").click({ count: 3 });
  const devtools = await page.createCDPSession();
  for (const text of ["1", "1.", "1.5"]) {
    await devtools.send("Input.imeSetComposition", { text, selectionStart: 3, selectionEnd: 3 });
  }
  await devtools.send("Input.insertText", { text: "1.5" });
  await devtools.detach();
  assert.equal(await typedIn("#movementSpeedScale"), "1.5");
});

test("a preset is saved as it stands in the fields, and brought back after a reset", async () => {
  const stored = async () => JSON.parse(await readFile(join(home.profile, SETTINGS), "utf8"));
  await fill("#movementSpeedScale", "7.5");
  await page.click("#movementSavePresetBtn");
  await says(page, "#movementSavedSummary", "Saved current movement values as the movement preset.");
  const { preset, autoApplyOnStart } = await stored();
  assert.deepEqual([preset.speedScale, preset.glideSpeed, autoApplyOnStart], ["7.5", "1200", true]);

  await fill("#movementFlySpeed", "5000");
  const moon = `li:has(${button("movement_preset_moon")})`;
  await page.click(button("movement_preset_moon"));
  await says(page, moon, "Movement set for Bob, Dan.");
  // The game alone knows its values.
  await page.click("#movementSavePresetBtn");
  await says(page, "#movementSavedSummary", "“Moon” is not in it.");
  await page.click(button("movement_reset_all"));
  await answered(page, "Reset Defaults Movement set for Bob, Dan.");
  // Nobody reads any longer that they jump as on the moon.
  assert.ok(!(await page.$eval(moon, (preset) => preset.textContent))?.includes("Movement set"));
  const { movement_speed_scale, movement_scope, fly_speed } = lastSent("movement_reset_all");
  assert.deepEqual([movement_speed_scale, movement_scope, fly_speed], [1, "others", 5000]);
  assert.equal(await typedIn("#movementSpeedScale"), "1.00");

  await page.click("#movementLoadSavedBtn");
  await says(page, "#movementSavedSummary", "Loaded saved movement preset into the visible fields.");
  assert.equal(await typedIn("#movementSpeedScale"), "7.5");
  await page.click("#movementAutoApplySaved");
  await says(page, "#movementSavedSummary", "Movement preset saved. Auto apply is disabled.");
  assert.equal((await stored()).autoApplyOnStart, false);

  // The box says what the next start will do.
  const file = join(home.profile, SETTINGS);
  await rm(file);
  await mkdir(file);
  await page.click("#movementAutoApplySaved");
  await page.waitForSelector("#movementSavedSummary.bad");
  assert.ok(await page.$("#movementAutoApplySaved:not(:checked)"));
});

test("the infinite jump button speaks of whom it would reach", async () => {
  const isOn = (on: boolean) => says(page, "#infiniteJumpToggleBtn", `Infinite Jump: ${on ? "On" : "Off"}`);
  game.state.status = { infinite_jump: { enabled_local: false, count: 0 } };
  const goOn = await holdClock(page);
  await page.click("#infiniteJumpToggleBtn");
  await isOn(true);
  assert.deepEqual(lastSent("movement_infinite_jump_toggle"), { movement_scope: "others" });
  // The game's status is late.
  await readStatus(page);
  await isOn(true);
  await goOn();
  game.state.status = {};
  await readStatus(page);
  await page.select("#movementScope", "local");
  await isOn(false);
  game.state.infinite_jump.add("Alice");
  await readStatus(page);
  await isOn(true);
});

test("a teleport waits until the game has confirmed who is meant", async () => {
  await openPage(page, "Player Teleport");
  game.answerNext("refused", "set_target_player");
  await page.select("#targetSelect", "3|Dan");
  await says(page, "[data-named-player].bad", "The practice game was told to refuse this.");
  await page.click(button("movement_teleport_me_to_selected"));
  // What lies around him is not his either.
  for (const control of ['[data-loot-scope="selected"]', button("movement_pull_ground_loot")]) {
    await page.$eval(control, (control) => (control as HTMLElement).click());
  }
  await page.click('[data-movement-teleport-slot="1"]');
  await answered(page, "The game has not confirmed the named player.");
  for (const action of ["teleport_me_to_selected", "teleport_to_slot", "pull_ground_loot"]) {
    assert.deepEqual(sent(`movement_${action}`), []);
  }

  await page.select("#targetSelect", "1|Bob");
  await says(page, "[data-named-player].ok", "Named player: Bob");
  await says(page, "[data-names-selected]", "Bring Bob to you");
  await page.click(button("movement_teleport_me_to_selected"));
  await answered(page, "You are beside Bob.");
  // The slot between the two is empty.
  await page.click('[data-movement-teleport-slot="3"]');
  await answered(page, "Bob is beside Dan.");

  // Whoever is about to press it still means him when somebody joins.
  const { players } = game.state;
  await page.focus('[data-movement-teleport-slot="3"]');
  game.state.players = players.toSpliced(2, 0, { index: 2, name: "Eve" });
  await readStatus(page);
  // However long ago the first time was, he sees that something has come of this one.
  await page.evaluate(() => {
    const now = performance.now.bind(performance);
    performance.now = () => now() + 10_000;
  });
  await page.keyboard.press("Enter");
  await answered(page, "Bob is beside Dan. ×2");
  // Some games close the gap behind whoever leaves.
  await page.focus('[data-movement-teleport-slot="3"]');
  game.state.players = [...players.slice(0, 2), { index: 2, name: "Dan" }];
  await readStatus(page);
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), "To Dan");
  game.state.players = players;
  await readStatus(page);
});

test("ground loot goes by the distance or all at once, and the choice is kept", async () => {
  await openPage(page, "Ground Loot & Backpack Drops");
  const answer = (text: string) => answered(page, text);
  await page.click('[data-loot-scope="selected"]');
  await page.waitForSelector(".loot-around select:enabled");
  // Whoever has had a look at all of it has his distance back.
  for (const label of ["All", "150 m"]) {
    await page.click("#lootPullUnlimited");
    await says(page, "#lootPullRadiusValue", label);
  }
  await page.focus("#lootPullRadius");
  await page.keyboard.press("ArrowLeft");
  await says(page, "#lootPullRadiusValue", "140 m");
  await page.click(button("movement_pull_ground_loot"));
  await answer("2 item(s) pulled to you.");
  assert.deepEqual(lastSent("movement_pull_ground_loot"), {
    loot_radius_m: 140,
    loot_unlimited: false,
    loot_scope: "selected",
    target_player: "1|Bob",
  });

  // While he is asked, the game's own menu names another player: he means the loot around the one before.
  await page.click(button("movement_delete_ground_items"));
  await page.waitForSelector("#confirmDialog");
  game.state.selected_player = "Dan";
  await says(page, "[data-named-player].ok", "Named player: Dan");
  await page.click("#confirmDialog .primary");
  await answer("item(s) deleted.");
  const heard = game.requests
    .filter(({ path }) => path === "/action")
    .map(({ body }) => [body.action, (body.payload as { target_player?: string }).target_player]);
  // Afterwards, the game has its own choice back.
  const at = heard.map(([action]) => action).lastIndexOf("movement_delete_ground_items");
  assert.deepEqual(heard.slice(at - 1, at + 1), [
    ["set_target_player", "1|Bob"],
    ["movement_delete_ground_items", "1|Bob"],
  ]);

  await page.click("#lootPullUnlimited");
  await says(page, "#lootPullRadiusValue", "All");
  await page.click('[data-loot-scope="nonhost"]');
  // He has a preset, but has not asked to have it applied at each start.
  const file = join(home.profile, SETTINGS);
  await rm(file, { recursive: true });
  await writeFile(file, JSON.stringify({ version: 1, preset: { speedScale: "4" }, autoApplyOnStart: false }));
  const before = sent("movement_apply_all").length;
  await page.reload();
  await pastWelcome(page);
  await says(page, "#liveSummary", "3 players");
  assert.ok(await page.$("#lootPullRadius:disabled"));
  assert.ok(await page.$('[data-loot-scope="nonhost"].active'));
  await openPage(page, "Ground Loot & Backpack Drops");
  await page.click(button("movement_delete_ground_items"));
  await page.click("#confirmDialog .primary");
  await answer("12 item(s) deleted.");
  assert.equal(lastSent("movement_delete_ground_items").loot_radius_m, 0);
  assert.deepEqual(game.state.ground_loot, []);
  assert.equal(sent("movement_apply_all").length, before);
});

test("what is ticked during a game is applied there once, with the values that the player has changed", async () => {
  const file = join(home.profile, SETTINGS);
  await openPage(page, "Movement & Flight");
  await fill("#movementSpeedScale", "4");
  await page.click("#movementSavePresetBtn");
  await says(page, "#movementSavedSummary", "Saved current movement values as the movement preset.");
  await fill("#movementSpeedScale", "9");
  const before = sent("movement_apply_all").length + 1;
  game.state.status = { snapshot_ready: false };
  await readStatus(page);
  await page.click("#movementAutoApplySaved");
  await says(page, "#movementSavedSummary", "Movement preset saved. Auto apply is enabled.");
  await readStatus(page);
  assert.equal(sent("movement_apply_all").length, before - 1, "The game has not its whole picture yet");
  game.state.status = {};
  await says(page, "#movementSavedSummary", "Applied the saved movement preset after the game connected.");
  assert.equal(lastSent("movement_apply_all").movement_speed_scale, 9);
  // A reset is a change of his as well.
  for (const [speed, state] of [
    ["1.00", "disabled"],
    ["9", "enabled"],
  ] as const) {
    if (speed === "9") await fill("#movementSpeedScale", speed);
    else await page.click(button("movement_reset_all"));
    await page.click("#movementAutoApplySaved");
    await says(page, "#movementSavedSummary", `Movement preset saved. Auto apply is ${state}.`);
    assert.equal(JSON.parse(await readFile(file, "utf8")).preset.speedScale, speed);
  }
  game.state.players = game.state.players.slice(0, 2);
  await readStatus(page);
  await says(page, "#liveSummary", "2 players");
  assert.equal(sent("movement_apply_all").length, before);

  // To and fro: the game has been there all the time.
  for (let change = 0; change < 2; change++) {
    await changeLayout(page);
    await says(page, "#liveSummary", "2 players");
    await says(page, "#movementSavedSummary", "Saved movement preset loaded. Auto apply is enabled.");
  }
  assert.equal(sent("movement_apply_all").length, before);

  // Nor is it another one after a silence, as while a map loads. Until the page has read its menu, it says the same.
  await says(page, "#quickMenuStatus", "The Quick Menu is as in the game.");
  const takeBack = game.answerEvery("broken", "/status");
  await page.click("#statusBtn");
  await says(page, "#quickMenuStatus", "Connect to the game");
  takeBack();
  await says(page, "#quickMenuStatus", "The Quick Menu is as in the game.");
  await readStatus(page);
  assert.equal(sent("movement_apply_all").length, before);

  await game.stop();
  await says(page, "#quickMenuStatus", "Connect to the game");
  // The page may find the next one before the story goes on.
  game.answerEvery("refused", "movement_apply_all");
  game = await startPracticeGame(home);
  await says(page, "#movementSavedSummary", "Could not apply the saved movement preset.");
  assert.equal(sent("movement_apply_all").length, 1);
  // He had chosen himself before the page was loaded anew.
  assert.equal(lastSent("movement_apply_all").movement_scope, "all");
  assert.equal(await typedIn("#movementSpeedScale"), "9");
});
