import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import { matchesSearchQuery } from "./catalog_search.ts";

const ENTRIES = {
  pistol: codeEntry({
    name: "Larkwhistle",
    category: "Jakobs",
    type: "Pistol",
    tags: ["fire"],
    notes: "Жар",
    serial: "@Ugr$Vex/Smg",
    url: "https://codes.test/Borderlands4/Codes.html",
  }),
  rifle: codeEntry({ name: "Milestone", manufacturer: "Daedalus", type: "Assault Rifle" }),
  siren: codeEntry({ name: "Vowkeeper", type: "Class Mod", character_class: "Vex" }),
  soldier: codeEntry({ name: "Oathbound", type: "Exo Soldier" }),
  dealer: codeEntry({ name: "House Odds", type: "C4SH" }),
  jar: codeEntry({ name: "Jam Jar", type: "Ordnance" }),
  sniper: codeEntry({ name: "Longtide", type: "Sniper" }),
};

test("a search finds what all of its words say, in any order and spelling", () => {
  const cases: Record<string, (keyof typeof ENTRIES)[]> = {
    "": ["pistol", "rifle", "siren", "soldier", "dealer", "jar", "sniper"],
    "  FIRE pistol jakobs ": ["pistol"],
    jakobspistol: ["pistol"],
    "assault-rifle": ["rifle"],
    жар: ["pistol"],
    "pistol rifle": [],
    classmods: ["siren", "soldier", "dealer"],
    vex: ["siren"],
    sirens: ["siren"],
    convex: [],
    raffa: ["soldier"],
    robodealer: ["dealer"],
    grenade: ["jar"],
    "sniper rifle": ["sniper"],
    // Codes and addresses are found by how they begin, and by pieces, but not by what they seem to say.
    order: [],
    smg: [],
    "@Ugr$Vex": ["pistol"],
    "https://codes.test/": ["pistol"],
    "x/sm": ["pistol"],
    "codes.test": ["pistol"],
  };
  for (const [query, expected] of Object.entries(cases)) {
    const matches = matchesSearchQuery(query);
    const found = Object.entries(ENTRIES).filter(([, entry]) => matches(entry));
    assert.deepEqual(
      found.map(([name]) => name),
      expected,
      query,
    );
  }
});
