import assert from "node:assert/strict";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { after, before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { decryptSave } from "../app/features/save_files/host/index.ts";
import { saveOfText } from "../practice/character_save.ts";
import { type PracticeGame, startPracticeGame } from "../practice/game.ts";
import { writePracticeSaves } from "../practice/saves.ts";
import { newHome, startApplication } from "./application.ts";
import { notOnWindows } from "./not_on_windows.ts";
import { answered, missionsAreRead, openPage, pastWelcome, pressOnceFree, says } from "./page_steps.ts";
import { processesOf } from "./processes.ts";
import { until } from "./until.ts";
import { programsWithoutPython } from "./without_python.ts";

let page: Page;
let game: PracticeGame;
let startGame: () => Promise<void>;
let saves: Awaited<ReturnType<typeof writePracticeSaves>>;
let original: Buffer;
let profile: string;
let folder: string;

before(async () => {
  const home = await newHome();
  ({ profile, folder } = home);
  Object.assign(home.env, { PATH: `${folder}${delimiter}${programsWithoutPython()}` });
  saves = await writePracticeSaves(join(home.folder, "Documents"));
  original = await readFile(saves.alice);
  await rename(saves.folder, join(folder, "open"));
  await mkdir(saves.folder);
  await writeFile(saves.alice, "as the game writes it");
  process.env.ZORV_SAVE_ROOT = saves.root;
  startGame = async () => {
    game = await startPracticeGame({ endpointFile: home.endpointFile, saves, party: ["Alice", "Bob"] });
  };
  await startGame();
  ({ page } = await startApplication(home));
  // The host may be busy at the start: what asks again and again does so before the first answer.
  await page.evaluateOnNewDocument(() => {
    const { setInterval } = window;
    window.setInterval = ((run: () => void, pause: number) => {
      run();
      return setInterval(run, pause);
    }) as typeof setInterval;
  });
  await page.reload();
  await pastWelcome(page);
  await says(page, "#liveSummary", "2 players");
  await openPage(page, "Missions & Replay");
  await page.click("[data-mission-view=practice]");
  await until("the item tools start with the view that needs them", async () =>
    (await processesOf(home, "python.js")).at(0),
  );
});

after(() => game.stop());

const press = (button: string) => pressOnceFree(page, button);
const runSays = (text: string) => says(page, "#missionSaveReplayOutput", text);

/** Does not wait for the host's own next step. */
async function finish(): Promise<void> {
  await until("the replay has run", () =>
    page.$eval("#missionSaveReplayCheck", async (button) => {
      (button as HTMLElement).click();
      // A click waits for two answers, and the next one takes their place: it comes after them.
      for (let answers = 0; answers < 2; answers++) await zorv.saveReplay("status");
      return (button as HTMLElement).hidden;
    }),
  );
}

test("where the game's saves can't be opened, missions are replayed live; the other way says so before the game hears of it", async () => {
  await page.waitForSelector("#missionReplayMethod option[value=live]:checked");
  await page.select("#missionReplayMethod", "save");
  const guests = game.state.players.splice(1);
  await page.click("[data-mission]");
  await page.click("#missionSharedAck");
  await press("#missionPracticeBtn");
  await answered(page, 'Choose "Live reset" as the replay method.');
  assert.ok(!game.requests.some(({ body }) => String(body?.action).startsWith("mission_save_replay")));

  game.state.players.push(...guests);
  await rm(saves.folder, { recursive: true });
  await rename(join(folder, "open"), saves.folder);
  await page.click("[data-mission-view=complete]");
  await page.click("#missionClearSelection");
  await page.click("[data-mission-view=practice]");
});

test("what a player clicks next stays where it is while the game tells of the mission", async () => {
  const places = () =>
    page.$$eval("#missionPracticeSelect, #missionSharedAck, #missionPracticeBtn", (controls) =>
      controls.map((control) => (control as HTMLElement).offsetTop),
    );
  const before = await places();
  await page.click("[data-mission]");
  await page.waitForSelector("#missionPracticeSelect:enabled");
  assert.deepEqual(await places(), before);
});

test("without the game no replay begins, which only the game could end", async () => {
  await game.stop();
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "Game not connected");
  await page.click("#statusFound");
  await press("#missionPracticeBtn");
  await answered(page, "The game is not connected. Start Borderlands 4");
  await startGame();
  await says(page, "#liveSummary", "2 players");
  assert.ok(await page.$("#missionSaveReplayControls[hidden]"));
});

