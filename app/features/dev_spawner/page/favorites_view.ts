/** The player's favorites: to spawn with one click, with what he notes about them, and as a list beside the bosses. */

import { html, render } from "lit-html";
import { lineBeside } from "../../../page/actions/answer_place.ts";
import { answerIn, answerTo } from "../../../page/actions/answers.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { notesForm } from "../../../page/kept/favorites.ts";
import { reveal } from "../../../page/reveal.ts";
import { BOSS, FAVORITES } from "../shared/actor_index.ts";
import { devFavoriteLabelForActor } from "../shared/row_titles.ts";
import { actorWords, groupedRows, listState } from "./actor_list.ts";
import { actorRow, exampleTitle, favoriteTitle, withCount } from "./actor_row.ts";
import { actorState, devActors, myFavorites } from "./actors.ts";
import { selectedActor, useDevActor } from "./selected_actor.ts";

const els = elementGroup({
  devFavoriteStrip: "div",
  devFavoriteHint: "p",
  devMyFavoriteAddBtn: "button",
  devMyFavoriteRemoveBtn: "button",
  devMyFavoriteSaveBtn: "button",
  devMyFavoriteLabel: "input",
  devMyFavoriteNote: "input",
  devMyFavoriteSummary: "p?",
  devMyFavoriteRows: "ul?",
  devBossPickSummary: "p?",
  devBossPickRows: "ul?",
});

const isFavorite = (actor: string): boolean => Object.hasOwn(actorState.devSpawnerMyFavorites, actor);

const defaultLabel = (actor: string): string => devFavoriteLabelForActor(devActors().devActor(actor));

async function toggle(actor: string, button: HTMLElement): Promise<void> {
  if (!actor) return;
  const answer = answerTo(button);
  const add = () => myFavorites.add(actor, { label: defaultLabel(actor), note: "" });
  if (isFavorite(actor)) {
    // With the star, its row may go, and with that what says where the answer stands.
    answer.tell({ text: "Saving…", kind: "warning", isOpen: true });
    const back = async () => answer.tell(await add());
    return answer.tell(await myFavorites.remove(actor, "Removed from My Favorites.", back));
  }
  const told = await add();
  // The star has said so: this only takes an earlier failure away, and brings no line into sight for that.
  if (told.kind === "ok") answerIn(lineBeside(button)).tell(told);
  else answer.tell(told);
}

const showNotes = notesForm(
  { label: els.devMyFavoriteLabel, note: els.devMyFavoriteNote, save: els.devMyFavoriteSaveBtn },
  (actor, { label, note }) => myFavorites.setNotes(actor, { label: label || defaultLabel(actor), note }),
);

/** The fields are in a fold that may be closed, or in a panel that the player has hidden. */
function edit(actor: string): void {
  useDevActor(actor);
  reveal(els.devMyFavoriteLabel.form ?? els.devMyFavoriteLabel);
  els.devMyFavoriteLabel.focus();
}

const MOST_CHIPS = 12;

/** The oldest first: a chip stays where the player is used to it, also once he has taken it away and back. */
const chips = () =>
  Object.entries(actorState.devSpawnerMyFavorites)
    .sort(([, one], [, other]) => one.created_at.localeCompare(other.created_at))
    .slice(0, MOST_CHIPS)
    .map(
      ([actor, { label }]) =>
        html`<button data-dev-spawn=${actor} title=${`Spawn ${actor}`}>${withCount(label || actor)}</button>`,
    );

function drawNotes(): void {
  const actor = selectedActor();
  const favorite = isFavorite(actor) ? actorState.devSpawnerMyFavorites[actor] : undefined;
  els.devMyFavoriteAddBtn.hidden = Boolean(favorite);
  els.devMyFavoriteAddBtn.disabled = !actor;
  els.devMyFavoriteRemoveBtn.hidden = !favorite;
  showNotes(actor, favorite);
}

interface OwnList {
  rows: HTMLElement | null;
  summary: HTMLElement | null;
  category: string;
  titleOf: typeof favoriteTitle;
  /** What the summary calls them. */
  name: string;
  none: string;
  /** What a search hides, and how it comes back. */
  noMatch: (words: string) => string;
}

/** They have panels of their own, which the task workspace does without. */
const LISTS: readonly OwnList[] = [
  {
    rows: els.devBossPickRows,
    summary: els.devBossPickSummary,
    category: BOSS,
    titleOf: exampleTitle,
    name: "active boss character picks",
    none: "No active boss character picks are packaged in the local catalog.",
    noMatch: (words) =>
      `No active boss character picks match "${words}". Clear Search actors to see all active boss picks.`,
  },
  {
    rows: els.devMyFavoriteRows,
    summary: els.devMyFavoriteSummary,
    category: FAVORITES,
    titleOf: favoriteTitle,
    name: "My Favorites",
    none: "No My Favorites saved yet. Star a row or use ★ Favorite under selection.",
    noMatch: (words) => `No My Favorites match "${words}". Clear Search actors to see all saved favorites.`,
  },
];

function drawList({ rows, summary, category, titleOf, name, none, noMatch }: OwnList): void {
  if (!rows || !summary) return;
  const { devActorsForCategoryName, devFindActors } = devActors();
  const all = devActorsForCategoryName(category);
  const found = devFindActors(all, actorWords());
  const rowOf = (actor: string) => {
    const isSelected = listState.devSpawnerSelectedActors.has(actor);
    return actorRow(actor, { title: titleOf(actor), isSelected });
  };
  const drawn = category === FAVORITES ? groupedRows(found, rowOf) : found.map(rowOf);
  render(
    found.length
      ? drawn
      : html`<li class="dev-group quiet">${all.length ? noMatch(actorWords()) : none}</li>`,
    rows,
  );
  setLine(
    summary,
    `${grouped(found.length)} shown / ${grouped(all.length)} ${name}`,
    all.length && !found.length ? "warning" : "",
  );
}

export function drawFavorites(): void {
  render(chips(), els.devFavoriteStrip);
  const { devSpawnerMyFavoritesProblem: problem } = actorState;
  setLine(
    els.devFavoriteHint,
    problem || "Star an actor, and one click here spawns it.",
    problem ? "bad" : "",
  );
  drawNotes();
  LISTS.forEach(drawList);
}

export const favoriteClicks: Readonly<Record<string, (control: HTMLElement) => unknown>> = {
  "[data-dev-star]"(button) {
    const { devStar: actor = "" } = button.dataset;
    // Its notes are then at hand.
    useDevActor(actor);
    return toggle(actor, button);
  },
  "[data-dev-edit]": ({ dataset }) => edit(dataset.devEdit ?? ""),
  "#devMyFavoriteAddBtn, #devMyFavoriteRemoveBtn": (button) => toggle(selectedActor(), button),
};
