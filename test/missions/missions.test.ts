import assert from "node:assert/strict";
import { before, test } from "node:test";
import type { Page } from "puppeteer-core";
import { missionNamed } from "../../practice/features/missions.ts";
import type { PracticeGame } from "../../practice/game.ts";
import {
  answered,
  asksBeforeClosing,
  missionsAreRead,
  openPage,
  pressOnceFree,
  readStatus,
  says,
} from "../page_steps.ts";
import { startSession } from "../session.ts";
import { until } from "../until.ts";

let page: Page;
let game: PracticeGame;

before(async () => {
  ({ page, game } = await startSession());
  await openPage(page, "Missions & Replay");
});

const sent = () =>
  game.requests
    .filter(({ body }) => String(body.action).startsWith("mission_"))
    .map(({ body }) => ({ action: String(body.action), payload: body.payload as Record<string, unknown> }));

const lastPayload = (action: string) => sent().findLast((command) => command.action === action)?.payload;

const press = (button: string) => pressOnceFree(page, button);

/** Where the mouse stays, whatever comes to stand there. */
async function placeOf(button: string) {
  const box = await (await page.waitForSelector(`${button}:enabled`))?.boundingBox();
  assert.ok(box);
  return [box.x + box.width / 2, box.y + box.height / 2] as const;
}

const reports = (text: string) => says(page, "#missionRun", text);

/** Has the page look at what has changed in the game. */
async function refresh(): Promise<void> {
  await missionsAreRead(page);
  await press("#missionPreviewBtn");
}

async function leaveStopped(scope: string, button = "#missionRunBtn", command = "mission_step") {
  await page.select("#missionScope", scope);
  const step = game.holdNext(command);
  await press(button);
  const endStep = await step;
  await press("#missionCancelBtn");
  endStep();
  await reports("Stopped. Everybody can move again.");
}

test("the mission that is being played is completed, and the named player accepts it", async () => {
  await says(page, "#missionPreviewList", "Glass Underfoot");
  await says(page, "#missionActionHint", "Check Allow changes to shared lobby progress");
  // From here on, he has allowed it.
  await page.click("#missionSharedAck");
  // While the game is silent, it is refused here. That pushes no other button under the pointer.
  const next = await placeOf("#missionObjectiveBtn");
  const speakAgain = game.answerEvery("broken", "/status");
  await readStatus(page);
  await press("#missionRunBtn");
  await reports("The game is not connected.");
  assert.deepEqual(await placeOf("#missionObjectiveBtn"), next);
  speakAgain();
  await readStatus(page);
  game.answerNext("refused", "mission_start");
  await press("#missionRunBtn");
  await reports("told to refuse");
  assert.equal(lastPayload("mission_start")?.target_scope, "local");
  assert.ok(!("target_player" in (lastPayload("mission_start") ?? {})));

  await openPage(page, "Players & Targets");
  await page.select("#targetSelect", "2|Cara");
  await says(page, "[data-named-player].ok", "Cara");
  await openPage(page, "Missions & Replay");
  await says(page, "#missionTarget", "Cara");
  await press("#missionObjectiveBtn");
  await reports("is done.");

  // Whoever clicks on and on does not complete what he has never seen.
  await page.mouse.click(...(await placeOf("#missionObjectiveBtn")), { clickCount: 2 });
  const place = await placeOf("#missionRunBtn");
  const starts = () => sent().filter(({ action }) => action === "mission_start").length;
  const before = starts();
  const clickOn = async () => {
    for (let clicks = 0; clicks < 5; clicks++) await page.mouse.click(...place);
  };
  await clickOn();
  await reports("1 / 1 missions verified in this lobby.");
  assert.equal(lastPayload("mission_start")?.target_player, "2|Cara");
  await says(page, "#missionRunDetails", "Glass Underfoot");
  await says(page, "#missionPreviewList", "The Weathervane");
  await says(page, "#missionActionHint", "Refresh to detect the tracked mission");
  await clickOn();
  assert.equal(starts(), before + 1);
  assert.equal(sent().filter(({ action }) => action === "mission_objective_complete").length, 1);
});

