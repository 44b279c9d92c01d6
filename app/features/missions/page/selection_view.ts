/** Beside the choice: what the game would do with it. */

import { html, nothing, render } from "lit-html";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { recordsOf, textOf } from "../../../shared/loose_values.ts";
import type { MissionEntry } from "../shared/index.ts";
import { titleOf } from "./catalog_rules.ts";
import type { PanelState } from "./control_states.ts";
import { missionFacts } from "./mission_list.ts";
import { missionRows } from "./mission_rows.ts";
import { stateLabel } from "./mission_words.ts";
import { missionEls, missionTools, replayMethod } from "./panel_state.ts";
import { showUnavailable } from "./report_view.ts";
import { isCategory, missionsIn, runnableIn, selectionSummary, splitCoverage } from "./selection_rules.ts";
import { describePoint, isExperimental, startingPoints } from "./starting_points.ts";

const els = elementGroup({
  missionTitle: "h2",
  missionFacts: "p",
  missionPreviewList: "ul",
  missionPreviewSummary: "p",
  missionObjectiveNote: "p",
  missionPracticeNote: "p",
  missionPracticeUnavailable: "section",
  missionPracticeUnavailableCount: "span",
  missionPracticeUnavailableList: "ul",
});

/** What the page is about: what the player has chosen, or works on. */
function showTitle([mission, ...others]: readonly MissionEntry[]): void {
  const isOne = mission !== undefined && !others.length;
  const [work] = missionEls.missionScope.selectedOptions;
  const chosen = others.length ? `${others.length + 1} missions` : "Choose a mission";
  const title = missionEls.missionScope.value === "named" ? chosen : originalText(work ?? els.missionTitle);
  els.missionTitle.toggleAttribute("data-i18n-skip", isOne);
  setLine(els.missionTitle, isOne ? titleOf(mission) : title);
  render(isOne ? missionFacts(mission, stateLabel(mission.state)) : nothing, els.missionFacts);
}

/** Without a preview, a line says why. */
export function showSelection(problem = ""): void {
  const { missionPreview: preview } = missionTools;
  // Of a whole category, what a run would leave out is no news.
  const missions = isCategory(preview) ? runnableIn(preview) : missionsIn(preview);
  const { unavailable, remaining } = splitCoverage(missions);
  showUnavailable({ ofChoice: unavailable });
  showTitle(remaining);
  render(remaining.map(entryOf), els.missionPreviewList);
  if (preview?.ok) setLine(els.missionPreviewSummary, selectionSummary(preview));
  else setLine(els.missionPreviewSummary, problem, "warning");
}

function entryOf(mission: MissionEntry) {
  return html`<li>
    <strong data-i18n-skip>${titleOf(mission)}</strong> <span class="quiet">${stateLabel(mission.state)}</span>
    ${missionTools.missionView === "complete" ? obstacleOf(mission) : nothing}
  </li>`;
}

function obstacleOf({ blocked_reason: reason, resets_host_completion: takesBack }: MissionEntry) {
  if (reason) return html`<span class="warning" data-i18n-skip>${reason}</span>`;
  return takesBack ? html`<span class="quiet">host reset required</span>` : nothing;
}

const listObjectives = missionRows(missionEls.missionObjectiveSelect);

export function showObjectives(): void {
  const { objectivePreview: preview, missionPreview } = missionTools;
  const objectives = preview?.ok === true ? recordsOf(preview.objectives) : [];
  listObjectives(
    objectives.map(({ token, title }) => ({ value: token, text: textOf(title, token) })),
    preview && missionsIn(missionPreview)[0]?.name,
  );
  const message = textOf(preview?.message);
  els.missionObjectiveNote.toggleAttribute("data-i18n-skip", message !== "" && !preview?.unanswered);
  const none = preview && !objectives.length ? "No active objective found." : "";
  setLine(els.missionObjectiveNote, message || none);
}

const listStartingPoints = missionRows(missionEls.missionPracticeSelect);

export function renderPracticeChoices(): void {
  const { practicePreview: preview } = missionTools;
  const { points, available, unavailable } = startingPoints(preview, replayMethod());
  const rows = points.map(({ choice, reason }, at) => ({
    value: String(choice.index),
    text: `${at + 1}. ${textOf(choice.title)}${reason ? ` · ${reason}` : isExperimental(choice) ? " — Experimental" : ""}`,
    isDisabled: reason !== "",
  }));
  const none = unavailable.length ? "No checkpoint locations available" : "Choose one mission first";
  listStartingPoints(available.length ? rows : [{ value: "", text: none }, ...rows], preview?.mission);
  els.missionPracticeUnavailable.hidden = unavailable.length === 0;
  els.missionPracticeUnavailableCount.textContent = String(unavailable.length);
  render(
    unavailable.map(
      ({ choice, reason }) => html`<li data-i18n-skip>
        <span>${choice.index + 1}. ${choice.title}</span> <span class="quiet">${reason}</span>
      </li>`,
    ),
    els.missionPracticeUnavailableList,
  );
}

/** What happens to the players, or why nothing can. */
export function drawReplayNote(state: PanelState): void {
  const { isRefreshing, practicePreview: preview, startingPoint } = state;
  const note = startingPoint
    ? describePoint(startingPoint)
    : isRefreshing
      ? "Reading checkpoint locations…"
      : preview?.ok
        ? "No starting point is ready. Open unavailable starting points below for the reason."
        : textOf(preview?.message) || "Choose one mission to see its available starting points.";
  setLine(els.missionPracticeNote, note);
}
