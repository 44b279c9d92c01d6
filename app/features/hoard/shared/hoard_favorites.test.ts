import assert from "node:assert/strict";
import { test } from "node:test";
import {
  type HoardFavorite,
  hoardFavoriteDraft,
  normalizeHoardFavoriteName,
  readHoardFavorites,
  withHoardFavorite,
} from "./hoard_favorites.ts";
import { defaultHoardWave } from "./hoard_wave.ts";

const full = defaultHoardWave({ actor_id: "A", count: 3 });
const empty = defaultHoardWave();

test("a name is short and has single blanks", () => {
  const names = { "  Boss \n rush ": "Boss rush", "   ": "", [`${"x".repeat(63)} y`]: "x".repeat(63) };
  for (const [given, name] of Object.entries(names)) assert.equal(normalizeHoardFavoriteName(given), name);
});

test("favorites are read without those that say nothing", () => {
  const favorites = [
    { id: "a", name: " One ", kind: "plan", waves: [full, empty], saved_at: "then" },
    { name: "Two", waves: [full, full] },
    { id: "c", name: "Empty", waves: [empty] },
    { id: "d", waves: [full] },
    "text",
  ];
  const [one, two, ...others] = readHoardFavorites({ favorites });
  assert.deepEqual(one, { id: "a", name: "One", kind: "wave", waves: [full], saved_at: "then" });
  assert.equal(two?.kind, "plan");
  assert.match(two?.id ?? "", /^fav_\d+_[0-9a-z]{6}$/);
  assert.deepEqual(others, []);
  assert.deepEqual(readHoardFavorites(undefined), []);
});

test("a favorite takes the place of its namesake, or comes first and may push out the last", () => {
  const forty: HoardFavorite[] = Array.from({ length: 40 }, (_, at) => ({
    id: `fav_${at}`,
    name: `Hoard ${at}`,
    kind: "wave",
    waves: [full],
    saved_at: "",
  }));
  const draft = (name: string) => hoardFavoriteDraft({ name, kind: "plan", waves: [full, empty, full] });

  const updated = withHoardFavorite(forty, draft("HOARD  5"));
  assert.equal(updated.before, forty[5]);
  assert.equal(updated.dropped, undefined);
  assert.equal(updated.favorites[5], updated.favorite);
  const { id, name, waves } = updated.favorite;
  assert.deepEqual([id, name, waves.length], ["fav_5", "HOARD 5", 2]);

  const added = withHoardFavorite(forty, draft("New"));
  assert.equal(added.before, undefined);
  assert.equal(added.dropped, forty[39]);
  assert.deepEqual(added.favorites, [added.favorite, ...forty.slice(0, 39)]);
});
