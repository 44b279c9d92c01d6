/** The actors of one category that the player's words fit, a page at a time. */

import { html, nothing, render, type TemplateResult } from "lit-html";
import { getValue } from "../../../page/controls/fields.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { BOSS, FAVORITES } from "../shared/actor_index.ts";
import { ALL, INTERACTIVE_OBJECTS } from "../shared/known_actors.ts";
import { actorRow, exampleTitle, favoriteTitle } from "./actor_row.ts";
import { actorState, devActors } from "./actors.ts";
import { activeCategory, chooseCategory } from "./categories.ts";
import { selectedActor, useDevActor } from "./selected_actor.ts";

const PAGE = 36;

const els = elementGroup({
  devActorSearch: "input",
  devActorSummary: "p",
  devActorRows: "ul",
  devPrevActorPageBtn: "button",
  devNextActorPageBtn: "button",
  devActorMultiSelectToggle: "input",
  devActorSelectedCount: "span",
});

export const listState = stateSlice({
  /** From 0. */
  devActorPage: 0,
  /** All pages of it, in their order. */
  devSpawnerFilteredActors: [] as readonly string[],
  devSpawnerSelectedActors: new Set<string>() as ReadonlySet<string>,
  devSpawnerSelectionAnchor: "",
});

export const actorWords = (): string => getValue(els.devActorSearch);

const pageOf = (actors: readonly string[]): readonly string[] => {
  const from = listState.devActorPage * PAGE;
  return actors.slice(from, from + PAGE);
};

function emptyText(category: string, isSearched: boolean): string {
  if (isSearched) {
    return `No actors match "${actorWords()}" in ${category}. Clear Search actors, try All, or search by display name, actor key, or category.`;
  }
  return category === FAVORITES
    ? "No My Favorites saved yet. Star a row to add one."
    : "This category has no actors in the local catalog.";
}

/** What he looks for may be of another kind, and the button for all of them is in a menu. */
function elsewhere(category: string) {
  const { devActorsForCategoryName, devFindActors } = devActors();
  const { length } = devFindActors(devActorsForCategoryName(ALL), actorWords());
  return actorWords() && category !== ALL && length
    ? html`<li class="dev-group"><button data-dev-category=${ALL}><span>${ALL}</span> <span>${grouped(length)}</span></button></li>`
    : nothing;
}

/** Those of each kind together, with a heading where there are several kinds. */
export function groupedRows(
  actors: readonly string[],
  rowOf: (actor: string) => TemplateResult,
): TemplateResult[] {
  const groups = new Map<string, string[]>();
  for (const actor of actors) {
    const { primaryCategory: name } = devActors().devActor(actor);
    groups.set(name, [...(groups.get(name) ?? []), actor]);
  }
  return Array.from(groups, ([name, members]) => {
    const rows = members.map(rowOf);
    return groups.size > 1 ? html`<li class="dev-group"><h3>${name}</h3></li>${rows}` : html`${rows}`;
  });
}

const MIXED: readonly string[] = [ALL, BOSS, FAVORITES];

function findActors() {
  const category = activeCategory();
  const { devActorsForCategoryName, devFindActors } = devActors();
  const all = devActorsForCategoryName(category);
  const found = devFindActors(all, actorWords());
  listState.devSpawnerFilteredActors = found;
  return { category, all, found };
}

export function renderDevActors(): void {
  const { devSpawnerSelectedActors: selected } = listState;
  const { category, all, found } = findActors();
  const pages = Math.max(1, Math.ceil(found.length / PAGE));
  const page = Math.max(0, Math.min(listState.devActorPage, pages - 1));
  listState.devActorPage = page;

  const shown = pageOf(found);
  const titleOf = category === BOSS ? exampleTitle : favoriteTitle;
  const rowOf = (actor: string) =>
    actorRow(actor, { title: titleOf(actor), isSelected: selected.has(actor) });
  const rows = MIXED.includes(category) ? groupedRows(shown, rowOf) : shown.map(rowOf);
  const { devSpawnerCatalog: catalog, devSpawnerCatalogProblem: problem } = actorState;
  const none = () =>
    catalog || problem
      ? html`<li class="dev-group quiet">${emptyText(category, all.length > 0)}</li>${elsewhere(category)}`
      : nothing;
  render(shown.length ? rows : none(), els.devActorRows);

  const first = page * PAGE;
  const range = shown.length ? `${first + 1}-${first + shown.length}` : "0";
  const summary = `${range} of ${grouped(found.length)} shown / ${grouped(all.length)} in ${category}`;
  if (problem) setLine(els.devActorSummary, problem, "bad");
  else setLine(els.devActorSummary, catalog ? summary : "Loading actor catalog...");
  els.devPrevActorPageBtn.disabled = page === 0;
  els.devNextActorPageBtn.disabled = page === pages - 1;
  els.devActorSelectedCount.textContent = `${grouped(selected.size)} selected`;
}

/** An actor that the player no longer sees is not the one that he is about to spawn: the first that he sees is. */
function look(): void {
  listState.devActorPage = 0;
  const actor = selectedActor();
  const { found } = findActors();
  useDevActor(found.includes(actor) ? actor : (found[0] ?? ""));
  els.devActorRows.scrollTop = 0;
}

function showCategory(category: string): void {
  chooseCategory(category);
  look();
}

function turnPage(step: number): void {
  listState.devActorPage += step;
  renderDevActors();
  els.devActorRows.scrollTop = 0;
}

function select(selected: ReadonlySet<string>, anchor: string, actor = selectedActor()): void {
  Object.assign(listState, { devSpawnerSelectedActors: selected, devSpawnerSelectionAnchor: anchor });
  useDevActor(actor);
}

/** In whatever list he has clicked it. */
function pickActor(actor: string, event: MouseEvent): void {
  const { selected, anchor } = listSelectionGesture(
    {
      orderedKeys: listState.devSpawnerFilteredActors,
      key: actor,
      selected: listState.devSpawnerSelectedActors,
      anchor: listState.devSpawnerSelectionAnchor,
    },
    event,
    els.devActorMultiSelectToggle.checked,
  );
  select(selected, anchor, actor);
}

/** Whoever has typed a name and presses "Spawn" means the first that was found. */
export function selectFirstActor(): void {
  const [first] = findActors().found;
  if (first) useDevActor(first);
}

export const listClicks: Readonly<Record<string, (control: HTMLElement, event: MouseEvent) => unknown>> = {
  "[data-dev-category]": ({ dataset }) => showCategory(dataset.devCategory ?? ALL),
  "[data-dev-pick]": ({ dataset }, event) => pickActor(dataset.devPick ?? "", event),
  "#devPrevActorPageBtn": () => turnPage(-1),
  "#devNextActorPageBtn": () => turnPage(1),
  "#devActorSelectAllBtn"() {
    const {
      devSpawnerSelectedActors: selected,
      devSpawnerFilteredActors: found,
      devSpawnerSelectionAnchor,
    } = listState;
    select(new Set([...selected, ...pageOf(found)]), devSpawnerSelectionAnchor);
  },
  "#devActorClearSelectionBtn": () => select(new Set(), ""),
  "#devShowIoCategoryBtn"() {
    els.devActorSearch.value = "";
    showCategory(INTERACTIVE_OBJECTS);
  },
};

export function wireActorSearch(): void {
  els.devActorSearch.addEventListener("input", look);
}
