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

// Its list has nothing but the code.
const bare = codeEntry({ name: "QEB Serial", serial: "@Ubare" });
keepItem(bare, { ...bare, name: "Larkwhistle", type: "Pistol", manufacturer: "Jakobs", element: "Shock" });

test("a code is found by what its card shows, and by what its list says", () => {
  const wanted: Partial<Wanted>[] = [
    { search: "shock jakobs larkwhistle qeb" },
    { choices: { type: "Pistol", manufacturer: "Jakobs" } },
  ];
  for (const one of wanted) {
    const found = findCodes([...codes, bare], { search: "", section: "Legit", choices: {}, ...one });
    assert.deepEqual(found, [bare], JSON.stringify(one));
  }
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
