/** The long list from which the player takes his enemies. */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { onClick } from "../../../page/controls/clicks.ts";
import { getInt } from "../../../page/controls/fields.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { longList } from "../../../page/controls/long_list.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { actorState, devActors, loadDevSpawnerCatalog } from "../../dev_spawner/page/index.ts";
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
  /** Clicked last: the one that is meant while none is selected. */
  hoardHighlightedActor: "",
});

/** Of each actor. */
export const countToAdd = (): number =>
  getInt(hoardWaveCount, { min: 1, max: HOARD_MAX_WAVE_TOTAL, fallback: 1 });

export function selectedHoardActorIds(): string[] {
  const { hoardSelectedActors: selected, hoardHighlightedActor: clicked } = picker;
  return selected.size ? [...selected] : [clicked].filter(Boolean);
}

/** Another choice of actors begins with its first. */
function renderHoardActorSearch(): void {
  const { devAllKnownActors, devFindActors } = devActors();
  const isEverything = hoardShowAllActors.checked;
  const source = isEverything ? devAllKnownActors() : hoardEnemyActors();
  const found = devFindActors(source, hoardActorSearch.value);
  picker.hoardFilteredActors = found;
  const kind = isEverything ? "all actors" : "enemy actors";
  const isLoaded = actorState.devSpawnerCatalog !== null;
  if (isLoaded)
    setLine(hoardActorSummary, `${grouped(found.length)} matching / ${grouped(source.length)} ${kind}`);
  else setLine(hoardActorSummary, "Dev Spawner catalog not loaded yet.", "warning");
  const note = isLoaded
    ? html`<p>No actors match that search.</p>`
    : html`<button data-hoard-load-actors>Load again</button>`;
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
  setLine(hoardSelectedCount, `${grouped(picker.hoardSelectedActors.size)} selected`);
  rows.draw(picker.hoardFilteredActors);
}

function actorRow(actor: string, top: string) {
  const isSelected = picker.hoardSelectedActors.has(actor);
  const isMeant = !picker.hoardSelectedActors.size && actor === picker.hoardHighlightedActor;
  const name = nameOf(actor);
  const count = countToAdd();
  const click = hoardMultiSelectToggle.checked
    ? "Select Multiple is on, click: add/remove"
    : "click: select · Ctrl/Cmd+click: add/remove";
  return html`<div
    class="long-row hoard-actor ${isSelected ? "selected" : ""}"
    style="top: ${top}"
    title="${actor} — ${click} · Shift+click: range · double-click: quick add"
    data-hoard-pick=${actor}
  >
    <button aria-pressed=${isSelected} aria-current=${isMeant}>
      <i data-hoard-tick></i><strong>${name}</strong>${name === actor ? nothing : html`<span>${actor}</span>`}
    </button>
    <button class="plain" data-hoard-add aria-label="Add to wave">+${count > 1 ? count : ""}</button>
  </div>`;
}

function pickActor(row: HTMLElement, event: MouseEvent): void {
  const key = row.dataset.hoardPick ?? "";
  const { hoardFilteredActors, hoardSelectedActors, hoardSelectionAnchor } = picker;
  const { selected, anchor } = listSelectionGesture(
    { orderedKeys: hoardFilteredActors, key, selected: hoardSelectedActors, anchor: hoardSelectionAnchor },
    event,
    hoardMultiSelectToggle.checked || isOn("[data-hoard-tick]", event),
  );
  select(selected, anchor, key);
}

function select(selected: Set<string>, anchor: string, clicked: string): void {
  picker.hoardSelectedActors = selected;
  picker.hoardSelectionAnchor = anchor;
  picker.hoardHighlightedActor = clicked;
  drawSelection();
}

function selectAllHoardActors(): void {
  const { hoardFilteredActors, hoardSelectedActors, hoardSelectionAnchor, hoardHighlightedActor } = picker;
  const all = new Set([...hoardSelectedActors, ...hoardFilteredActors]);
  select(all, hoardSelectionAnchor, hoardHighlightedActor);
}

const clearHoardActorSelection = (): void => select(new Set(), "", "");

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
    if (isOn("[data-hoard-add]", event)) add(row.dataset.hoardPick ?? "");
    else pickActor(row, event);
  });
  hoardActorPicker.addEventListener("dblclick", (event) => {
    const row = event.target instanceof Element && event.target.closest<HTMLElement>("[data-hoard-pick]");
    if (row && !isOn("[data-hoard-add], [data-hoard-tick]", event)) add(row.dataset.hoardPick ?? "");
  });
  onClick("#hoardSelectAllBtn", selectAllHoardActors);
  onClick("#hoardClearSelectionBtn", clearHoardActorSelection);
}

const isOn = (selector: string, { target }: Event): boolean =>
  target instanceof Element && target.closest(selector) !== null;
