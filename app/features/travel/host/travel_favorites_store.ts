import { handlersOf } from "../../../host/operation_registry.ts";
import { favoriteNotes, favoritesStore, normalizeFavorites } from "../../../host/profile_stores/favorites.ts";
import { shortened, storedText } from "../../../host/profile_stores/stored_fields.ts";
import { textOf } from "../../../shared/loose_values.ts";
import {
  type TravelFavorite,
  type TravelFavorites,
  travelFavoritesOperations,
} from "../shared/travel_favorites.ts";

export const FAVORITES_FILENAME = "travel_favorites.json";
const FAVORITES_VERSION = 1;
const KIND_MAP = "map";
const KIND_STATION = "station";

const emptyFavorites = (): TravelFavorites => ({ version: FAVORITES_VERSION, favorites: {} });

function normalizeKind(value: unknown): TravelFavorite["kind"] | "" {
  const kind = textOf(value).toLowerCase();
  return kind === KIND_MAP || kind === KIND_STATION ? kind : "";
}

function normalizeLocationId(value: unknown): string {
  const id = textOf(value);
  return /^[\w./:-]{1,240}$/.test(id) ? id : "";
}

/** Empty when there can be no such favorite. */
function favoriteKey(rawKind: unknown, rawId: unknown): string {
  const kind = normalizeKind(rawKind);
  const id = normalizeLocationId(rawId);
  return kind && id && `${kind}:${id}`;
}

export const normalizeFavoritesPayload = (payload: unknown, now: Date) =>
  normalizeFavorites<TravelFavorite>(payload, "Skipped invalid travel favorite: ", (rawKey, fields) => {
    const [, keyKind, keyId] = /^([^:]*):(.*)$/s.exec(rawKey) ?? [];
    const kind = normalizeKind(fields.kind) || normalizeKind(keyKind);
    const id = normalizeLocationId(fields.id) || normalizeLocationId(keyId);
    if (!kind || !id) return undefined;
    const world = kind === KIND_STATION ? shortened(storedText(fields.world), 160) : "";
    return [favoriteKey(kind, id), { kind, id, world, ...favoriteNotes(fields, id, now) }];
  });

const store = favoritesStore<TravelFavorite>(FAVORITES_FILENAME, {
  empty: emptyFavorites,
  normalize: normalizeFavoritesPayload,
  emptyWarning: "Travel favorites file was empty; started a clean list.",
  malformedWarning: "Travel favorites file was malformed and was ignored: ",
});
export const { filePath: favoritesFilePath } = store;

export function travelFavoritesHandlers(profile: string) {
  const { load, save } = store.operations(profile);
  return handlersOf(travelFavoritesOperations, { loadTravelFavorites: load, saveTravelFavorites: save });
}