test("a long run shows how far it is, is stopped between two steps, goes on, and says what was left", async () => {
  await page.select("#missionScope", "all");
  await says(page, "#missionPreviewSummary", "63 catalog entries");
  await says(page, "#missionFate", "51 missions are completed for the whole lobby.");
  await press("#missionRunBtn");
  // Cara, who was to accept them, leaves before the player has answered. The page need not have heard of it.
  const before = [...game.state.players];
  game.state.players.splice(2, 1);
  await page.locator("#confirmDialog .primary").click();
  await reports("Not sent: the party has changed meanwhile.");
  game.state.players = before;
  await readStatus(page);

  await page.select("#missionScope", "all");
  game.answerAfter(20);
  await press("#missionRunBtn");
  await page.locator("#confirmDialog .primary").click();
  await page.waitForFunction(() =>
    /[1-9]\d* \/ 53 missions verified/.test(document.querySelector("#missionRun")?.textContent ?? ""),
  );
  const step = game.holdNext("mission_step");
  const place = await placeOf("#missionCancelBtn");
  const endStep = await step;
  await asksBeforeClosing(page);
  await page.mouse.click(...place);
  await reports("Everybody gets back to where he stood.");
  // The game is still at it: it can be told once more.
  await page.waitForSelector("#missionCancelBtn:enabled");
  endStep();
  await reports("Stopped. Everybody can move again.");
  await page.waitForSelector("#missionResumeBtn", { visible: true });
  await page.mouse.click(...place);
  assert.equal(lastPayload("mission_resume"), undefined);

  // Only what the run asks comes after it.
  await missionsAreRead(page);
  // The answer to the first step gets lost, although the game has done it.
  game.answerNext("garbled", "mission_step");
  game.answerAfter(0);
  await press("#missionResumeBtn");
  await reports("keeping this run's progress");
  await reports("Run finished with unavailable entries: 50 missions verified in this lobby.");
  await says(page, "#missionRunDetails", "players without access: Dan");
  await says(page, "#missionUnavailableList", "Back to Work, Part 2");
  // Whatever the player turns to, the run's result still says so.
  await page.select("#missionScope", "challenge_credit");
  await says(page, "#missionPreviewList", "credit");
  await says(page, "#missionUnavailableList", "Back to Work, Part 2");
  const actions = sent().map(({ action }) => action);
  const resumed = actions.lastIndexOf("mission_resume");
  assert.deepEqual(actions.slice(resumed + 1, resumed + 4), [
    "mission_step",
    "mission_status",
    "mission_step",
  ]);
});

