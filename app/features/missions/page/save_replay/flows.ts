/** What the buttons of the replay by way of the save do. The host moves the run on, which is only followed here. */

import { answerTo, toldProblem } from "../../../../page/actions/answers.ts";
import { gameProblem, isGameThere } from "../../../../page/actions/command.ts";
import { getValue } from "../../../../page/controls/fields.ts";
import { setLine } from "../../../../page/controls/lines.ts";
import { setRows } from "../../../../page/controls/list_rows.ts";
import { markUsed } from "../../../../page/controls/list_selection.ts";
import { ZorvTranslateUi } from "../../../../page/language/page_translator.ts";
import { newestAnswers } from "../../../../page/newest_answer.ts";
import { messageOf } from "../../../../shared/errors.ts";
import type {
  ReplayBackup,
  ReplayBookmarkSummary,
  ReplayStatus,
  SaveReplayReply,
} from "../../../mission_replay/shared/index.ts";
import { drawPanel } from "../draw_panel.ts";
import { drawFullProgress } from "../full_progress/index.ts";
import { chooseReplayMethod, missionTools, panelState } from "../panel_state.ts";
import { refresh } from "../refresh.ts";
import { replayEls, saveReplay } from "./panel.ts";

/** What a click has brought about is read after it: an older status must not take its place. */
const statuses = newestAnswers();

export async function readReplay(): Promise<void> {
  const reply = await statuses.wait(zorv.saveReplay("status").catch(failed));
  if (!reply) return;
  const { replayStatus: before } = saveReplay;
  const { ok, state, active = false, message = "" } = reply;
  // What says nothing of the run does not end it.
  const status: ReplayStatus =
    state === undefined ? { ...before, ok, message } : { ...reply, state, active, message };
  if (JSON.stringify(status) === JSON.stringify(before)) return;
  saveReplay.replayStatus = status;
  if (status.onlyLive && !before.onlyLive) chooseReplayMethod("live");
  drawLocked();
  // This is good for one replay: out of sight, it would hide what has been discovered since.
  if (before.active && status.state === "ready") replayEls.missionReplayFog.value = "leave";
  if (before.active && !status.active) void refresh();
  if (!status.active) void loadBackups();
}

/** While a run holds the game, or is about to, nothing else may change missions. */
function drawLocked(): void {
  const { replayStatus, replayDoing } = saveReplay;
  missionTools.isMissionReplayLocked = replayStatus.active || replayDoing === PREPARING;
  missionTools.told.isOld ||= missionTools.isMissionReplayLocked;
  drawPanel();
  drawFullProgress();
}

const failed = (error: unknown): SaveReplayReply => ({
  ok: false,
  message: `Result unknown: ${messageOf(error)}. Check progress before repeating.`,
});

/** One at a time. Undefined when another one is on its way. */
async function ask(
  action: string,
  payload: Record<string, unknown>,
  doing = "",
): Promise<SaveReplayReply | undefined> {
  if (saveReplay.replayDoing !== undefined) return undefined;
  saveReplay.replayDoing = doing;
  drawLocked();
  const reply = await zorv.saveReplay(action, payload).catch(failed);
  await readReplay();
  saveReplay.replayDoing = undefined;
  drawLocked();
  return reply;
}

/** What the run does not tell by itself. */
function complain(button: HTMLElement, reply: SaveReplayReply | undefined): void {
  const { ok, message: text = "" } = reply ?? { ok: true };
  if (!ok && text !== saveReplay.replayStatus.message) answerTo(button).tell({ text, kind: "bad" });
}

const PREPARING = "Preparing save-backed replay…";

/** The same for a mission and for a bookmark. */
const terms = () => ({
  acknowledge_shared_progress: panelState().isAcknowledged,
  automatic: true,
  fog_mode: getValue(replayEls.missionReplayFog),
});

/** On a small window it stands below the edge. */
const bringReplayInSight = (): void =>
  replayEls.missionSaveReplayControls.scrollIntoView({ block: "nearest" });

async function start(button: HTMLElement, action: string, payload: Record<string, unknown>): Promise<void> {
  const whole = { ...payload, ...terms() };
  // What is begun without the game could not be stopped without it either.
  if (await needsGame(button)) return;
  const started = ask(action, whole, PREPARING);
  bringReplayInSight();
  const reply = await started;
  // It has buttons now, and is higher.
  bringReplayInSight();
  complain(button, reply);
}

export async function startSaveReplay(button: HTMLElement): Promise<void> {
  const { practicePreview, startingPoint } = panelState();
  if (!startingPoint) return;
  const { chosenMissions } = missionTools;
  await start(button, "start", { mission: practicePreview?.mission, checkpoint: startingPoint.index });
  if (saveReplay.replayStatus.active) markUsed(chosenMissions);
}

