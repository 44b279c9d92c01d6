import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import { findCodes, type Wanted } from "./find_codes.ts";
import { keepItem } from "./known_items.ts";

const codes = [
  codeEntry({
    name: "Thornwick",
    type: "SMG",
    rarity: "Legendary",
    tags: ["Fire"],
    creator: "Quill",
    item_level: 50,
    brevane_validator: "PASS",
    source: "QEB",
    sources: ["Lootlemon", "QEB"],
  }),
  codeEntry({ name: "Milestone", type: "Assault Rifle", rarity: "Rare", sources: ["QEB"], item_level: 5 }),
  codeEntry({ name: "Too Good", type: "SMG", classification: "Modded", brevane_validator: "legit" }),
];

test("the same search finds the same codes, also once a card has told more of one than its list", () => {
  const titled = codeEntry({ name: "My favourite", type: "SMG" });
  const find = (one: Partial<Wanted>) =>
    findCodes([...codes, titled], { search: "", section: "Legit", choices: {}, ...one });
  const wanted: Partial<Wanted>[] = [
    { search: "favourite" },
    { search: "larkwhistle" },
    { choices: { type: "Pistol" } },
    { choices: { type: "SMG" } },
  ];
  const before = wanted.map(find);
  keepItem(titled, { ...titled, name: "Larkwhistle", type: "Pistol" });
  assert.deepEqual(wanted.map(find), before);
});

const rows: [Partial<Wanted>, string[]][] = [
  [{}, ["Thornwick", "Milestone"]],
  [{ section: "Modded" }, ["Too Good"]],
  [{ search: "legendary smg fire" }, ["Thornwick"]],
  [{ choices: { source: "QEB", creator: "" } }, ["Thornwick", "Milestone"]],
  [{ choices: { source: "Lootlemon" } }, ["Thornwick"]],
  [{ choices: { creator: "Quill", type: "SMG", rarity: "Legendary" } }, ["Thornwick"]],
  [{ choices: { source: "qeb", creator: "QUILL" } }, ["Thornwick"]],
  [{ choices: { level: "5" } }, ["Milestone"]],
  [{ choices: { brevane: "Unchecked" } }, ["Milestone"]],
  [{ choices: { brevane: "Legit" }, section: "Modded" }, ["Too Good"]],
  [{ choices: { rarity: "Rare" }, search: "smg" }, []],
];

for (const [wanted, names] of rows) {
  test(`${JSON.stringify(wanted)} finds ${names.join(", ") || "nothing"}`, () => {
    const found = findCodes(codes, { search: "", section: "Legit", choices: {}, ...wanted });
    assert.deepEqual(
      found.map(({ name }) => name),
      names,
    );
  });
}
