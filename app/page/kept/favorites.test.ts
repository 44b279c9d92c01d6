import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import type { FavoriteNotes } from "../../shared/profile_stores.ts";
import { heldFavorites } from "./favorites.ts";

type File = { version: 1; favorites: Record<string, FavoriteNotes> };

let file: File;
let shown: Readonly<Record<string, FavoriteNotes>>;
let problem = "";

const favorites = heldFavorites<FavoriteNotes>({
  name: "My Favorites",
  load: async () => ({ ok: !problem, data: file, warnings: [], message: problem }),
  async save(changed) {
    if (problem) return { ok: false, message: problem };
    const { "two words": odd, ...kept } = changed.favorites;
    file = { version: 1, favorites: structuredClone(kept) };
    return { ok: true, data: file, warnings: odd ? ["Skipped: two words"] : [] };
  },
  show(favorites) {
    shown = favorites;
  },
});

const notes = (label: string): FavoriteNotes => ({ label, note: "", created_at: "then", updated_at: "then" });

beforeEach(async () => {
  problem = "";
  file = { version: 1, favorites: { fox: notes("Fox") } };
  await favorites.load();
});

test("a favorite that was removed by mistake comes back with its notes", async () => {
  await favorites.setNotes("fox", { label: "Ginger", note: "Feed at dawn" }, "");
  await favorites.remove("fox", "");
  assert.deepEqual(file.favorites, {});
  assert.deepEqual(await favorites.add("fox", notes("Fox"), "Added."), { text: "Added.", kind: "ok" });
  const { label, note, created_at } = file.favorites.fox ?? {};
  assert.deepEqual([label, note, created_at], ["Ginger", "Feed at dawn", "then"]);
});

test("a favorite that the file does not take is not called saved", async () => {
  const told = await favorites.add("two words", notes("Odd"), "Added.");
  assert.deepEqual(told, { text: "", kind: "warning", details: "Skipped: two words" });
});

test("quick changes are seen at once, and all kept", async () => {
  const changes = [favorites.add("owl", notes("Owl"), ""), favorites.remove("fox", "")];
  assert.deepEqual(Object.keys(shown), ["owl"]);
  await Promise.all(changes);
  assert.deepEqual(Object.keys(file.favorites), ["owl"]);
});

test("favorites that could not be read are never written over", async () => {
  problem = "EACCES";
  const told = { text: "My Favorites failed to load: EACCES", kind: "bad" };
  assert.deepEqual(await favorites.load(), told);
  assert.deepEqual(await favorites.add("owl", notes("Owl"), ""), told);
  problem = "";
  await favorites.add("owl", notes("Owl"), "");
  assert.deepEqual(Object.keys(file.favorites), ["fox", "owl"]);
});

test("a change that can't be saved is taken back, and says so", async () => {
  problem = "The disk is full.";
  assert.equal((await favorites.remove("fox", "")).text, "My Favorites failed to save: The disk is full.");
  assert.deepEqual(Object.keys(shown), ["fox"]);
});
