/** The list from which the player chooses missions: one for a replay, else as many as he likes. */

import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { chosenBefore, markUsed } from "../../../page/controls/list_selection.ts";
import { longList } from "../../../page/controls/long_list.ts";
import { elementGroup } from "../../../page/elements.ts";
import { zorvI18n } from "../../../page/language/language.ts";
import { campaigns, type MissionEntry, playthroughOf } from "../shared/index.ts";
import { categoriesOf, listMissions, titleOf } from "./catalog_rules.ts";
import { jobs } from "./jobs.ts";
import { stateLabel } from "./mission_words.ts";
import { missionTools } from "./panel_state.ts";
import { leftBy } from "./report_rules.ts";

export const listEls = elementGroup({
  missionNamesLabel: "fieldset",
  missionNameSearch: "input",
  missionCampaignFilter: "select",
  missionStateFilter: "select",
  missionTypeFilter: "select",
  missionSort: "select",
  missionNames: "div",
  missionNamesSpace: "div",
  missionSelectionCount: "p",
});

const els = listEls;

const rows = longList<MissionEntry>({
  list: els.missionNames,
  space: els.missionNamesSpace,
  rowsOf: (drawn, top) =>
    repeat(
      drawn,
      ({ name }) => name,
      (mission, at) => rowOf(mission, top(at)),
    ),
});

/** Where it stands in a campaign, and what it is. */
export function missionFacts({ name, category }: MissionEntry, state = "") {
  const place = playthroughOf(name);
  const facts = [
    place && html`<span data-i18n-skip>${place.label}</span>`,
    state && html`<span>${state}</span>`,
    place?.parallel && html`<span>parallel route</span>`,
    category && html`<span data-i18n-skip>${category}</span>`,
  ];
  return facts.filter(Boolean).map((fact, at) => [at ? " · " : "", fact]);
}

function rowOf(mission: MissionEntry, top: string) {
  const { name, state } = mission;
  const isChosen = missionTools.chosenMissions.has(name);
  return html`<div class="long-row ${isChosen ? "selected" : ""}" style="top: ${top}">
    <button data-mission=${name} data-state=${state ?? ""} aria-pressed=${isChosen}>
      <strong data-i18n-skip>${titleOf(mission)}</strong>
      <small>${stateLabel(state)}</small>
      <i>${missionFacts(mission)}</i>
    </button>
  </div>`;
}

const isForReplay = (): boolean => missionTools.missionView === "practice";

/** Draws what passes the filters. True when that has changed the choice: for a replay, only what is seen is chosen. */
export function renderNames(): boolean {
  const { missionCatalog, chosenMissions } = missionTools;
  const shown = listMissions(
    missionCatalog,
    {
      search: els.missionNameSearch.value,
      // Elsewhere it is out of sight.
      campaign: isForReplay() ? els.missionCampaignFilter.value : "all",
      type: els.missionTypeFilter.value,
      status: els.missionStateFilter.value,
      sort: els.missionSort.value,
    },
    zorvI18n.language,
  );
  const names = new Set(shown.map(({ name }) => name));
  const hidden = [...chosenMissions].filter((name) => !names.has(name));
  const isChanged = isForReplay() && hidden.length > 0;
  if (isForReplay()) for (const name of hidden.splice(0)) chosenMissions.delete(name);
  const counts = `${shown.length} of ${missionCatalog.length} shown; ${chosenMissions.size} selected`;
  const note = hidden.length ? ` (${hidden.length} hidden by filters — still selected)` : "";
  setLine(els.missionSelectionCount, `${counts}${note}.`);
  rows.draw(shown);
  return isChanged;
}

/** What the player looks for begins at the top, however far he has scrolled. */
export function filterNames(): boolean {
  rows.toTop();
  return renderNames();
}

/** A click takes a mission in or out; one that was sent, or chosen here for a replay, gives way to the next. */
export function chooseMission(name: string): void {
  const chosen = new Set(isForReplay() ? [] : chosenBefore(missionTools.chosenMissions, name));
  if (!chosen.delete(name)) chosen.add(name);
  if (isForReplay()) markUsed(chosen);
  missionTools.chosenMissions = chosen;
}

/** Of missions that follow each other, a run may complete the first alone: the next run is for the rest. */
function leaveTheRest(): void {
  const { missionCatalog, chosenMissions: chosen } = missionTools;
  const isUsed = chosenBefore(chosen) !== chosen;
  // The host may have completed these before: they are still to be done for the guests.
  const isLeft = leftBy(jobs.mission.job);
  const done = missionCatalog.filter(
    (mission) => mission.state === "completed" && chosen.has(mission.name) && !isLeft(mission),
  );
  if (isUsed && done.length < chosen.size) for (const { name } of done) chosen.delete(name);
}

export function showCatalog(missions: MissionEntry[]): void {
  missionTools.missionCatalog = missions;
  leaveTheRest();
  const types = categoriesOf(missions).map((category) => ({ value: category, text: category }));
  setRows(els.missionTypeFilter, [{ value: "all", text: "All types" }, ...types]);
  renderNames();
}

export function wireMissionList(): void {
  setRows(els.missionCampaignFilter, [{ value: "all", text: "All campaigns and missions" }, ...campaigns]);
  rows.wire();
}
