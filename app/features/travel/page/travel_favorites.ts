/** Maps and stations that the player comes back to, under his own names. */

import { html, render } from "lit-html";
import { onPress, pressCommand } from "../../../page/actions/action_buttons.ts";
import { answerTo, type Told } from "../../../page/actions/answers.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { heldFavorites, notesForm } from "../../../page/kept/favorites.ts";
import { stateSlice } from "../../../page/state.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { TravelFavorite, TravelFavorites } from "../shared/travel_favorites.ts";
import { journey } from "./journeys.ts";
import { chosenMap, chosenStation, mapLabel, mapOf, stationLabel, stationOf } from "./places.ts";

const els = elementGroup({
  travelFavoriteRows: "ul",
  travelFavoriteSummary: "p",
  travelFavoriteLabel: "input",
  travelFavoriteNote: "input",
  travelFavoriteSaveBtn: "button",
  travelFavoriteTravelBtn: "button",
  travelFavoriteRemoveBtn: "button",
});

const favoriteState = stateSlice({
  travelFavorites: {} as Readonly<TravelFavorites["favorites"]>,
  /** Why they could not be read. */
  travelFavoriteProblem: "",
  /** The first one until the player has chosen, and once his is gone. */
  travelFavoriteSelectedKey: "",
});

const favorites = heldFavorites<TravelFavorite>({
  name: "Travel favorites",
  load: () => zorv.loadTravelFavorites(),
  save: (file) => zorv.saveTravelFavorites(file),
  show(travelFavorites, travelFavoriteProblem) {
    Object.assign(favoriteState, { travelFavorites, travelFavoriteProblem });
    renderTravelFavorites();
  },
});

const favoriteAt = (key: string): TravelFavorite | undefined =>
  Object.hasOwn(favoriteState.travelFavorites, key) ? favoriteState.travelFavorites[key] : undefined;

const titleOf = ({ label, id }: TravelFavorite): string => label || id;

const sorted = (): [key: string, TravelFavorite][] =>
  Object.entries(favoriteState.travelFavorites).sort(([, a], [, b]) =>
    titleOf(a).toLowerCase().localeCompare(titleOf(b).toLowerCase()),
  );

const detailsOf = ({ kind, world, id, note }: TravelFavorite) =>
  html`<span>${kind}</span> · <span data-i18n-skip>${[world, id, note].filter(Boolean).join(" · ")}</span>`;

const showNotes = notesForm(
  { label: els.travelFavoriteLabel, note: els.travelFavoriteNote, save: els.travelFavoriteSaveBtn },
  (key, { label, note }) => {
    const notes = { label: label || (favoriteAt(key)?.id ?? ""), note };
    return favorites.setNotes(key, notes, "Saved travel favorite label/note.");
  },
);

function renderTravelFavorites(): void {
  const rows = sorted();
  const [first] = rows;
  // With another name it may not be the first any more.
  if (first && !favoriteAt(favoriteState.travelFavoriteSelectedKey))
    favoriteState.travelFavoriteSelectedKey = first[0];
  const { travelFavoriteSelectedKey: selected } = favoriteState;
  render(
    rows.map(([key, favorite]) => favoriteRow(key, favorite, key === selected)),
    els.travelFavoriteRows,
  );
  renderSummary(rows.length);
  const favorite = favoriteAt(selected);
  showNotes(selected, favorite);
  for (const button of [els.travelFavoriteTravelBtn, els.travelFavoriteRemoveBtn])
    button.disabled = !favorite;
}

function renderSummary(count: number): void {
  const { travelFavoriteProblem: problem } = favoriteState;
  if (problem) setLine(els.travelFavoriteSummary, problem, "bad");
  else if (count) setLine(els.travelFavoriteSummary, `Travel favorites: ${count}`, "ok");
  else setLine(els.travelFavoriteSummary, "No travel favorites yet. Add a map or station.");
}

const favoriteRow = (key: string, favorite: TravelFavorite, isSelected: boolean) =>
  html`<li>
    <button class="travel-favorite" data-travel-favorite=${key} aria-pressed=${isSelected}>
      <b data-i18n-skip>${titleOf(favorite)}</b>
      <span class="quiet">${detailsOf(favorite)}</span>
    </button>
  </li>`;

function select(key: string): void {
  favoriteState.travelFavoriteSelectedKey = key;
  renderTravelFavorites();
}

async function travelTo(key: string, control: Element): Promise<void> {
  const favorite = favoriteAt(key);
  if (!favorite) return;
  const { kind, id } = favorite;
  const row = journey(kind, () => id);
  await pressCommand(control, row);
}

type Place = Pick<TravelFavorite, "kind" | "id" | "world" | "label">;

function chosenPlace(kind: TravelFavorite["kind"]): Place {
  if (kind === "map") {
    const id = chosenMap();
    const map = mapOf(id);
    return { kind, id, world: "", label: map ? mapLabel(map) : `[Map] ${id}` };
  }
  const id = chosenStation();
  const station = stationOf(id);
  return {
    kind,
    id,
    world: textOf(station?.world),
    label: station ? stationLabel(station) : `[Station] ${id}`,
  };
}

async function add(kind: TravelFavorite["kind"]): Promise<Told> {
  const place = chosenPlace(kind);
  if (!place.id) return { text: `Select a ${kind} before adding it to favorites.`, kind: "warning" };
  const key = `${kind}:${place.id}`;
  if (favoriteAt(key)) {
    select(key);
    return { text: "Already in travel favorites.", kind: "warning" };
  }
  favoriteState.travelFavoriteSelectedKey = key;
  return favorites.add(key, { ...place, note: "" }, `Added ${kind} favorite.`);
}

async function remove(button: Element): Promise<void> {
  const { travelFavoriteSelectedKey: key } = favoriteState;
  const favorite = favoriteAt(key);
  if (!favorite) return;
  const answer = answerTo(button);
  const back = async () => {
    // At once: by the time that it is saved, the player may have chosen another one.
    favoriteState.travelFavoriteSelectedKey = key;
    answer.tell(await favorites.add(key, favorite, `Added ${favorite.kind} favorite.`));
  };
  const told = await favorites.remove(key, "Removed travel favorite.", back);
  // The next click would remove another one.
  if (told.kind === "bad") select(key);
  answer.tell(told);
}

export async function loadTravelFavorites(): Promise<void> {
  const told = await favorites.load();
  // A problem stands there already, and stays.
  if (told?.details) setLine(els.travelFavoriteSummary, told.details, told.kind);
}

export function wireTravelFavorites(): void {
  onClick("[data-travel-favorite]", ({ dataset }) => select(dataset.travelFavorite ?? ""));
  els.travelFavoriteRows.addEventListener("dblclick", ({ target }) => {
    const row = target instanceof Element && target.closest<HTMLElement>("[data-travel-favorite]");
    if (row) void travelTo(row.dataset.travelFavorite ?? "", row);
  });
  onPress("#travelFavoriteTravelBtn", (button) => travelTo(favoriteState.travelFavoriteSelectedKey, button));
  onClick("#travelFavoriteRemoveBtn", once(remove));
  onClick("#travelFavoriteAddMapBtn", async (button) => answerTo(button).tell(await add("map")));
  onClick("#travelFavoriteAddStationBtn", async (button) => answerTo(button).tell(await add("station")));
}