test("whoever completes one mission after the other means the next one alone, and allows it once", async () => {
  const include = "#missionResetCompleted";
  await page.select("#missionScope", "named");
  const height = await page.$eval("#missionScope", (list) => list.getBoundingClientRect().height);
  assert.ok(height < 60, `the list of missions has the room, and not what is folded above it: ${height}`);
  // Whoever has scrolled down reads what he asks for next from its top.
  await says(page, "#missionNames", "Lights Out in Block Nine");
  await page.$eval("#missionNames", (list) => list.scrollTo(0, list.scrollHeight));
  await says(page, "#missionNames", "Wanted: The Tinker");
  await page.select("#missionSort", "name");
  await says(page, "[data-mission]", "A Bridge Too Short");
  for (const count of [1, 0, 1]) {
    await page.locator("[data-mission]").click();
    await says(page, "#missionSelectionCount", `${count} selected`);
  }
  await page.waitForSelector("#missionFacts span");
  await page.locator("#missionClearSelection").click();
  await says(page, "#missionSelectionCount", "0 selected");
  // Nor is it what a run would complete.
  await says(page, "#missionTitle", "Choose a mission");
  // Nor does it complete what he has only thought of playing again.
  await page.click("[data-mission-view=practice]");
  await page.locator("[data-mission]").click();
  await page.click("[data-mission-view=complete]");
  await page.locator("[data-mission][aria-pressed=false]").click();
  await says(page, "#missionSelectionCount", "; 1 selected.");
  await page.locator("#missionClearSelection").click();
  await page.type("#missionNameSearch", "mill");
  await says(page, "[data-mission]", "The Quiet Mill");
  await page.locator("[data-mission]").click();
  // A look at the replays changes nothing of that.
  for (const view of ["practice", "complete"]) await page.click(`[data-mission-view=${view}]`);
  // Whoever looks for another one keeps it, and what he has typed.
  await page.select("#missionTypeFilter", "Side mission");
  await says(
    page,
    "#missionSelectionCount",
    "0 of 63 shown; 1 selected (1 hidden by filters — still selected)",
  );
  await page.select("#missionTypeFilter", "all");
  await page.locator("#missionNameSearch").fill("driftwood");
  await says(page, "[data-mission]", "Driftwood");
  await page.locator("[data-mission]").click();
  await says(page, "#missionTitle", "2 missions");
  await page.locator(include).click();
  const completeBoth = async () => {
    await press("#missionRunBtn");
    await reports("2 / 2 missions verified in this lobby.");
    // What can be ticked moves down once the run needs less room.
    await page.waitForSelector("#missionCancelBtn", { hidden: true });
  };
  await completeBoth();
  assert.equal(lastPayload("mission_start")?.reset_completed, true);
  await page.locator("#missionNameSearch").fill("glass");
  await says(page, "[data-mission]", "Glass Underfoot");
  await page.locator("[data-mission]").click();
  await says(page, "#missionSelectionCount", "1 selected.");
  // Nor has anything come of that one yet.
  await page.waitForSelector("#missionRun", { hidden: true });
  // What is completed is no fault of anybody's.
  await page.waitForSelector("#missionPreviewList .quiet::-p-text(host reset required)", { visible: true });
  await page.locator("#missionNameSearch").fill("driftwood");
  await says(page, "[data-mission]", "Driftwood");
  await page.locator("[data-mission]").click();
  await completeBoth();
  // Whoever takes one out still means the other.
  for (const count of [1, 2]) {
    await page.locator("[data-mission]").click();
    await says(page, "#missionSelectionCount", `${count} selected`);
  }

  // Of two that follow each other, a run can only complete the first: the next one is for the other alone.
  await page.locator("#missionClearSelection").click();
  const names = ["Mission_Main_Cowbell4", "Mission_Main_Cowbell5"];
  for (const name of names) game.state.missions.progress.delete(name);
  await page.locator("#missionNameSearch").fill("");
  // What is completed again for the guests is done as well.
  await page.select("#missionStateFilter", "completed");
  await page.locator("[data-mission]").click();
  await page.select("#missionStateFilter", "not_started");
  await press("#missionPreviewBtn");
  for (const name of names) await page.locator(`[data-mission=${name}]`).click();
  await says(page, "#missionTitle", "3 missions");
  for (const state of ["Available", "Completed"]) {
    await press("#missionRunBtn");
    await press("#missionPreviewBtn");
    await says(page, "#missionTitle", "Last Bell");
    await says(page, "#missionFacts", state);
  }

  // Nobody is asked for it here.
  await page.waitForSelector(`${include}:checked`);
  await page.select("#missionScope", "map_locations");
  await page.waitForSelector("#missionResetOption", { hidden: true });
  await press("#missionRunBtn");
  const second = () => lastPayload("mission_start");
  await until("the game heard of the second run", () => second()?.scope === "map_locations");
  assert.equal(second()?.reset_completed, false);
  await page.select("#missionStateFilter", "all");
  await page.$eval("#missionNameSearch", (field) => {
    (field as HTMLInputElement).value = "";
  });
});

