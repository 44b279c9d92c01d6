/** What the buttons of the full run do. Nothing is sent twice: what a lost answer was about is read. */

import { answerTo } from "../../../../page/actions/answers.ts";
import { noteCommands } from "../../../../page/closing.ts";
import { bridgeStatus } from "../../../../page/game/status.ts";
import { textOf } from "../../../../shared/loose_values.ts";
import type { FullProgressPreview, FullProgressRun } from "../../shared/index.ts";
import { drawPanel } from "../draw_panel.ts";
import { changeSince, lobbyNow, refusalOf } from "../flow_table.ts";
import { askGame } from "../jobs.ts";
import { missionTools, noteUnheard } from "../panel_state.ts";
import { syncStatuses } from "../statuses.ts";
import { isHalted, isRunning } from "./controls.ts";
import {
  drawFullProgress,
  forgetLobby,
  fullProgressEls,
  fullProgressState,
  fullRun,
  showRun,
} from "./panel.ts";
import { runReport } from "./report.ts";

/** How far the last one came says nothing of the next. */
const openRun = (): FullProgressRun => {
  const { job } = fullRun;
  return isRunning(job) || isHalted(job) ? job : {};
};

/** The news stand above what is known of the run. */
const tell = (news: FullProgressRun): void => showRun({ ...openRun(), ...news });

const tellRefusal = (reply: FullProgressRun, advice: string): void =>
  tell(refusalOf(reply, ["Result unknown", advice]));

/** One at a time holds the panel. The look at the lobby is good for it alone. */
async function hold(flow: () => Promise<void>): Promise<void> {
  if (fullProgressState.isFullRunBusy) return;
  fullProgressState.isFullRunBusy = true;
  // The player may stop it from here on.
  fullRun.isStopped = false;
  drawFullProgress();
  try {
    // The game waits for the page between two steps.
    await noteCommands(flow());
  } finally {
    fullProgressState.isFullRunBusy = false;
    forgetLobby();
    drawPanel();
  }
}

export async function checkLobby(): Promise<void> {
  fullProgressState.isLobbyChecking = true;
  forgetLobby();
  try {
    // The game looks at those who have only just joined, too.
    await bridgeStatus({ quiet: true });
    fullProgressState.checkedLobby = lobbyNow();
    fullProgressState.lobbyPreview = await askGame<FullProgressPreview>("full_progress_preview");
  } finally {
    fullProgressState.isLobbyChecking = false;
    drawFullProgress();
  }
}

const agreed = { acknowledge_shared_progress: true };

/** Closes the run that was left open. A new one begins only when the game has let go of it; if not, says why. */
async function makeRoom(): Promise<boolean> {
  const { id } = fullRun.job;
  const status = await fullRun.read();
  if (status.id !== id || !fullRun.adopt(status) || !isHalted(status)) {
    return refuse("The previous run could not be verified as stopped. No new run was started.");
  }
  const closed = await askGame<FullProgressRun>("full_progress_close", { job_id: id, ...agreed });
  if (closed.ok !== true && !closed.unanswered) {
    return refuse("The previous run could not be safely closed. No new run was started.", closed);
  }
  fullRun.adopt(await fullRun.read());
  if (fullRun.job.state !== "idle") {
    return refuse("The previous run has not been confirmed closed. No new run was started.");
  }
  const preview = await askGame<FullProgressPreview>("full_progress_preview");
  fullProgressState.lobbyPreview = preview;
  if (preview.ok === true && preview.allowed === true) return true;
  return refuse("Lobby verification failed. No new run was started.", preview);
}

/** The game's own reason says more, and so does what it lists beside that. */
function refuse(text: string, reply: FullProgressPreview = {}): false {
  const message = textOf(reply.reason, reply.message);
  tell(message ? { ...reply, ok: false, message } : { message: text, unanswered: true });
  return false;
}

/** Another run may be why, of which the status tells; one that is over says nothing of this one. */
async function withStatus(refusal: FullProgressRun): Promise<FullProgressRun> {
  fullRun.adopt(await fullRun.read());
  const { job } = fullRun;
  const texts = [refusal, job.id ? openRun() : job].map(({ message }) => textOf(message)).filter(Boolean);
  return { ...refusal, message: texts.join(". ").replaceAll(".. ", ". ") };
}

export function startRun(): Promise<void> {
  const replace_other_progress = fullProgressEls.fullProgressReplaceWork.checked;
  const { checkedLobby } = fullProgressState;
  return hold(async () => {
    if (isHalted(fullRun.job) && !(await makeRoom())) return;
    const refusal =
      (await changeSince(checkedLobby)) ??
      (await fullRun.begin("full_progress_start", { ...agreed, replace_other_progress }));
    // Those that had to end for it are over.
    if (replace_other_progress) void syncStatuses();
    const told = refusal && (refusal.unanswered === undefined ? await withStatus(refusal) : refusal);
    if (told) tellRefusal(told, "Check status before retrying.");
    // On a small window it stands below the edge.
    fullProgressEls.fullProgressRun.scrollIntoView({ block: "nearest" });
    if (!refusal) await fullRun.advance();
  });
}

export const continueRun = () =>
  hold(async () => {
    const refusal = await fullRun.takeUp(
      "Waiting for this run's verified status. Progress is retained; try Continue run when connected.",
      agreed,
    );
    if (refusal) tellRefusal(refusal, "Check status before continuing.");
    else await fullRun.advance();
  });

export const closeRun = () =>
  hold(async () => {
    const reply = await askGame<FullProgressRun>("full_progress_close", {
      job_id: fullRun.job.id,
      ...agreed,
    });
    // It may only say that it has run, or its answer got lost.
    const isRead = reply.ok === true || reply.unanswered === true;
    if (fullRun.adopt(reply) || (isRead && fullRun.adopt(await fullRun.read()))) showRun(fullRun.job);
    else tellRefusal(reply, "Check status before retrying.");
  });

/** Runs beside the flow that moves the run on, which ends with it. */
export async function stopRun(): Promise<void> {
  fullProgressState.isFullRunStopping = true;
  drawFullProgress();
  const refusal = await fullRun.stop();
  fullProgressState.isFullRunStopping = false;
  if (refusal) return tellRefusal(refusal, "Check status before retrying.");
  drawFullProgress();
  // It has still to end.
  if (!fullRun.isStopped) await hold(fullRun.advance);
}

/** It may have been moved on, or closed, from elsewhere. */
export async function refreshRun(): Promise<FullProgressRun> {
  const { id } = fullRun.job;
  missionTools.isMissionBehind = false;
  const status = await fullRun.read();
  noteUnheard(status);
  // What the page moves on tells of itself.
  if (!fullProgressState.isFullRunBusy && fullRun.adopt(status) && (status.id || id)) showRun(status);
  return status;
}

export async function readStatus(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  answer.tell({ text: "Sending...", isOpen: true });
  answer.tell(runReport(await refreshRun()));
}
