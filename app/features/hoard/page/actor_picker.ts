/** The long list from which the player takes his enemies. */

import { html, nothing, render } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { onClick } from "../../../page/controls/clicks.ts";
import { getInt, getValue } from "../../../page/controls/fields.ts";
import { grouped, setLine, setTexts } from "../../../page/controls/lines.ts";
import { listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { longList } from "../../../page/controls/long_list.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { actorState, devActors, loadDevSpawnerCatalog, myFavorites } from "../../dev_spawner/page/index.ts";
import { HOARD_MAX_WAVE_TOTAL } from "../shared/index.ts";
import { actorName, hoardEnemyActors } from "./actors.ts";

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
  /** They stay through every search, and once they are in a wave: the next one is often the same and one kind more. */
  hoardSelectedActors: new Set<string>(),
  hoardSelectionAnchor: "",
});

/** Of each actor. */
export const countToAdd = (): number =>
  getInt(hoardWaveCount, { min: 1, max: HOARD_MAX_WAVE_TOTAL, fallback: 1 });

/** Without any, the one that was clicked last: with several to pick, the clicks of a double click take it out again. */
export function selectedHoardActorIds(): string[] {
  const { hoardSelectedActors: selected, hoardSelectionAnchor: last } = picker;
  return selected.size || !last ? [...selected] : [last];
}

/** Another choice of actors begins with its first. */
function renderHoardActorSearch(): void {
  const { devAllKnownActors, devActorLabel } = devActors();
  const isEverything = hoardShowAllActors.checked;
  const [enemies, all] = [hoardEnemyActors(), devAllKnownActors()];
  const source = isEverything ? all : enemies;
  const search = getValue(hoardActorSearch).toLowerCase();
  const found = source.filter((actor) => devActorLabel(actor).toLowerCase().includes(search));
  picker.hoardFilteredActors = found;
  const kind = isEverything ? "all actors" : "enemy actors";
  const isLoaded = actorState.devSpawnerCatalog !== null;
  const texts = isLoaded
    ? [
        `${grouped(found.length)} matching / ${grouped(source.length)} ${kind}`,
        `· ${grouped(enemies.length)} enemies from ${grouped(all.length)} catalog actors`,
      ]
    : ["Dev Spawner catalog not loaded yet."];
  setTexts(hoardActorSummary, texts, "");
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
  setLine(hoardSelectedCount, `${grouped(picker.hoardSelectedActors.size)} selected`);
  rows.draw(picker.hoardFilteredActors);
}

function actorRow(actor: string, top: string) {
  const isSelected = picker.hoardSelectedActors.has(actor);
  const click = hoardMultiSelectToggle.checked
    ? "Select Multiple is on, click: add/remove"
    : "click: select · Ctrl/Cmd+click: add/remove";
  return html`<div
    class="long-row hoard-actor ${isSelected ? "selected" : ""}"
    style="top: ${top}"
    title="${actor} — ${click} · Shift+click: range · double-click: quick add"
    data-hoard-pick=${actor}
  >
    <button aria-pressed=${isSelected} data-i18n-skip>${actorName(actor)}</button>
  </div>`;
}

function pickActor(key: string, event: MouseEvent): void {
  const { hoardFilteredActors, hoardSelectedActors, hoardSelectionAnchor } = picker;
  const { selected, anchor } = listSelectionGesture(
    { orderedKeys: hoardFilteredActors, key, selected: hoardSelectedActors, anchor: hoardSelectionAnchor },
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
  select(new Set([...hoardSelectedActors, ...hoardFilteredActors]), hoardSelectionAnchor);
}

const clearHoardActorSelection = (): void => select(new Set(), "");

/** Draws them also when they could not be read: then the list says so. */
export async function showActors(): Promise<void> {
  if (picker.hoardFilteredActors.length) return;
  // The catalog may not know of these.
  await Promise.all([myFavorites.load(), loadDevSpawnerCatalog()]);
  renderHoardActorSearch();
}

export function wireActorPicker(addSelected: () => void): void {
  rows.wire();
  hoardActorSearch.addEventListener("input", renderHoardActorSearch);
  hoardShowAllActors.addEventListener("change", renderHoardActorSearch);
  hoardMultiSelectToggle.addEventListener("change", drawSelection);
  onClick("[data-hoard-load-actors]", showActors);
  onClick("[data-hoard-pick]", ({ dataset }, event) => pickActor(dataset.hoardPick ?? "", event));
  hoardActorSpace.addEventListener("dblclick", addSelected);
  onClick("#hoardSelectAllBtn", selectAllHoardActors);
  onClick("#hoardClearSelectionBtn", clearHoardActorSelection);
}