test("a mission is played again from an objective, and a replay can be given up", async () => {
  await page.click("[data-mission-view=practice]");
  await says(page, "#missionSelectionCount", "21 of 63 shown");
  await page.select("#missionCampaignFilter", "cowbell");
  await says(page, "#missionSelectionCount", "6 of 63 shown");
  // One of no campaign is found among all missions alone.
  await page.type("#missionNameSearch", "hot soup");
  await says(page, "#missionSelectionCount", "0 of 63 shown");
  await page.select("#missionCampaignFilter", "all");
  await says(page, "#missionSelectionCount", "1 of 63 shown");
  await page.select("#missionCampaignFilter", "story");
  await page.locator("#missionNameSearch").fill("mill");
  await says(page, "#missionSelectionCount", "1 of 63 shown");
  await page.locator("[data-mission]").click();
  // Two buttons go back to what was done in the first story.
  for (const line of ["#missionLastAdvanced", "#missionLastObjective"]) {
    await says(page, line, "Glass Underfoot");
  }
  // Whichever way to replay is chosen, what becomes of these is in sight.
  await page.locator("summary ::-p-text(Advanced)").click();
  await press("#missionDlcBtn");
  await says(page, "#missionDlcList", "Not on the account of Dan.");
  game.state.missions.without = {};
  await press("#missionDlcBtn");
  await answered(page, "Check lobby DLC access Done.");
  game.answerNext("refused", "mission_start");
  const tools = {
    missionResetAllBtn: "told to refuse",
    missionReopenBtn: "1 mission can be played again.",
    missionReplayObjectiveBtn: '" can be played again.',
    missionRestartLastBtn: "1 mission can be played again.",
  };
  for (const [button, outcome] of Object.entries(tools)) {
    await press(`#${button}`);
    if (button === "missionResetAllBtn") await page.locator("#confirmDialog .primary").click();
    await answered(page, outcome);
  }
  assert.ok(sent().some(({ payload }) => payload?.mode === "reset_completed"));
  await press("#missionStatusBtn");
  await answered(page, "Refresh run status 1 mission can be played again.");
  await press("#missionObjectiveStatusBtn");
  await answered(page, 'Check last objective "');

  // Until the page tells what was advanced elsewhere, its button reopens what still stands beside it.
  const { mission_jobs: jobs } = game.state;
  const reopened = lastPayload("mission_start");
  Object.assign(jobs.mission_objective ?? {}, { id: "elsewhere", mission: "Mission_Main_Grasslands2" });
  await missionsAreRead(page);
  const asked = game.holdNext("mission_practice_status");
  await press("#missionPreviewBtn");
  const tell = await asked;
  game.answerNext("refused", "mission_start");
  await press("#missionRestartLastBtn");
  await until("the game has heard of it", () => lastPayload("mission_start") !== reopened);
  assert.deepEqual(lastPayload("mission_start")?.missions, reopened?.missions);
  tell();
  await says(page, "#missionLastAdvanced", "The Quiet Mill");

  await page.select("#missionReplayMethod", "live");
  await page.select("#missionPracticeSelect", "1");
  await says(page, "#missionFate", "The Quiet Mill starts again from this objective.");
  // An answer that gets lost does not lead back to the beginning.
  const answerAll = game.answerEvery("broken", "mission_practice_preview");
  await press("#missionPreviewBtn");
  await says(page, "#missionFate", "The Quiet Mill starts again from its beginning.");
  answerAll();
  await says(page, "#missionFate", "The Quiet Mill starts again from this objective.");
  await press("#missionPracticeBtn");
  await reports('"The Quiet Mill" can be played.');
  assert.equal(lastPayload("mission_practice_start")?.checkpoint, 1);
  assert.equal(game.state.missions.progress.get("Mission_Main_Grasslands2"), 1);

  const step = game.holdNext("mission_practice_step");
  await press("#missionPracticeBtn");
  const goOn = await step;
  await press("#missionCancelBtn");
  await reports("The replay was stopped.");
  goOn();
  const nextStep = game.holdNext("mission_practice_step");
  await press("#missionPracticeBtn");
  const endStep = await nextStep;

  // The game has not heard of the stop, so the replay can go on.
  game.answerNext("broken", "mission_practice_cancel");
  await press("#missionCancelBtn");
  await reports("Replay stop not confirmed");
  endStep();
  // Where nobody knows how it stands, no other one begins.
  const starts = () => sent().filter(({ action }) => action === "mission_practice_start").length;
  const before = starts();
  const answerAgain = game.answerEvery("broken", "mission_practice_status");
  await press("#missionPracticeBtn");
  await reports("Replay setup result unconfirmed");
  await missionsAreRead(page);
  assert.equal(starts(), before);
  answerAgain();
  await press("#missionPracticeBtn");
  await reports('"The Quiet Mill" can be played.');

  // Somebody has begun another one meanwhile: the player has to see it before he goes on with it.
  assert.ok(jobs.mission_practice);
  const message = "Another mission is being prepared.";
  await missionsAreRead(page);
  // Right before the click: the page may not have heard of it.
  Object.assign(jobs.mission_practice, { id: "other", state: "running", index: 0, message });
  await press("#missionPracticeBtn");
  await reports(message);
  await says(page, "#missionPracticeBtn", "Continue replay setup");
  await missionsAreRead(page);
  assert.notEqual(lastPayload("mission_practice_step")?.job_id, "other");
  await press("#missionCancelBtn");
  await reports("The replay was stopped.");

  // A page that was loaded anew has the other method chosen.
  await page.select("#missionReplayMethod", "save");
  Object.assign(jobs.mission_practice, { id: "halted", state: "stopped", message: "The setup has halted." });
  await refresh();
  await reports("The setup has halted.");
  await says(page, "#missionPracticeBtn", "Start save-backed replay");
  Object.assign(jobs.mission_practice, { id: "left", state: "running" });
  await refresh();
  await says(page, "#missionPracticeBtn", "Continue replay setup");
  await press("#missionCancelBtn");
  await reports("The replay was stopped.");

  // Whoever goes on with one that has ended elsewhere has not asked for the next.
  Object.assign(jobs.mission_practice, { id: "ended", state: "running" });
  await refresh();
  await says(page, "#missionPracticeBtn", "Continue replay setup");
  const tellLate = await game.holdNext("mission_status");
  Object.assign(jobs.mission_practice, { state: "completed", message: "It was prepared elsewhere." });
  const begun = starts();
  await press("#missionPracticeBtn");
  await reports("It was prepared elsewhere.");
  assert.equal(starts(), begun);
  tellLate();

  // The button says what it does, whichever run he has looked at since.
  Object.assign(jobs.mission_practice, { id: "last", state: "running", index: 0 });
  await refresh();
  await says(page, "#missionPracticeBtn", "Continue replay setup");
  await press("#missionStatusBtn");
  await says(page, "#missionOutput", "can be played again.");
  await press("#missionPracticeBtn");
  await reports('"The Quiet Mill" can be played.');
});

