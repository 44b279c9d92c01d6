import { handlersOf } from "../../../host/operation_registry.ts";
import { favoriteNotes, favoritesStore, normalizeFavorites } from "../../../host/profile_stores/favorites.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { FavoriteNotes } from "../../../shared/profile_stores.ts";
import { type DevSpawnerFavorites, devSpawnerFavoritesOperations } from "../shared/dev_spawner_favorites.ts";

export const FAVORITES_FILENAME = "dev_spawner_favorites.json";
const FAVORITES_VERSION = 1;

const emptyFavorites = (): DevSpawnerFavorites => ({ version: FAVORITES_VERSION, favorites: {} });

/** Empty for what can't be the name of an actor. */
function normalizeActorKey(value: unknown): string {
  const name = textOf(value);
  return /^\w{1,160}$/.test(name) ? name : "";
}

export const normalizeFavoritesPayload = (payload: unknown, now: Date) =>
  normalizeFavorites<FavoriteNotes>(payload, "Skipped invalid actor key: ", (rawKey, fields) => {
    const actor = normalizeActorKey(rawKey);
    return actor ? [actor, favoriteNotes(fields, actor, now)] : undefined;
  });

const store = favoritesStore<FavoriteNotes>(FAVORITES_FILENAME, {
  empty: emptyFavorites,
  normalize: normalizeFavoritesPayload,
  emptyWarning: "Favorites file was empty; started a clean list.",
  malformedWarning: "Favorites file was malformed and was ignored: ",
});

export function devSpawnerFavoritesHandlers(profile: string) {
  const { load, save } = store.operations(profile);
  return handlersOf(devSpawnerFavoritesOperations, {
    loadDevSpawnerFavorites: load,
    saveDevSpawnerFavorites: save,
  });
}
