import { recordOf } from "../../shared/loose_values.ts";
import { oneLine } from "../../shared/one_line.ts";
import { isRecord } from "../../shared/plain_data.ts";
import type { FavoriteNotes } from "../../shared/profile_stores.ts";
import type { StoreFormat } from "./json_store.ts";
import { profileStore } from "./profile_store.ts";
import { fileWith, shortened, storedText, storedTime } from "./stored_fields.ts";

interface Favorites<Favorite> {
  version: 1;
  favorites: Record<string, Favorite>;
}

const normalizeFavoriteLabel = (value: unknown, fallback = ""): string =>
  shortened(oneLine(storedText(value, fallback)), 160);

const normalizeFavoriteNote = (value: unknown): string => shortened(oneLine(storedText(value)), 320);

export const favoriteNotes = (fields: Record<string, unknown>, name: string, now: Date): FavoriteNotes => ({
  label: normalizeFavoriteLabel(fields.label, name),
  note: normalizeFavoriteNote(fields.note),
  created_at: storedTime(fields.created_at, now),
  updated_at: storedTime(fields.updated_at, now),
});

const favoritesIn = (payload: unknown) => Object.entries(recordOf(recordOf(payload).favorites));

/** `normalize` gives each favorite its key and its form, or nothing when it can't be kept. */
export function normalizeFavorites<Favorite>(
  payload: unknown,
  skippedWarning: string,
  normalize: (rawKey: string, fields: Record<string, unknown>) => [key: string, Favorite] | undefined,
): { data: Favorites<Favorite>; warnings: string[] } {
  const kept: [string, Favorite][] = [];
  const warnings: string[] = [];
  for (const [rawKey, value] of favoritesIn(payload)) {
    const favorite = normalize(rawKey, isRecord(value) ? value : { label: value });
    if (favorite) kept.push(favorite);
    else warnings.push(skippedWarning + rawKey);
  }
  // An assignment would take the key `__proto__` for something else, and lose the favorite.
  return { data: { version: 1, favorites: Object.fromEntries(kept) }, warnings };
}

/** One of the user's files with favorites. */
export const favoritesStore = <Favorite>(
  filename: string,
  format: Omit<StoreFormat<Favorites<Favorite>>, "recognizes">,
) =>
  profileStore<Favorites<Favorite>>(
    filename,
    { ...format, recognizes: fileWith({ favorites: isRecord }) },
    {
      entriesOf: ({ favorites }) => Object.entries(favorites),
      merged: (payload, { favorites }, { isNews, isUntouched }) => ({
        favorites: Object.fromEntries([
          ...favoritesIn(payload).flatMap(([key, favorite]): [string, unknown][] => {
            if (!isUntouched(key)) return [[key, favorite]];
            return Object.hasOwn(favorites, key) ? [[key, favorites[key]]] : [];
          }),
          ...Object.entries(favorites).filter(([key]) => isNews(key)),
        ]),
      }),
    },
  );