test("a replay that the game refuses says why until it is stopped", async () => {
  await says(page, "#missionReplayGuests", "Still there: Bob");
  assert.ok(await page.$("#missionPracticeBtn:disabled"));
  game.state.players.pop();
  game.answerNext("refused", "mission_save_replay_begin");
  await page.select("#missionPracticeSelect", "1");
  // This holds until a replay has been made with it.
  await page.select("#missionReplayFog", "clear");
  await press("#missionPracticeBtn");
  await runSays("The practice game was told to refuse this.");
  const asked = game.requests.findLast(({ body }) => body.action === "mission_save_replay_begin");
  assert.match(JSON.stringify(asked?.body), /"checkpoint":1/);
  await press("#missionSaveReplayCheck");
  await page.click("[data-mission-view=complete]");
  await says(page, "#missionReplayLock", "told to refuse this. Save-backed replay setup is open.");
  assert.ok(await page.$("#missionRunBtn:disabled"));
  await press("#missionReplayLockStop");
  await answered(page, "Replay stopped.");
  await page.waitForSelector("#missionReplayLock", { hidden: true });

  // A phone begins one while the player is still asked: missions would be completed for the character of the replay.
  await page.select("#missionScope", "all");
  await press("#missionRunBtn");
  await page.waitForSelector("#confirmDialog .primary");
  game.answerNext("refused", "mission_save_replay_begin");
  await page.evaluate(() =>
    zorv.saveReplay("start", {
      mission: "Mission_Main_Beach",
      checkpoint: 0,
      acknowledge_shared_progress: true,
    }),
  );
  await page.waitForSelector("#missionReplayLock:not([hidden])");
  await page.click("#confirmDialog .primary");
  await says(page, "#missionRun", "A mission replay is being prepared.");
  assert.ok(!game.requests.some(({ body }) => body?.action === "mission_start"));
  await press("#missionReplayLockStop");
  await page.waitForSelector("#missionReplayLock", { hidden: true });
});

test("a run that the game is still at keeps its character", async () => {
  const { mission_jobs: jobs } = game.state;
  const run = { id: "elsewhere", ok: true, state: "running", index: 0, players: ["Alice"] };
  // Whoever turns to a view while the page reads has nothing read anew.
  await missionsAreRead(page);
  jobs.mission = run;
  await page.click("[data-mission-view=practice]");
  await says(page, "#missionActionHint", "A run is still open below.");
  assert.ok(await page.$("#missionPracticeBtn:disabled"));
  delete jobs.mission;
  // This one has its own view, into which he need not look.
  jobs.full_progress = run;
  await press("#missionPreviewBtn");
  await says(page, "#missionActionHint", 'A run is still open in "Full game".');
  delete jobs.full_progress;
  await press("#missionPreviewBtn");
  await page.waitForSelector("#missionPracticeBtn:enabled");
});

test("nothing else begins while the game still has to answer whoever was first", async () => {
  for (const start of ["mission_save_replay_begin", "full_progress_start"])
    game.answerEvery("refused", start);
  const beginning = game.holdNext("mission_save_replay_begin");
  await press("#missionPracticeBtn");
  const refuseReplay = await beginning;
  // What came of earlier runs would be taken for what comes of this one.
  await page.waitForSelector("#missionRun", { hidden: true });
  await page.click("[data-mission-view=full]");
  await says(page, "#fullProgressHint", "A mission replay is being prepared.");
  await says(page, "#missionReplayLock:not([hidden])", "Mission completion and Full game are paused");
  refuseReplay();
  await press("#missionReplayLockStop");
  await page.waitForSelector("#missionReplayLock", { hidden: true });

  await press("#fullProgressPreview");
  await page.click("#fullProgressAck");
  const starting = game.holdNext("full_progress_start");
  await press("#fullProgressStart");
  const refuseRun = await starting;
  await page.click("[data-mission-view=practice]");
  await says(page, "#missionActionHint", 'A run is still open in "Full game".');
  assert.ok(await page.$("#missionPracticeBtn:disabled"));
  refuseRun();
  await page.waitForSelector("#missionPracticeBtn:enabled");
});

