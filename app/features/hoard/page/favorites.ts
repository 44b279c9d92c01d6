/** Waves and plans that the player keeps under a name, to fight them again. */

import { answerTo } from "../../../page/actions/answers.ts";
import { askPlayer } from "../../../page/actions/dialogs.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { readStoredRecord, store } from "../../../page/kept/page_storage.ts";
import { ZorvTranslateUi } from "../../../page/language/page_translator.ts";
import { stateSlice } from "../../../page/state.ts";
import {
  cloneHoardWave,
  type HoardFavorite,
  type HoardFavoriteDraft,
  hoardFavoriteDraft,
  hoardWaveTotalCount,
  readHoardFavorites,
  withHoardFavorite,
} from "../shared/index.ts";
import { planState, selectedHoardWave, selectedWaveNumber, setWaves, whenTakenBack } from "./plan_state.ts";
import { planChanged } from "./wave_list.ts";

const HOARD_FAVORITES_KEY = "zorv.hoardBuilder.favorites.v1";

const { hoardFavoriteSelect, hoardFavoriteName, hoardFavoriteSummary } = elementGroup({
  hoardFavoriteSelect: "select",
  hoardFavoriteName: "input",
  hoardFavoriteSummary: "span",
});

const kept = stateSlice({ hoardFavorites: [] as readonly HoardFavorite[] });

export function loadHoardFavoritesFromStorage(): void {
  kept.hoardFavorites = readHoardFavorites(readStoredRecord(HOARD_FAVORITES_KEY));
  renderHoardFavorites();
}

function keepFavorites(favorites: readonly HoardFavorite[]): void {
  kept.hoardFavorites = favorites;
  store(HOARD_FAVORITES_KEY, JSON.stringify({ version: 1, favorites }));
  renderHoardFavorites();
}

function renderHoardFavorites(): void {
  const { hoardFavorites: favorites } = kept;
  const rows = favorites.map(({ id, name, waves }) => {
    const enemies = waves.reduce((total, wave) => total + hoardWaveTotalCount(wave), 0);
    return { value: id, text: `${name} · ${waves.length} wave(s) · ${enemies} enemies`, isOurs: true };
  });
  setRows(hoardFavoriteSelect, rows.length ? rows : [{ value: "", text: "(none saved)" }]);
  if (rows.length) {
    const text = `${rows.length} favorite(s) saved · Load replaces the current plan`;
    setLine(hoardFavoriteSummary, text);
  } else setLine(hoardFavoriteSummary, "Save Full Plan or Save Selected Wave");
}

const selectedHoardFavorite = (): HoardFavorite | undefined =>
  kept.hoardFavorites.find(({ id }) => id === hoardFavoriteSelect.value);

const enemiesOf = ({ waves }: HoardFavoriteDraft): string[] =>
  waves.flatMap(({ entries }) => entries.map(({ actor_id }) => actor_id));

/** Whoever goes on with a plan keeps some of its enemies. */
const goesOn = (before: HoardFavorite, draft: HoardFavoriteDraft): boolean =>
  before.waves.length <= draft.waves.length &&
  enemiesOf(draft).some((enemy) => enemiesOf(before).includes(enemy));

type Outcome = [text: string, kind: Kind];

async function upsertHoardFavorite(given: HoardFavoriteDraft): Promise<Outcome> {
  const draft = hoardFavoriteDraft(given);
  if (!draft.name) return ["Enter a favorite name first.", "warning"];
  if (!draft.waves.length) return ["Nothing to save — add actors first.", "warning"];
  const { favorite, favorites, before, dropped } = withHoardFavorite(kept.hoardFavorites, draft);
  const isNamed = getValue(hoardFavoriteName) !== "";
  // A wave is easily saved under the name of its plan, or of the wave before it, or, without a name of its own, in the
  // place of another one.
  const isMeant = isNamed && before && goesOn(before, draft);
  const lost = dropped ?? (isMeant ? undefined : before);
  if (lost) {
    const text = `This takes the place of the favorite “${lost.name}” (${lost.waves.length} wave(s)).`;
    const answer = await askPlayer({ title: "Save favorite", text, confirm: "Save favorite" });
    if (!answer) return ["Cancelled.", "warning"];
  }
  keepFavorites(favorites);
  hoardFavoriteSelect.value = favorite.id;
  // The next wave has another number.
  if (isNamed) hoardFavoriteName.value = favorite.name;
  const { name, waves } = favorite;
  return [`${before ? "Updated" : "Saved"} favorite “${name}” (${waves.length} wave(s)).`, "ok"];
}

const savePlan = (): Promise<Outcome> =>
  upsertHoardFavorite({ name: getValue(hoardFavoriteName), kind: "plan", waves: planState.hoardWaves });

async function saveWave(): Promise<Outcome> {
  const wave = selectedHoardWave();
  if (!wave.entries.length) return ["Selected wave is empty — add actors first.", "warning"];
  const name = getValue(hoardFavoriteName) || ZorvTranslateUi.text(`Wave ${selectedWaveNumber()}`);
  return upsertHoardFavorite({ name, kind: "wave", waves: [wave] });
}

function loadSelectedHoardFavorite(): Outcome {
  const favorite = selectedHoardFavorite();
  if (!favorite) return ["Pick a favorite in the selector first.", "warning"];
  const { name } = favorite;
  const before = getValue(hoardFavoriteName);
  // Under this name, the plan of before would take the favorite's place. To choose it has written that here already.
  whenTakenBack(() => {
    if (getValue(hoardFavoriteName) === name) hoardFavoriteName.value = before === name ? "" : before;
  });
  setWaves(favorite.waves.map(cloneHoardWave), 0);
  planChanged();
  hoardFavoriteName.value = name;
  return [`Loaded favorite “${name}”.`, "ok"];
}

function deleteSelectedHoardFavorite(): Outcome {
  const favorite = selectedHoardFavorite();
  if (!favorite) return ["Pick a favorite to delete.", "warning"];
  keepFavorites(kept.hoardFavorites.filter((other) => other !== favorite));
  return [`Deleted favorite “${favorite.name}”.`, "ok"];
}

export function wireFavorites(): void {
  const buttons = {
    "#hoardFavoriteSavePlanBtn": savePlan,
    "#hoardFavoriteSaveWaveBtn": saveWave,
    "#hoardFavoriteLoadBtn": loadSelectedHoardFavorite,
    "#hoardFavoriteDeleteBtn": deleteSelectedHoardFavorite,
  };
  for (const [button, run] of Object.entries(buttons)) {
    const press = once(async (control) => {
      const [text, kind] = await run();
      answerTo(control).tell({ text, kind });
    });
    onClick(button, press);
  }
  hoardFavoriteSelect.addEventListener("change", () => {
    hoardFavoriteName.value = selectedHoardFavorite()?.name ?? "";
  });
}
