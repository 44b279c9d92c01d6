import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import * as filters from "./catalog_filters.ts";
import type { CodeCatalogEntry } from "./code_catalog.ts";
import { ANY_DLC, QEB_DLC_SEARCH_OPTIONS, QEB_SEARCH_TYPE_OPTIONS } from "./site_words.ts";

type Known = Partial<CodeCatalogEntry>;

const passed = (
  entry: Known,
  choices: readonly string[],
  filter: (wanted: string) => (entry: CodeCatalogEntry) => boolean,
): string[] => choices.filter((choice) => filter(choice)(codeEntry(entry)));

test("an item passes the filter of its type, however its list calls it", () => {
  const cases: [Known, string[]][] = [
    [{ type: "sniper rifle" }, ["Sniper"]],
    [{ type: "Heavy Gun Ordnance" }, ["Heavy Weapon"]],
    [{ type: "Ordnance" }, ["Grenade"]],
    [{ type: "Class Mod", character_class: "Vex" }, ["Classmod", "Vex"]],
    [{ type: "Classmod", character_class: "c4$h" }, ["Classmod", "C4SH"]],
    [{ type: "Exo Soldier" }, ["Classmod", "Rafa"]],
    [{ category: "class mods" }, ["Classmod"]],
    [{ type: "Firmware" }, []],
  ];
  for (const [entry, expected] of cases) {
    assert.deepEqual(passed(entry, QEB_SEARCH_TYPE_OPTIONS, filters.matchesItemTypeFilter), expected);
  }
});

test("an item passes the filter of its maker and of its rarity", () => {
  const makers = ["Jakobs", "CoV"];
  assert.deepEqual(passed({ manufacturer: "JAKOBS" }, makers, filters.matchesManufacturerFilter), ["Jakobs"]);
  assert.deepEqual(passed({ category: "cov" }, makers, filters.matchesManufacturerFilter), ["CoV"]);
  assert.deepEqual(passed({ manufacturer: "Not Jakobs" }, makers, filters.matchesManufacturerFilter), []);

  const rarities = ["All", "Legendary", "Pearlescent"];
  assert.deepEqual(passed({ rarity: "pearl" }, rarities, filters.matchesRarityFilter), [
    "All",
    "Pearlescent",
  ]);
  assert.deepEqual(passed({}, rarities, filters.matchesRarityFilter), ["All"]);
});

test("an item passes the filters of its content packs", () => {
  const choices = QEB_DLC_SEARCH_OPTIONS.map(({ value }) => value);
  const cases: [Known, string[]][] = [
    [{}, ["Base Game"]],
    [{ dlc: "Base Game" }, ["Base Game"]],
    [{ dlc: "Gilded Glory", catalog_parameters: { dlc: "gilded glory" } }, [ANY_DLC, "Gilded Glory"]],
    [
      { dlc: "Stone Demon", catalog_parameters: { content: ["Bounty Pack 3"] } },
      [ANY_DLC, "Stone Demon", "Bounty Pack 2", "Bounty Pack 3", "Mixed DLC"],
    ],
  ];
  for (const [entry, expected] of cases) {
    assert.deepEqual(passed(entry, choices, filters.matchesDlcFilter), expected);
  }
});

test("every item is either legit or modded", () => {
  const entries = [{ listing: "QEB", classification: "Modded" }, { listing: "modded" }, {}].map(codeEntry);
  assert.deepEqual(filters.listingCounts(entries), { legit: 1, modded: 2 });
  assert.deepEqual(entries.map(filters.matchesListingSection("Legit")), [false, false, true]);
});