const saveIn = (bytes: Buffer) => saveOfText(new TextDecoder().decode(decryptSave(bytes, saves.account)));

test("a mission is replayed by way of the save, which can be put back", async () => {
  await page.locator("summary ::-p-text(Advanced)").click();
  await press("#missionPracticeBtn");
  await runSays("Reloading the character automatically…");
  await finish();
  await runSays("Saved mission state loaded using the game’s respawn point.");
  assert.equal(await page.$eval("#missionReplayFog", (list) => (list as HTMLSelectElement).value), "leave");
  const [before, replayed] = [saveIn(original), saveIn(await readFile(saves.alice))];
  assert.deepEqual(replayed.state, before.state);
  assert.match(Object.values(replayed.map_fog).join(""), /^(\w)\1+$/);

  await press("#missionSaveReplayRestore");
  await answered(page, "Choose another existing character before restoring the pre-replay save");
  await press("#missionSaveReplayPicker");
  await answered(page, "Choose a character in the game.");
  await until("a character is chosen", () => game.state.character);
  const played = await readFile(saves.alice);
  await press("#missionSaveReplayRestore");
  await runSays("The pre-replay backup is restored.");
  assert.deepEqual(await readFile(saves.alice), original);

  // The one that it has replaced is there as well, and comes back only if it is chosen.
  await says(page, "#missionBackupSelect", "a restored backup");
  const ids = await page.$$eval("#missionBackupSelect option", (all) => all.map(({ value }) => value));
  await page.select("#missionBackupSelect", ids[0] ?? "");
  await press("#missionSaveReplayRestore");
  await until("it is back", async () => played.equals(await readFile(saves.alice)));
});

test("the folder with the backups opens", { skip: notOnWindows.scripts }, async () => {
  const opened = join(folder, "opened");
  await writeFile(join(folder, "xdg-open"), `#!/bin/sh\nprintf '%s' "$1" > '${opened}'\n`, { mode: 0o755 });
  await press("#missionSaveReplayBackup");
  await answered(page, "Done.");
  assert.equal(await readFile(opened, "utf8"), join(profile, "mission-replay"));
});

test("the player keeps moments of a mission, and comes back to the one that he chooses", async () => {
  await page.type("#missionBookmarkName", "Before the gate");
  const saving = game.holdNext("mission_save_replay_capture");
  await press("#missionBookmarkSave");
  const save = await saving;
  // Whoever types fast is at the next name by then.
  await page.type("#missionBookmarkName", "Behind it");
  save();
  await says(page, "#missionBookmarkSelect", "Before the gate");
  await press("#missionBookmarkSave");
  await says(page, "#missionBookmarkSelect", "Behind it");
  await says(page, "#missionBookmarkOutput", "Bookmark saved with your exact position");
  // What is kept next needs another name.
  await press("#missionBookmarkSave");
  await says(page, "#missionBookmarkOutput", "Name this bookmark");
  await press("#missionBookmarkRefresh");
  await says(page, "#missionBookmarkOutput", "Bookmarks refreshed.");
  const ids = await page.$$eval("#missionBookmarkSelect option", (all) => all.map(({ value }) => value));
  await page.select("#missionBookmarkSelect", ids[1] ?? "");
  await press("#missionBookmarkReplay");
  await runSays("Reloading the character automatically…");
  const run = await readFile(join(profile, "mission-replay", "active.json"), "utf8");
  assert.match(run, /"Before the gate"/);
  // While the game loads, it has not heard that; by the time that the player would read so, it is there again.
  game.answerNext("refused", "mission_save_replay_close");
  await press("#missionSaveReplayStop");
  await runSays("Replay stopped.");
  await press("#missionBookmarkReplay");
  await runSays("Reloading the character automatically…");
  const place = () => page.$eval("#missionSaveReplayStop", (button) => button.getBoundingClientRect().top);
  const before = await place();
  await game.stop();
  await page.click("#statusBtn");
  await says(page, "#liveSummary", "Game not connected");
  // What Status has found lies over the page.
  await page.click("#statusFound");
  // However much there is to tell of it, what ends it stays where the player has seen it.
  await runSays("Game bridge unavailable");
  assert.equal(await place(), before);
  await press("#missionSaveReplayStop");
  await answered(page, "The game is not connected. Start Borderlands 4");
});
