/** The long list from which the player takes his enemies. */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { onClick } from "../../../page/controls/clicks.ts";
import { getInt } from "../../../page/controls/fields.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { chosenBefore, listSelectionGesture, markUsed } from "../../../page/controls/list_selection.ts";
import { longList } from "../../../page/controls/long_list.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { icon } from "../../../page/workspace/icons.ts";
import { actorState, bossesFirst, devActors, loadDevSpawnerCatalog } from "../../dev_spawner/page/index.ts";
import { HOARD_MAX_WAVE_TOTAL } from "../shared/index.ts";
import { hoardEnemyActors, nameOf } from "./actors.ts";

const {
  hoardActorSearch,
  hoardShowAllActors,
  hoardActorSummary,
  hoardActorPicker,
  hoardActorSpace,
  hoardActorNote,
  hoardMultiSelectToggle,
  hoardSelectedCount,
  hoardWaveCount,
} = elementGroup({
  hoardActorSearch: "input",
  hoardShowAllActors: "input",
  hoardActorSummary: "p",
  hoardActorPicker: "div",
  hoardActorSpace: "div",
  hoardActorNote: "div",
  hoardMultiSelectToggle: "input",
  hoardSelectedCount: "span",
  hoardWaveCount: "input",
});

const picker = stateSlice({
  /** Those that the list shows, in its order. */
  hoardFilteredActors: [] as readonly string[],
  /** They stay through every search. */
  hoardSelectedActors: new Set<string>(),
  hoardSelectionAnchor: "",
});

/** Of each actor. */
export const countToAdd = (): number =>
  getInt(hoardWaveCount, { min: 1, max: HOARD_MAX_WAVE_TOTAL, fallback: 1 });

export const selectedHoardActorIds = (): string[] => [...picker.hoardSelectedActors];

/** Those that are in a wave give way to what is picked for the next one. */
export const markSelectedUsed = (): (() => void) => markUsed(picker.hoardSelectedActors);

/** Another choice of actors begins with its first. */
function renderHoardActorSearch(): void {
  const { devAllKnownActors, devFindActors } = devActors();
  const isEverything = hoardShowAllActors.checked;
  const source = isEverything ? bossesFirst(devAllKnownActors()) : hoardEnemyActors();
  const found = devFindActors(source, hoardActorSearch.value);
  picker.hoardFilteredActors = found;
  const kind = isEverything ? "all actors" : "enemy actors";
  const isLoaded = actorState.devSpawnerCatalog !== null;
  if (isLoaded)
    setLine(hoardActorSummary, `${grouped(found.length)} matching / ${grouped(source.length)} ${kind}`);
  else setLine(hoardActorSummary, "Dev Spawner catalog not loaded yet.");
  const note = isLoaded
    ? html`<p>No actors match that search.</p>`
    : html`<p>Dev Spawner catalog not loaded yet.</p><button data-hoard-load-actors>Load again</button>`;
  render(found.length ? nothing : note, hoardActorNote);
  rows.toTop();
  drawSelection();
}

const rows = longList<string>({
  list: hoardActorPicker,
  space: hoardActorSpace,
  rowsOf: (actors, top) =>
    repeat(
      actors,
      (actor) => actor,
      (actor, at) => actorRow(actor, top(at)),
    ),
});

function drawSelection(): void {
  const { size } = picker.hoardSelectedActors;
  setLine(hoardSelectedCount, size ? `${grouped(size)} selected` : "");
  rows.draw(picker.hoardFilteredActors);
}

function actorRow(actor: string, top: string) {
  const isSelected = picker.hoardSelectedActors.has(actor);
  const isSeveral = hoardMultiSelectToggle.checked || picker.hoardSelectedActors.size > 0;
  const count = countToAdd();
  const click = hoardMultiSelectToggle.checked
    ? "Select Multiple is on, click: add/remove"
    : "click: add to wave · Ctrl/Cmd+click: add/remove";
  return html`<div
    class="long-row hoard-actor ${isSelected ? "selected" : ""} ${isSeveral ? "" : "one"}"
    style="top: ${top}"
    title="${actor} — ${click} · Shift+click: range"
    data-hoard-pick=${actor}
  >
    <button aria-pressed=${isSelected}>
      ${devActors().devActor(actor).boss ? icon("boss") : nothing}<span class="cut late" data-i18n-skip>${nameOf(actor)}</span>
      ${hoardMultiSelectToggle.checked ? nothing : html`<i>+${count > 1 ? count : ""}</i>`}
    </button>
  </div>`;
}

function pickActor(key: string, event: MouseEvent): void {
  const { hoardFilteredActors, hoardSelectedActors, hoardSelectionAnchor } = picker;
  const before = chosenBefore(hoardSelectedActors, key);
  const { selected, anchor } = listSelectionGesture(
    { orderedKeys: hoardFilteredActors, key, selected: before, anchor: hoardSelectionAnchor },
    event,
    hoardMultiSelectToggle.checked,
  );
  select(selected, anchor);
}

function select(selected: Set<string>, anchor: string): void {
  picker.hoardSelectedActors = selected;
  picker.hoardSelectionAnchor = anchor;
  drawSelection();
}

function selectAllHoardActors(): void {
  const { hoardFilteredActors, hoardSelectedActors, hoardSelectionAnchor } = picker;
  select(new Set([...chosenBefore(hoardSelectedActors), ...hoardFilteredActors]), hoardSelectionAnchor);
}

const clearHoardActorSelection = (): void => select(new Set(), "");

/** Draws them also when they could not be read: then the list says so. */
export async function showActors(): Promise<void> {
  if (picker.hoardFilteredActors.length) return;
  await loadDevSpawnerCatalog();
  renderHoardActorSearch();
}

/** `add` puts an actor into the wave at once. */
export function wireActorPicker(add: (actor: string) => void): void {
  rows.wire();
  hoardActorSearch.addEventListener("input", renderHoardActorSearch);
  hoardShowAllActors.addEventListener("change", renderHoardActorSearch);
  hoardMultiSelectToggle.addEventListener("change", drawSelection);
  hoardWaveCount.addEventListener("input", drawSelection);
  onClick("[data-hoard-load-actors]", showActors);
  onClick("[data-hoard-pick]", (row, event) => {
    const { hoardPick: actor = "" } = row.dataset;
    const { ctrlKey, metaKey, shiftKey } = event;
    const selects = hoardMultiSelectToggle.checked || ctrlKey || metaKey || shiftKey;
    if (selects) pickActor(actor, event);
    else add(actor);
  });
  onClick("#hoardSelectAllBtn", selectAllHoardActors);
  onClick("#hoardClearSelectionBtn", clearHoardActorSelection);
}
