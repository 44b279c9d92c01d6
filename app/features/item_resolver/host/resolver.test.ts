import assert from "node:assert/strict";
import { cpSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { test } from "node:test";
import { itemDataFiles } from "../../../../build/item_data/files.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { type CardRecord, emptyCard } from "../shared/card_record.ts";
import { loadResolver } from "./resolver.ts";

const sourceRoot = resolve("app/resources");

const thornwick = "13, 0, 1, 50| 2, 1754|| {1} {2} {3} {4} {5}|";

test("items are named from the data that ships", () => {
  const { resolveFromHuman } = loadResolver({ sourceRoot, loadStats: false });
  const cases: [text: string, ...known: string[]][] = [
    ["3, 0, 1, 50|| {1} {2} {3}|", "Larkwhistle", "Common", "Jakobs", "Pistol"],
    ["5, 0, 1, 50|| {1} {2} {3}|", "Fencepost", "Uncommon", "Torgue", "Shotgun"],
    ["9, 0, 1, 50|| {1} {2} {3}|", "Milestone", "Rare", "Daedalus", "Assault Rifle"],
    [thornwick, "Bolted Thornwick", "Legendary", "Vladof", "SMG"],
    ["15, 0, 1, 50|| {1} {2} {3}|", "Longtide", "Epic", "Order", "Sniper"],
    ["24, 0, 1, 50|| {1} {2} {3}|", "Sunspill", "Pearlescent", "Maliwan", "Heavy Gun Ordnance"],
    ["501, 0, 1, 50|| {1} {2} {3}|", "Mossy Hedgehold", "Rare", "Tediore", "Shield"],
    [
      "501, 0, 1, 50|| {1} {2} {3} {506:[1 1 1 1 1]}|",
      "Mossy Plated Plated Plated Plated Hedgehold",
      "Rare",
      "Tediore",
      "Shield",
    ],
    ["502, 0, 1, 50|| {1} {2}|", "Jam Jar", "Uncommon", "Torgue", "Ordnance"],
    ["503, 0, 1, 50|| {1} {2}|", "Second Kettle", "Common", "Tediore", "Repkit"],
    ["504, 0, 1, 50|| {1} {2} {3}|", "Kindling", "Epic", "Jakobs", "Enhancement"],
    ["505, 0, 1, 50|| {1} {2} {3}|", "Ashen Vowkeeper", "Rare", "", "Classmod"],
    // Parts that the data doesn't know: only what is sure.
    ["13, 0, 1, 50|| {76} {98} {3:[70 71]}|", "Vladof SMG", "", "Vladof", "SMG"],
  ];
  for (const [text, ...known] of cases) {
    const { display_name, rarity, manufacturer, item_type } = resolveFromHuman(text);
    assert.deepEqual([display_name, rarity, manufacturer, item_type], known, text);
  }
  const { element, level, red_text, perk_lines, name_status, stats_ok } = resolveFromHuman(thornwick);
  assert.deepEqual([element, level, name_status, stats_ok], ["Fire", 50, "partial", false]);
  assert.deepEqual([red_text.length, perk_lines.length], [1, 2]);
});

test("a part that the game's data lacks adds nothing, and the others tell what the item is", () => {
  const { resolveFromHuman } = loadResolver({ sourceRoot, isInvented: false });
  const newer = thornwick.replace("{2}", "{99} {2} {99:[1 2]}");
  assert.deepEqual({ ...resolveFromHuman(newer), human: thornwick }, resolveFromHuman(thornwick));
});

test("the game's names go before the invented ones, wherever they lie, and get none of their numbers", () => {
  const names = { "13 | VLA_SM": { 2: "VLA_SM.part_barrel_02_realthing" } };
  const rules = { roots: [{ key: "VLA_SM", parts: [{ key: "part_barrel_02_realthing", rarity: "Epic" }] }] };
  for (const place of ["sdkmod_data", "external_app/v22_parts_codes_fixed/resources"]) {
    const folder = temporaryFolder();
    cpSync(sourceRoot, folder, { recursive: true });
    mkdirSync(join(folder, place), { recursive: true });
    writeFileSync(join(folder, place, "qeb_parts_map.json"), JSON.stringify(names));
    writeFileSync(join(folder, place, "legit_rules_flat.json"), JSON.stringify(rules));
    const card = loadResolver({ sourceRoot: folder }).resolveFromHuman(thornwick);
    assert.deepEqual([card.display_name, card.rarity, card.damage], ["Realthing", "Epic", null], place);
  }
});

test("where one of the game's files is missing, the invented one doesn't stand in for it", () => {
  const folder = temporaryFolder();
  for (const [path, content] of itemDataFiles) {
    const isMissing = path.endsWith("native_equipment_defaults.json");
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), isMissing ? content : content.replace('"invented"', '"game"'));
  }
  const shield = loadResolver({ sourceRoot: folder }).resolveFromHuman("501, 0, 1, 50|| {1} {2} {3}|");
  assert.deepEqual(shield.stats_blocked, ["shield_recharge_delay"]);
});

