import assert from "node:assert/strict";
import { test } from "node:test";
import { detectDlc } from "./detect_dlc.ts";
import { type KnownCard, type QebSubmitFields, submitFieldsFromCard } from "./submission_fields.ts";

test("a card's kind becomes what the code site calls it", () => {
  const cases: [KnownCard, Partial<QebSubmitFields>][] = [
    [
      { item_type: "Sniper Rifle", manufacturer: "JAKOBS", rarity: "Pearlescent" },
      { category: "Jakobs", type: "Sniper", manufacturer: "Jakobs", rarity: "Pearl", customType: false },
    ],
    [
      { item_type: "Classmod", character_class: "Vex" },
      { category: "Classmod", type: "Siren" },
    ],
    [
      { item_type: "HEAVY WEAPON", manufacturer: "Torgue" },
      { type: "Heavy Weapon", customType: false },
    ],
    [{ item_type: "Classmod" }, { category: "Classmod", type: "", customType: false }],
    [{ item_type: "AI" }, { category: "Unknown", type: "AI", customType: false }],
    [
      { item_type: "SMG", manufacturer: "Jakobs" },
      { type: "SMG", customType: true },
    ],
    [
      { item_type: "SMG", manufacturer: "Somebody Else" },
      { category: "Somebody Else", manufacturer: "", customType: false },
    ],
    [{}, { name: "", category: "", type: "", rarity: "", notes: "" }],
  ];
  for (const [card, expected] of cases) {
    const fields = submitFieldsFromCard(card, "");
    assert.deepEqual({ ...fields, ...expected }, fields);
  }
});

test("the notes say what is on the card", () => {
  const card = { part_names: ["Barrel", "", "Grip"], red_text: ["Ouch."], description_lines: ["Burns."] };
  assert.equal(
    submitFieldsFromCard(card, "").notes,
    "{1} - Barrel\n{3} - Grip\nRed text: Ouch.\nEffect: Burns.",
  );
});

test("an item's parts tell its content pack", () => {
  const cases: Record<string, string> = {
    "": "Base Game",
    "22, 0, 1, 50| 2, 1754|| {88} {2} {5} {87}|": "Base Game",
    "#13, 0, 1, 50|| {83}|": "Stone Demon",
    "{83} {013:083}": "Stone Demon",
    "13, 0, 1, 50|| {83} {13:[1 85,2]}|": "Mixed DLC",
    "2, 0, 1, 50|| {79} {81} {5:[ ]}|": "Story Pack 1",
    "13, 0, 1, 50|| {19} {2:80}|": "Mixed DLC",
  };
  for (const [text, pack] of Object.entries(cases)) assert.equal(detectDlc(text), pack, text);
});
