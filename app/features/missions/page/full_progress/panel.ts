/** What the panel of the full run holds, and how it is drawn. */

import { html, nothing, render } from "lit-html";
import { setLine } from "../../../../page/controls/lines.ts";
import { elementGroup } from "../../../../page/elements.ts";
import { stateSlice } from "../../../../page/state.ts";
import {
  createJobChannel,
  type FullProgressPreview,
  type FullProgressRun,
  jobKinds,
} from "../../shared/index.ts";
import { drawControls } from "../draw_controls.ts";
import { hasJoined } from "../flow_table.ts";
import { askGame } from "../jobs.ts";
import { missionTools } from "../panel_state.ts";
import { detailsOf, outcomeOf, remarksOf } from "../report_parts.ts";
import type { ReportLine } from "../report_rules.ts";
import { type FullProgressState, fullProgressControls, hintFor, isRunning, nextStep } from "./controls.ts";
import { lobbyOutcome, lobbyReport, runReport } from "./report.ts";

export const fullProgressEls = elementGroup({
  fullProgressLobby: "div",
  fullProgressAck: "input",
  fullProgressReplaceWork: "input",
  fullProgressHint: "p",
  fullProgressRun: "section",
  fullProgressOutput: "div",
  fullProgressDetails: "div",
});

export const fullProgressState = stateSlice({
  /** What the lobby can have. It is good for one run. */
  lobbyPreview: undefined as FullProgressPreview | undefined,
  /** Who was there when the player had it checked. */
  checkedLobby: [] as readonly string[],
  isFullRunBusy: false,
  isLobbyChecking: false,
  isFullRunStopping: false,
});

export const fullRun = createJobChannel<FullProgressRun>(jobKinds.fullProgress, {
  send: askGame,
  show: showRun,
});

function panelState(): FullProgressState {
  const { fullProgressAck, fullProgressReplaceWork } = fullProgressEls;
  return {
    run: fullRun.job,
    preview: hasJoined(fullProgressState.checkedLobby) ? undefined : fullProgressState.lobbyPreview,
    // The stop may come a moment after the last step.
    isBusy: fullProgressState.isFullRunBusy || fullProgressState.isFullRunStopping,
    isChecking: fullProgressState.isLobbyChecking,
    isStopping: fullProgressState.isFullRunStopping,
    isReplayLocked: missionTools.isMissionReplayLocked,
    isAcknowledged: fullProgressAck.checked,
    mayReplace: fullProgressReplaceWork.checked,
  };
}

export function drawFullProgress(): void {
  const state = panelState();
  // One that is about to begin counts as well: the game may take its time to answer.
  missionTools.isFullRunOpen = fullProgressState.isFullRunBusy || isRunning(state.run);
  const controls = fullProgressControls(state);
  drawControls(controls);
  setLine(fullProgressEls.fullProgressHint, hintFor(state));
  const next = nextStep(state);
  for (const id of Object.keys(controls)) {
    document.getElementById(id)?.classList.toggle("primary", id === next);
  }
  render(drawLobby(state), fullProgressEls.fullProgressLobby);
}

/** Who is there, and what they have, may be different by now. */
export function forgetLobby(): void {
  fullProgressState.lobbyPreview = undefined;
  drawFullProgress();
}

/** `run` may tell more than the one that is held, such as that the game is not there. */
export function showRun(run: FullProgressRun): void {
  const { fullProgressRun, fullProgressOutput, fullProgressDetails } = fullProgressEls;
  const report = runReport(run);
  const hasEnded = run.state !== "running";
  fullProgressRun.hidden = false;
  render(outcomeOf(report, hasEnded), fullProgressOutput);
  render(detailsOf(report, hasEnded), fullProgressDetails);
  drawFullProgress();
}

/** The one that was checked, or else the one that the last run was for. */
function drawLobby({ run, preview, isChecking }: FullProgressState) {
  if (isChecking) return html`<p class="line">Checking the lobby…</p>`;
  const told = preview ?? run;
  if (!preview && !run.players) {
    return html`<p class="line">Check the lobby to see included progress and unavailable content.</p>`;
  }
  const { players, content, lists, remarks } = lobbyReport(told);
  return html`
    ${preview ? outcomeOf(lobbyOutcome(preview)) : nothing}
    <dl class="mission-facts">
      ${players ? html`<dt>Players</dt><dd data-i18n-skip>${players}</dd>` : nothing}
      ${content === undefined ? nothing : html`<dt>Available content</dt>${contentOf(content)}`}
      ${preview && lists.map(({ title, lines }) => html`<dt>${title}</dt>${lines.map(partOf)}`)}
    </dl>
    ${preview && remarksOf(remarks)}`;
}

const contentOf = (content: string) =>
  content
    ? html`<dd data-i18n-skip>${content}</dd>`
    : html`<dd>Base game; no additional content confirmed</dd>`;

const partOf = ({ title, reason }: ReportLine) => html`<dd data-i18n-skip>
  ${title} ${reason ? html`<span class="quiet">${reason}</span>` : nothing}
</dd>`;
