import assert from "node:assert/strict";
import { test } from "node:test";
import type { ActorCatalog } from "./actor_catalog.ts";
import { readActorCatalog } from "./actor_index.ts";
import { devMyFavoriteLabelInfo, devQuickPickLabelInfo } from "./row_titles.ts";

const catalog = {
  categories: {
    All: ["Char_Fox", "IO_Crate", " Char_Fox ", "", "Pure"],
    Characters: ["Char_Fox"],
    Odd: "no list",
  },
  display_names: { Char_Fox: "Cinder Fox", IO_Crate: "ammo crate" },
  favorites: { Char_Queen: "Lost Loot Queen", Char_Fox: "Fox", Char_Wick: "???" },
  actor_metadata: {
    Char_Queen: {
      is_boss: true,
      reference_display_name: "Briar Queen",
      dedicated_drop: { gun: "Thornwick" },
    },
    Char_Wick: { is_true_boss: true },
    Airship: { ai_category: "Ship" },
    constructor: "no record",
  },
  spawn_metadata: { IO_Crate: { label: "Crate" } },
} as unknown as ActorCatalog;

const notes = (label: string) => ({ label, note: "", created_at: "", updated_at: "" });
const read = readActorCatalog(catalog);
const actors = read({ Mine: notes("My old friend"), Char_Fox: notes("Ginger") });

test("the lists hold each actor once, by its label, with the player's own", () => {
  const lists: Record<string, string[]> = {
    Boss: ["Char_Queen", "Char_Wick"],
    "★ Favorites": ["Char_Fox", "Mine"],
    All: ["Airship", "IO_Crate", "Char_Queen", "Char_Wick", "Char_Fox", "constructor", "Mine", "Pure"],
    Characters: ["Char_Queen", "Char_Wick", "Char_Fox"],
    "Interactive Objects": ["IO_Crate"],
    "Loot Reference": ["Airship", "Char_Queen", "Char_Wick", "constructor"],
    "IO Spawn Catalog": ["IO_Crate"],
    Odd: [],
    constructor: [],
  };
  for (const [category, list] of Object.entries(lists)) {
    assert.deepEqual(actors.devActorsForCategoryName(category), list, category);
  }
  assert.deepEqual(actors.devCategoryNames(), [
    "Boss",
    "★ Favorites",
    "All",
    "Characters",
    "Loot Reference",
    "IO Spawn Catalog",
  ]);
  assert.deepEqual(read({}).devActorsForCategoryName("★ Favorites"), []);
  assert.deepEqual(readActorCatalog({})({}).devCategoryNames(), ["Boss", "★ Favorites"]);
});

test("what an actor belongs to", () => {
  const of = (key: string) => {
    const { categories, primaryCategory } = actors.devActor(key);
    return [...categories, primaryCategory];
  };
  assert.deepEqual(of("Char_Queen"), ["Characters", "Loot Reference", "Characters"]);
  assert.deepEqual(of("Char_Wick"), ["Loot Reference", "Loot Reference"]);
  assert.deepEqual(of("IO_Crate"), ["Interactive Objects", "IO Spawn Catalog", "Interactive Objects"]);
  assert.deepEqual(of("Pure"), ["Other / Uncategorized"]);
  const known = ["Mine", " Pure ", "Nobody", ""].map(actors.devActorExistsInCatalog);
  assert.deepEqual(known, [true, true, false, false]);
});

test("players find an actor by any of its names, with blanks or without", () => {
  const found: Record<string, string[]> = {
    "lost loot": ["Char_Queen"],
    LostLoot: ["Char_Queen"],
    "true boss": ["Char_Wick"],
    thornwick: ["Char_Queen"],
    ginger: ["Char_Fox"],
    "old friend": ["Mine"],
    zebra: [],
    лиса: [],
  };
  const all = actors.devAllKnownActors();
  for (const [words, list] of Object.entries(found)) {
    assert.deepEqual(actors.devFindActors(all, words), list, words);
  }
  assert.deepEqual(actors.devFindActors(all, " -?- "), all);
  assert.deepEqual(read({}).devFindActors(all, "ginger"), []);
});

test("a label of the Example List that is no name, or another's, gives way", () => {
  const about = (referenceLabel: string, displayName: string, key = "Char_Brute") =>
    devQuickPickLabelInfo({ ...actors.devActor(key), referenceLabel, displayName });
  const cases: [ReturnType<typeof about>, string, string][] = [
    [about("Big Brute", "Brute"), "Big Brute", "Mapped: Brute"],
    [about("the  BRUTE", "The Brute"), "the  BRUTE", ""],
    [about("Old Tom", "Brute"), "Brute", "Reference: Old Tom"],
    [about("Old Tom", ""), "Old Tom", ""],
    [about("???", "Brute"), "Brute", "Reference: ???"],
    [about("- _", ""), "Brute", ""],
    [about("char brute", ""), "Brute", ""],
    [about("", "Brute"), "Brute", ""],
  ];
  for (const [info, primary, secondary] of cases) assert.deepEqual(info, { primary, secondary });
});

test("a favorite is called as the player calls it, and found by its other names", () => {
  const about = (own: string, displayName = "", referenceLabel = "") =>
    Object.values(
      devMyFavoriteLabelInfo({ ...actors.devActor("Char_Brute"), displayName, referenceLabel }, own),
    );
  assert.deepEqual(about("Bob", "Brute"), ["Bob", "Mapped: Brute"]);
  assert.deepEqual(about("brute!", "Brute", "Old Tom"), ["brute!", "Reference: Old Tom"]);
  assert.deepEqual(about("", "", "Old Tom"), ["Old Tom", ""]);
  assert.deepEqual(about(""), ["Brute", ""]);
});
