import assert from "node:assert/strict";
import { test } from "node:test";
import { extract } from "./extract.ts";

test("the backpack and what is worn are told apart, in their order; lost loot is left alone", () => {
  const { items, ...summary } = extract(`
state:
  char_name: !name " Zoë "
  experience: [{type: Specialization, level: 7}, {type: Character, level: 050}]
  inventory:
    items:
      backpack:
        slot_2: !item {serial: '@Ub', flags: 1}
        1: {parts: [{serial: ''}, {serial: '@Ua'}], text: serial}
      lostloot: {slot_0: {serial: '@Ulost'}}
    equipped_inventory:
      equipped:
        slot_0: [&worn {serial: '@Ub'}, *worn]
`);
  assert.deepEqual(summary, {
    name: "Zoë",
    level: "050",
    suggestedFolder: "Zoë - Level 050",
    backpack: 2,
    equipped: 2,
  });
  assert.deepEqual(items, [
    { serial: "@Ub", section: "Backpack", name: "Backpack item 1" },
    { serial: "@Ua", section: "Backpack", name: "Backpack item 2" },
    { serial: "@Ub", section: "Equipped", name: "Equipped item 1" },
    { serial: "@Ub", section: "Equipped", name: "Equipped item 2" },
  ]);
});

test("a save that says little of its character still has a folder to suggest", () => {
  const { name, level, suggestedFolder } = extract(
    "state: {char_name: '', inventory: {items: {backpack: [{serial: '@Ua'}]}}}",
  );
  assert.deepEqual([name, level, suggestedFolder], ["Character", "", "Character"]);
});

test("what can't be an inventory is refused with the reason", () => {
  const inventory = (backpack: string) => `state: {inventory: {items: {backpack: ${backpack}}}}`;
  const deep = (levels: number) => inventory(`${"[".repeat(levels)}{serial: '@Ua'}${"]".repeat(levels)}`);
  assert.equal(extract(deep(30)).backpack, 1);
  const laughs = Array.from({ length: 9 }, (_, at) => `&l${at + 1} [${`*l${at},`.repeat(9)}]`);
  const cases: [text: string, message: RegExp][] = [
    ["state: {profile: 1}", /^Choose a character save containing inventory, not a profile save\.$/],
    ["just text", /^Choose a character save/],
    [
      "state: {inventory: {lostloot: [{serial: '@Ua'}]}}",
      /^No backpack or equipped item codes were found\.$/,
    ],
    ...["@U a", "@Ua|b", " @Ua", "Ua", "@Ua\\n"].map((code): [string, RegExp] => [
      inventory(`[{serial: '@Ua'}, {serial: "${code}"}]`),
      /^An inventory entry has an invalid item code\. Nothing was imported\.$/,
    ]),
    [deep(31), /^Invalid inventory structure\.$/],
    [inventory("&a [*a]"), /^Invalid inventory structure\.$/],
    [`laughs: [&l0 {a: b}, ${laughs}]\n${inventory("*l9")}`, /^Invalid inventory structure\.$/],
    ["state: 1\nstate: 2", /^duplicated mapping key \(2:1\)$/],
    ["state: [", /^unexpected end of the stream/],
  ];
  for (const [text, message] of cases) assert.throws(() => extract(text), { message }, text.slice(0, 80));
});
