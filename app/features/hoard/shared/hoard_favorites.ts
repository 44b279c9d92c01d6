/** Waves and plans that the player has saved under a name. */

import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { oneLine } from "../../../shared/one_line.ts";
import { defaultHoardWave, type HoardWave } from "./hoard_wave.ts";

const HOARD_MAX_FAVORITES = 40;
const LONGEST_NAME = 64;

export interface HoardFavorite {
  id: string;
  /** No two have the same, whatever the case of its letters. */
  name: string;
  kind: "wave" | "plan";
  /** Each has at least one enemy. */
  waves: HoardWave[];
  /** In the form of ISO 8601; empty when it is not known. */
  saved_at: string;
}

export const normalizeHoardFavoriteName = (name: unknown): string =>
  oneLine(textOf(name)).slice(0, LONGEST_NAME).trimEnd();

const wavesWithEnemies = (waves: unknown): HoardWave[] =>
  recordsOf(waves)
    .map((wave) => defaultHoardWave(wave))
    .filter(({ entries }) => entries.length);

const newId = (): string => `fav_${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;

/** Without a name or an enemy it is no favorite. */
export const readHoardFavorites = (stored: unknown): HoardFavorite[] =>
  recordsOf(recordOf(stored).favorites)
    .map(({ id, name, waves, saved_at }): HoardFavorite => {
      const read = wavesWithEnemies(waves);
      return {
        id: textOf(id) || newId(),
        name: normalizeHoardFavoriteName(name),
        kind: read.length === 1 ? "wave" : "plan",
        waves: read,
        saved_at: textOf(saved_at),
      };
    })
    .filter(({ name, waves }) => name && waves.length)
    .slice(0, HOARD_MAX_FAVORITES);

export type HoardFavoriteDraft = Pick<HoardFavorite, "name" | "kind" | "waves">;

/** What is to be saved, in its final form; it may have turned out empty. */
export const hoardFavoriteDraft = ({ name, kind, waves }: HoardFavoriteDraft): HoardFavoriteDraft => ({
  name: normalizeHoardFavoriteName(name),
  kind,
  waves: wavesWithEnemies(waves),
});

/** Takes the place of the one with its name, or else the first; then the last one may have to go. */
export function withHoardFavorite(favorites: readonly HoardFavorite[], draft: HoardFavoriteDraft) {
  const isSame = ({ name }: HoardFavorite) => name.toLowerCase() === draft.name.toLowerCase();
  const before = favorites.find(isSame);
  const favorite = { id: before?.id ?? newId(), ...draft, saved_at: new Date().toISOString() };
  const all = before
    ? favorites.map((other) => (other === before ? favorite : other))
    : [favorite, ...favorites];
  return {
    favorite,
    before,
    favorites: all.slice(0, HOARD_MAX_FAVORITES),
    dropped: all[HOARD_MAX_FAVORITES],
  };
}
