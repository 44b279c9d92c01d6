import assert from "node:assert/strict";
import { test } from "node:test";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { normalizeCodeEntry } from "./code_entry.ts";

const page = "https://codes.test/QEB/Borderlands4/Codes.html";
const list = { key: "lootlemon", source: "Lootlemon", file: "codes.json" };
const entryOf = (row: unknown) => normalizeCodeEntry(row, list, page);

type Case = [row: object, says: Partial<CodeCatalogEntry>];

function check(cases: readonly Case[]): void {
  for (const [row, says] of cases) {
    const entry: Partial<CodeCatalogEntry> = entryOf({ serial: "@U1234", ...row }) ?? {};
    const read = Object.fromEntries(
      Object.keys(says).map((name) => [name, entry[name as keyof typeof says]]),
    );
    assert.deepEqual(read, says, JSON.stringify(row));
  }
}

test("a row has one code, whole and without what surrounds it", () => {
  check([
    [{ serial: "  @U1234  " }, { serial: "@U1234" }],
    [{ serial: "", base85: "@U9" }, { serial: "@U9" }],
    // A column too short for the code, which stands where the maker should be.
    [
      { serial: "@UABC", manufacturer: "@UABCDEFGH", type: "smg" },
      { serial: "@UABCDEFGH", manufacturer: "", category: "SMG" },
    ],
    [
      { serial: "", manufacturer: "@UABCDEFGH" },
      { serial: "@UABCDEFGH", manufacturer: "" },
    ],
    [
      { serial: "@UABCXY", manufacturer: "@UABCDEFGH" },
      { serial: "@UABCXY", manufacturer: "@UABCDEFGH" },
    ],
  ]);
  for (const row of [
    null,
    7,
    ["@U1234"],
    {},
    { serial: "@U12 34" },
    { serial: "@U" },
    { serial: { toString: 1 } },
  ]) {
    assert.equal(entryOf(row), undefined, JSON.stringify(row));
  }
});

test("makers, kinds and packs are found wherever a list keeps them", () => {
  check([
    [{ manufacturer: "COV" }, { manufacturer: "CoV", category: "CoV" }],
    [{ Maker: "C4SH" }, { manufacturer: "C4SH" }],
    [{ manufacturer: "Classmod", category: "Jakobs" }, { manufacturer: "Jakobs" }],
    [
      { manufacturer: "Classmod", type: "class mods" },
      { manufacturer: "", category: "Classmod", type: "Classmod" },
    ],
    [{ category: "Jakobs" }, { manufacturer: "Jakobs", category: "Jakobs", type: "" }],
    [{ category: "Sniper Rifles" }, { manufacturer: "", category: "Sniper", type: "Sniper" }],
    [
      { item_type: "Heavy Weapon", quality: "pearl" },
      { type: "Heavy Weapon", rarity: "Pearlescent" },
    ],
    [
      { dlc: "Stone Demon", votes: 9, catalog_parameters: { dlc: "Harmonica", votes: 3 } },
      { dlc: "Stone Demon", catalog_parameters: { dlc: "Stone Demon", votes: 3 } },
    ],
    [{ content: ["A", "B"] }, { dlc: "A,B", catalog_parameters: { dlc: ["A", "B"] } }],
  ]);
});

test("verdicts, listings and tags get one spelling", () => {
  check([
    [{ tags: "Legit; pearl|Legit,PEARL" }, { tags: ["Legit", "lootlemon", "pearl"] }],
    [{ tags: ["MODDED"] }, { classification: "Modded" }],
    [{ tags: ["MODDED"], validation: "legit" }, { classification: "Legit" }],
    [{ brevane: "Passed" }, { brevane_validator: "PASS" }],
    [{ brevane: "n/a" }, { brevane_validator: "N/A" }],
    [{}, { brevane_validator: "UNCHECKED", name: "Unnamed Code", listing: "Lootlemon" }],
    [{ source: "Custom-Static" }, { source: "Custom-Static", listing: "Custom Static" }],
  ]);
});

test("the level is the stated one, else the one in the item's text", () => {
  check([
    [{ level: "50 (max)" }, { item_level: 50 }],
    [{ item_level: 0, human: "12, 0, 1, 60| 2, 5|| {1}|" }, { item_level: 60 }],
    [{ item_level: 1000 }, { item_level: null }],
    [{ human: "12, 0, 1, 10000| 2, 5|| {1}|" }, { item_level: null }],
  ]);
});

test("a picture's address begins at the code site's page", () => {
  const folder = "https://codes.test/QEB/Borderlands4";
  check([
    [{ image: "img/150% Amp.png" }, { image_url: `${folder}/img/150%25%20Amp.png` }],
    [{ image: "a%20b.png" }, { image_url: `${folder}/a%20b.png` }],
    [{ image: "https://other.test/a.png" }, { image_url: "https://other.test/a.png" }],
    [{ image: "http://[" }, { image_url: "http://[" }],
    [{ image: "" }, { image_url: "" }],
  ]);
});

test("an entry tells where it comes from, and what it is called there", () => {
  check([
    [
      { title: "Jam Jar", uuid: " 42/A " },
      { aliases: ["Jam Jar"], raw_id: "42/A", source_file: "codes.json" },
    ],
    [{}, { aliases: [], raw_id: "" }],
  ]);
});

test("an entry has the same id at every load", () => {
  check([
    [{ id: "Item 42/A" }, { id: "lootlemon:item_42_a" }],
    [{ id: "###" }, { id: "lootlemon:5c5b8251bdb4b62e" }],
    [{}, { id: "lootlemon:ffaf85dc6edf5917" }],
  ]);
});