export const startBookmark = (button: HTMLElement): Promise<void> =>
  start(button, "bookmark_start", { id: getValue(replayEls.missionBookmarkSelect) });

/** The game has to let go of the run, or to say who is loaded. Without it, the host could only tell of a connection. */
async function needsGame(button: HTMLElement): Promise<boolean> {
  const isThere = await isGameThere();
  if (!isThere) answerTo(button).tell(toldProblem(gameProblem));
  return !isThere;
}

export async function stopReplay(button: HTMLElement): Promise<void> {
  const stop = () => ask("stop", {}, "Stopping replay setup…");
  let reply = await stop();
  // The game was silent. The host edits no save from then on, but only the game can let go of the run.
  if (!reply?.ok) {
    if (await needsGame(button)) return;
    reply = await stop();
  }
  complain(button, reply);
  // Where the run is not seen, missions would be completed for another character who is still loaded.
  const { ok, message: text = "" } = reply ?? {};
  if (ok && button.id === "missionReplayLockStop") answerTo(button).tell({ text });
}

/** Never held up by another click: it makes the next step, or waits for the one under way. */
export async function checkProgress(button: HTMLElement): Promise<void> {
  const reply = await zorv.saveReplay("advance").catch(failed);
  await readReplay();
  complain(button, reply);
}

export async function restoreSave(button: HTMLElement): Promise<void> {
  const id = getValue(replayEls.missionBackupSelect);
  if (await needsGame(button)) return;
  await tellWhatBecomesOf(button, "restore", { id });
  await loadBackups();
}

/** What was put back over is there as well: whoever has chosen the wrong one loses nothing. */
function backupRow({ id, mission, created, saveName }: ReplayBackup) {
  const time = new Date(created).toLocaleString(undefined, { dateStyle: "medium", timeStyle: "medium" });
  const what = mission || ZorvTranslateUi.text("a restored backup");
  return { value: id, text: `${time} — ${what} (${saveName})` };
}

async function loadBackups(): Promise<void> {
  const { backups = [] } = await zorv.saveReplay("backup_list").catch(failed);
  const { missionBackupSelect: list } = replayEls;
  const known = new Set(Array.from(list.options, ({ value }) => value));
  const newest = backups.find(({ mission }) => mission);
  setRows(list, backups.length ? backups.map(backupRow) : [{ value: "", text: "No backups yet" }]);
  // The last replay is what most want to take back.
  if (newest && !known.has(newest.id)) list.value = newest.id;
  drawPanel();
}

/** The control tells it itself: no run has a part in it. */
export async function tellWhatBecomesOf(
  button: HTMLElement,
  action: string,
  payload: Record<string, unknown> = {},
): Promise<void> {
  const answer = answerTo(button);
  answer.tell({ text: "Sending...", isOpen: true });
  const { ok = false, message = "" } = (await ask(action, payload)) ?? {};
  answer.tell({ text: message || (ok ? "Done." : "The action was not confirmed."), kind: ok ? "ok" : "bad" });
}

const rowOf = ({ id, name, mission, world, exactLocation }: ReplayBookmarkSummary) => ({
  value: id,
  text: `${name} — ${mission} (${world}; ${exactLocation ? "exact position" : "spawn station"})`,
});

/** Without a list, the one that is shown stays. */
function showBookmarks({ ok, isPartial, message, bookmarks }: SaveReplayReply, usual = ""): void {
  if (bookmarks) {
    const none = { value: "", text: "No bookmarks yet" };
    setRows(replayEls.missionBookmarkSelect, bookmarks.length ? bookmarks.map(rowOf) : [none]);
    drawPanel();
  }
  const text = message || usual;
  const success = isPartial ? "warning" : "ok";
  if (text) setLine(replayEls.missionBookmarkOutput, text, ok ? success : "bad");
}

export const loadBookmarks = async (): Promise<void> =>
  showBookmarks(await zorv.saveReplay("bookmark_list").catch(failed));

export async function refreshBookmarks(): Promise<void> {
  const reply = await ask("bookmark_list", {});
  if (reply) showBookmarks(reply, "Bookmarks refreshed.");
}

export async function saveBookmark(): Promise<void> {
  const { missionBookmarkName: field } = replayEls;
  const { value: name } = field;
  // Until it is saved, the player may have typed the next one.
  field.value = "";
  const reply = await ask("bookmark_save", { name });
  if (!reply?.ok) field.value ||= name;
  if (reply) showBookmarks(reply, "Bookmark action failed.");
}