test("of a real code, the invented items tell nothing but type, maker and level", () => {
  const { resolveFromHuman } = loadResolver({ sourceRoot });
  const cases: [text: string, name: string][] = [
    [
      "24, 0, 1, 50| 2, 3379|| {76} {2} {3} {75} {57} {60} {59} {16} {25} {44} {49}|",
      "Maliwan Heavy Gun Ordnance",
    ],
    ["13, 0, 1, 50|| {1} {2} {3} {4} {5} {99:[1 2]}|", "Vladof SMG"],
    ["501, 0, 1, 50|| {1} {2} {3} {243:104}|", "Tediore Shield"],
    ["505, 0, 1, 50|| {1} {2} {3} {77}|", "Siren Class Mod"],
  ];
  for (const [text, name] of cases) {
    const { display_name, manufacturer, item_type, character_class, level, ...others } =
      resolveFromHuman(text);
    assert.deepEqual([display_name, level], [name, 50], text);
    const { unique_name, rarity, part_names, perk_lines, damage, dps, value, native_equipment } = others;
    const said = [unique_name, rarity, ...part_names, ...perk_lines, damage, dps, value, native_equipment];
    assert.deepEqual(said.filter(Boolean), [], text);
  }
});

test("what names no item of ours gets no name", () => {
  const { resolveFromHuman } = loadResolver({ sourceRoot });
  assert.deepEqual(resolveFromHuman(" "), emptyCard());
  assert.deepEqual(resolveFromHuman("{1} {2}"), emptyCard());
  const unknown = resolveFromHuman("99999, 0, 1, 7|| {1}|");
  assert.deepEqual([unknown.type_id, unknown.level, unknown.meta_ok], ["99999", 7, false]);
});

test("a gun's numbers may add a word to its name", () => {
  const nameWith = (numbers: Partial<CardRecord>, text = thornwick) => {
    const attachStats = (card: CardRecord) => ({ ...card, ...numbers });
    const { display_name, name_status, naming } = loadResolver({ sourceRoot, attachStats }).resolveFromHuman(
      text,
    );
    return [display_name, name_status, naming?.reason];
  };
  const known = { damage: 1200, fire_rate: 10, native_naming_ready: true, naming_factors: { Damage: 1.2 } };
  const open = ["Bolted Thornwick", "partial", "assembled_naming_attributes_unresolved"];
  assert.deepEqual(nameWith(known), ["Bolted Weighty Thornwick", "resolved", ""]);
  assert.deepEqual(nameWith({ ...known, naming_factors: { Damage: 1 } }), [
    "Bolted Thornwick",
    "resolved",
    "",
  ]);
  assert.deepEqual(nameWith({ ...known, naming_factors: { Damage: null } }), open);
  assert.deepEqual(nameWith({ ...known, fire_rate: null }), open);
  assert.deepEqual(nameWith({ ...known, native_naming_ready: false }), open);
});

test("without its numbers' data, an item keeps its name and says what is missing", () => {
  const folder = temporaryFolder();
  cpSync(sourceRoot, folder, { recursive: true, filter: (path) => !path.includes("Data-attribute") });
  const { display_name, dps, stats_blocked } = loadResolver({ sourceRoot: folder }).resolveFromHuman(
    thornwick,
  );
  assert.deepEqual([display_name, dps], ["Bolted Thornwick", null]);
  assert.deepEqual(stats_blocked.slice(0, 5), ["weapon_damage", "fire_rate", "reload", "magazine", "dps"]);
});

test("data that was written on Windows says the same", () => {
  const folder = temporaryFolder();
  for (const [path, content] of itemDataFiles) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), `\uFEFF${content}`);
  }
  const card = loadResolver({ sourceRoot }).resolveFromHuman(thornwick);
  assert.deepEqual(loadResolver({ sourceRoot: folder }).resolveFromHuman(thornwick), card);
});

test("an item is also known by its parts' names alone", () => {
  const { resolveFromHuman, resolveFromPartNames } = loadResolver({ sourceRoot });
  const card = resolveFromHuman(thornwick);
  assert.deepEqual(resolveFromPartNames("13", card.part_names), {
    ...card,
    human: "13, 0, 1, 50| 1, 1|| {1} {2} {3} {4} {5}|",
  });
});

test("data of whatever shape breaks no card", () => {
  const odd: unknown[] = [null, 7, "odd", [], [null], {}, { toString: 1, constructor: { __proto__: 1 } }];
  const replaceAt = (depth: number, value: unknown, by: unknown): unknown => {
    if (depth === 0) return by;
    if (typeof value !== "object" || value === null) return value;
    if (Array.isArray(value)) return value.map((item) => replaceAt(depth - 1, item, by));
    return Object.fromEntries(
      Object.entries(value).map(([key, item]) => [key, replaceAt(depth - 1, item, by)]),
    );
  };
  const folder = temporaryFolder();
  for (let depth = 0; depth < 14; depth++) {
    for (const by of odd) {
      for (const [path, content] of itemDataFiles) {
        mkdirSync(dirname(join(folder, path)), { recursive: true });
        writeFileSync(join(folder, path), JSON.stringify(replaceAt(depth, JSON.parse(content), by)));
      }
      const { resolveFromHuman } = loadResolver({ sourceRoot: folder });
      const cards = [13, 501, 504, 505].map((id) => resolveFromHuman(`${id}, 0, 1, 50|| {1} {2} {3} {4}|`));
      assert.ok(cards.every(({ level }) => level === 50));
    }
  }
});
