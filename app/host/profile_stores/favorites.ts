import { recordOf } from "../../shared/loose_values.ts";
import { oneLine } from "../../shared/one_line.ts";
import { isRecord } from "../../shared/plain_data.ts";
import type { FavoriteNotes } from "../../shared/profile_stores.ts";
import type { HostCallContext } from "../operation_registry.ts";
import { queueSettingsWrite } from "../write_queue.ts";
import { createCallersCopies } from "./callers_copies.ts";
import { type StoreFormat, writeStore } from "./json_store.ts";
import { profileStore } from "./profile_store.ts";
import { shortened, storedText, storedTime } from "./stored_fields.ts";

interface Favorites<Favorite> {
  version: 1;
  favorites: Record<string, Favorite>;
}

export const normalizeFavoriteLabel = (value: unknown, fallback = ""): string =>
  shortened(oneLine(storedText(value, fallback)), 160);

export const normalizeFavoriteNote = (value: unknown): string => shortened(oneLine(storedText(value)), 320);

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

/** One of the user's files with favorites, of which the page and the phone may each add some. */
export function favoritesStore<Favorite>(filename: string, format: StoreFormat<Favorites<Favorite>>) {
  const store = profileStore(filename, format);
  const copies = createCallersCopies<Favorites<Favorite>>({
    read: store.read,
    write: (path, payload) => writeStore(path, format, payload),
    queue: queueSettingsWrite,
    keysOf: (payload) => favoritesIn(payload).map(([key]) => key),
    withNews: (payload, stored, isNews) => ({
      favorites: Object.fromEntries([
        ...favoritesIn(payload),
        ...favoritesIn(stored).filter(([key]) => isNews(key)),
      ]),
    }),
  });

  const operations = (profile: string) => {
    const path = store.filePath(profile);
    return {
      load: ({ sender }: HostCallContext) => copies.load(sender.id, path),
      save: ({ sender }: HostCallContext, payload: unknown) => copies.save(sender.id, path, payload),
    };
  };
  return { ...store, operations };
}