test("below the result of a replay, an older run names itself, and goes on only once it is looked at", async () => {
  await page.click("[data-mission-view=complete]");
  // That the last mission can be played is no word on what is completed here.
  await page.waitForFunction(() => !document.querySelector("#missionOutput")?.textContent);
  await leaveStopped("travel_stations");
  await press("#missionCloseBtn");
  await reports("The run is closed.");
  await leaveStopped("challenge_credit");
  await says(page, "#missionRunName", "credit for");

  // Whoever stops it while the page still asks how it stands does not see it go on.
  Object.assign(game.state.mission_jobs.mission ?? {}, { completion_context: { placement: {} } });
  await refresh();
  await says(page, "#missionCancelBtn", "Restore player movement");
  const asked = game.holdNext("mission_status");
  await press("#missionResumeBtn");
  const tell = await asked;
  await press("#missionCancelBtn");
  await reports("Everybody gets back to where he stood.");
  tell();
  await reports("Stopped. Everybody can move again.");

  await page.click("[data-mission-view=practice]");
  await press("#missionPracticeBtn");
  await reports('"The Quiet Mill" can be played.');
  await says(page, "#missionOpenRuns", "credit for");
  await page.waitForSelector("#missionResumeBtn", { hidden: true });
  await page.click("#missionOpenRuns button");
  await reports("Stopped. Everybody can move again.");
  await press("#missionRecoverBtn");
  await reports("2 entries are completed.");
});

test("an objective that was stopped goes on once it is repaired", async () => {
  await page.click("[data-mission-view=complete]");
  await leaveStopped("current", "#missionObjectiveBtn", "mission_objective_step");
  await press("#missionRecoverBtn");
  await reports("is done.");
});

test("of the objectives of a bounty, the one that is chosen is completed", async () => {
  await page.select("#missionScope", "bounty");
  await says(page, "#missionObjectiveSelect", "Clear the yard");
  await says(page, "#missionObjectiveNote", "An objective brings those before it along.");
  // Whichever was chosen for the mission before it.
  assert.equal(await page.$eval("#missionObjectiveSelect", (list) => (list as HTMLSelectElement).value), "0");
  await page.select("#missionObjectiveSelect", "1");
  await press("#missionObjectiveBtn");
  await reports('"Clear the yard" is done.');
});

