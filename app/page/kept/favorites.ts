/** The user's favorites, whatever they are favorites of, and what he notes about each. */

import { oneLine } from "../../shared/one_line.ts";
import type { FavoriteNotes, StoreReadResult, StoreWriteReply } from "../../shared/profile_stores.ts";
import { answerTo, type Told } from "../actions/answers.ts";
import { heldFile } from "./held_file.ts";

type Favorites<Favorite> = Readonly<Record<string, Favorite>>;

interface FavoritesFile<Favorite> {
  version: 1;
  favorites: Record<string, Favorite>;
}

interface FavoritesIn<Favorite> {
  /** Begins the sentences about them: "My Favorites". */
  name: string;
  load(): Promise<StoreReadResult<FavoritesFile<Favorite>>>;
  save(file: FavoritesFile<Favorite>): Promise<StoreWriteReply<FavoritesFile<Favorite>>>;
  /** Hears of each change, also before it is saved. The problem says why there are none. */
  show(favorites: Favorites<Favorite>, problem: string): void;
}

type Notes = Pick<FavoriteNotes, "label" | "note">;

const toldWith = (text: string, [warning]: readonly string[]): Told =>
  warning ? { text, kind: "warning", details: warning } : { text, kind: "ok" };

/** Each change is seen at once, and gives what to tell of it in the end. */
export function heldFavorites<Favorite extends FavoriteNotes>({
  name,
  load,
  save,
  show,
}: FavoritesIn<Favorite>) {
  let favorites: Favorites<Favorite> = {};
  let loadProblem = "";
  const file = heldFile<FavoritesFile<Favorite>>({
    load,
    save,
    show(data, problem) {
      loadProblem = problem && `${name} failed to load: ${problem}`;
      favorites = data?.favorites ?? {};
      show(favorites, loadProblem);
    },
  });

  async function change(
    changed: (favorites: Record<string, Favorite>) => Record<string, Favorite>,
    success = "Saved.",
  ): Promise<Told> {
    const reply = await file.change(({ favorites }) => ({ version: 1, favorites: changed(favorites) }));
    if (reply.ok) return toldWith(success, reply.warnings);
    return { text: loadProblem || `${name} failed to save: ${reply.message}`, kind: "bad" };
  }

  const now = () => new Date().toISOString();

  /** Whoever has hit the wrong star gets his notes back with the next click. */
  const removed = new Map<string, Favorite>();

  return {
    /** Gives what the user has to know of it, if anything. */
    async load(): Promise<Told | undefined> {
      const reply = await file.load();
      if (!reply.ok) return { text: loadProblem, kind: "bad" };
      return reply.warnings[0] ? toldWith("", reply.warnings) : undefined;
    },

    /** The newest stands last. */
    async add(
      key: string,
      favorite: Omit<Favorite, "created_at" | "updated_at">,
      success?: string,
    ): Promise<Told> {
      const time = now();
      const added = { ...favorite, created_at: time, ...removed.get(key), updated_at: time } as Favorite;
      const told = await change(
        (favorites) => (Object.hasOwn(favorites, key) ? favorites : { ...favorites, [key]: added }),
        success,
      );
      // The file takes no key of just any form: then the warning is all there is to tell.
      return told.details && !Object.hasOwn(favorites, key) ? { ...told, text: "" } : told;
    },

    setNotes(key: string, notes: Notes, success?: string): Promise<Told> {
      const updated_at = now();
      return change((favorites) => {
        const favorite = Object.hasOwn(favorites, key) && favorites[key];
        return favorite ? { ...favorites, [key]: { ...favorite, ...notes, updated_at } } : favorites;
      }, success);
    },

    /** `back` brings it back, once the user wants that. */
    async remove(key: string, success?: string, back?: () => unknown): Promise<Told> {
      const favorite = favorites[key];
      if (favorite) removed.set(key, favorite);
      const told = await change(({ [key]: _, ...others }) => others as Record<string, Favorite>, success);
      return back && told.kind !== "bad" ? { ...told, undo: back } : told;
    },
  };
}

interface NotesForm {
  label: HTMLInputElement;
  note: HTMLInputElement;
  save: HTMLButtonElement;
}

const NONE_CHOSEN = "Select a favorite first";

/**
 * The fields for one favorite's notes, in a form of their own. Gives the function that shows a favorite, or none. What
 * the user has typed is there again when he comes back to it, until he saves it.
 */
export function notesForm(
  { label, note, save }: NotesForm,
  store: (key: string, notes: Notes) => Promise<Told>,
) {
  let shown = "";
  let shownKey = "";
  let before: Notes = { label: "", note: "" };
  /** Typed for favorites that the user has left, or removed. */
  const unsaved = new Map<string, Notes>();
  const typedNotes = (): Notes => ({ label: label.value, note: note.value });
  const isChanged = (): boolean => label.value !== before.label || note.value !== before.note;

  function fill(notes: Notes): void {
    label.value = notes.label;
    note.value = notes.note;
  }

  // Tests of plain rules import features where there is no page.
  label?.form?.addEventListener("submit", async () => {
    const [key, typed, answer] = [shownKey, typedNotes(), answerTo(save)];
    // What is stored may be what was there before, and not what he sees.
    shown = "";
    const told = await store(key, { label: oneLine(typed.label), note: oneLine(typed.note) });
    answer.tell(told);
    if (told.kind !== "bad") return;
    if (key === shownKey) fill(typed);
    else unsaved.set(key, typed);
  });
  return (key: string, favorite: FavoriteNotes | undefined): void => {
    const next = JSON.stringify([key, favorite?.label, favorite?.note]);
    if (next === shown) return;
    shown = next;
    if (isChanged() && (shownKey !== key || !favorite)) unsaved.set(shownKey, typedNotes());
    shownKey = key;
    before = { label: favorite?.label ?? "", note: favorite?.note ?? "" };
    fill((favorite && unsaved.get(key)) ?? before);
    if (favorite) unsaved.delete(key);
    for (const control of [label, note, save]) control.disabled = !favorite;
    label.placeholder = favorite ? "Favorite display name" : NONE_CHOSEN;
    note.placeholder = favorite ? "Optional personal note" : NONE_CHOSEN;
  };
}