test("a game that comes back tells which mission is being played by then", async () => {
  await page.click("[data-mission-view=complete]");
  const takeBack = game.answerEvery("refused", "mission_objective_preview");
  await page.select("#missionScope", "current");
  await says(page, "#missionTitle", "The Quiet Mill");
  await says(page, "#missionObjectiveNote", "told to refuse");
  takeBack();
  const skip = "#dialogueSkipToggle";
  game.answerNext("unknown", "quick_menu_action");
  await page.$eval(skip, (button) => (button as HTMLElement).click());
  await says(page, "#dialogueSkipNote", "The game mod does not know this yet.");
  await page.$eval(skip, (button) => (button as HTMLElement).click());
  await says(page, skip, "Dialogue skip: on");
  // It may have been switched in the game.
  game.state.dialogue_skip = false;
  await page.$eval("#dialogueSkipStatus", (button) => (button as HTMLElement).click());
  await says(page, skip, "Dialogue skip: off");
  await page.$eval(skip, (button) => (button as HTMLElement).click());
  await says(page, skip, "Dialogue skip: on");
  const openGame = game.answerEvery("broken", "/status");
  await says(page, "#liveSummary", "Game not connected");
  game.state.dialogue_skip = false;
  const { tracked } = game.state.missions;
  tracked.current = tracked.bounty;
  // He is playing by then, and has put the window away.
  const isAway = (hidden: boolean) =>
    page.evaluate(
      (value) => Object.defineProperty(document, "hidden", { configurable: true, value }),
      hidden,
    );
  await isAway(true);
  openGame();
  await readStatus(page);
  await says(page, "#liveSummary", "4 players");
  await isAway(false);
  await says(page, "#missionTitle", missionNamed(tracked.bounty).title);
  await says(page, skip, "Dialogue skip: off");
});

test("what the game could not hear for a moment is asked again", async () => {
  await openPage(page, "Home");
  const takeBack = game.answerEvery("broken", "/bridge-info");
  await openPage(page, "Missions & Replay");
  await says(page, "#missionPreviewSummary", "The game is not connected");
  takeBack();
  await says(page, "#missionTitle", missionNamed(game.state.missions.tracked.bounty).title);
});

test("a game that was still loading tells of the missions once it has loaded", async () => {
  const takeBack = game.answerEvery("refused", "mission_preview");
  game.state.status = { snapshot_ready: false };
  await says(page, "#missionPreviewSummary", "told to refuse");
  takeBack();
  game.state.status = {};
  await says(page, "#missionTitle", missionNamed(game.state.missions.tracked.bounty).title);
});

test("a mod that is too old for the missions says so, and is not asked with each status", async () => {
  const takeBack = game.answerEvery("unknown", "mission_preview");
  await page.click("#missionPreviewBtn");
  await says(page, "#missionPreviewSummary", "The game mod does not know this yet");
  const asked = () => sent().filter(({ action }) => action === "mission_preview").length;
  const before = asked();
  await readStatus(page);
  // Until the game has answered, the page would say that it reads.
  await says(page, "#missionActionHint", "Choose a mission");
  assert.equal(asked(), before);
  takeBack();
});

test("dialogue skip is shown as a click has left it, also where the game puts off what the page has asked", async () => {
  await openPage(page, "Credits");
  game.state.dialogue_skip = true;
  game.answerNext("queued", "quick_menu_action");
  const [tellFirst] = await Promise.all([
    game.holdNext("/action_result"),
    openPage(page, "Missions & Replay"),
  ]);
  await page.$eval("#dialogueSkipToggle", (toggle) => (toggle as HTMLElement).click());
  await until("the click has switched it off", () => !game.state.dialogue_skip);
  tellFirst();
  await readStatus(page);
  await says(page, "#dialogueSkipToggle", "Dialogue skip: off");
});

test("the finder leads into the view that has the control, and the application can begin here", async () => {
  await openPage(page, "Home");
  await page.type("#appFinderInput", "Reopen selected mission");
  await page.keyboard.press("Enter");
  await page.waitForSelector("#missionReopenBtn", { visible: true });

  const address = page.url();
  game.state.dialogue_skip = true;
  await page.goto(`${address}?missionsReview=1&nosplash=1`);
  await page.waitForSelector("#missionRunBtn", { visible: true });
  await says(page, "#missionPreviewList", "In progress");
  await says(page, "#dialogueSkipToggle", "Dialogue skip: on");
  await page.goto(address);
});
