import assert from "node:assert/strict";
import { test } from "node:test";
import type { NativeCardModel } from "./card_model.ts";
import { compact, toNativeCardModel } from "./native_card_model.ts";

const ART = "coui://uiresources/_shared/assets/";

test("large numbers are read by their first digits", () => {
  const cases: [value: unknown, text: string][] = [
    [9999, "9,999"],
    [10_000, "10k"],
    [1_234_567, "1,235k"],
    [9_999_999, "10,000k"],
    [10_000_000, "10M"],
    [-12_500, "-12k"],
    [72.46, "72.5"],
    [2, "2"],
    [null, "—"],
    ["12", "—"],
    [Number.POSITIVE_INFINITY, "—"],
  ];
  for (const [value, text] of cases) assert.equal(compact(value), text, String(value));
});

/** What is said of the item, and what its card shows of it. */
const cases: [item: object, shown: Partial<NativeCardModel>][] = [
  [{}, { name: "Item", rarityident: "common", itemtype: "weapon", level: "", showlevel: false }],
  [{}, { hasheadline: false, headline: { image: "", value: "—", loc_text: "DPS", comparison: "" } }],
  [{ card_name: "Card", name: "Other" }, { name: "Card" }],
  [{ manufacturer: "Vladof" }, { manufacturer: "vladof" }],
  [{ manufacturer: "Ripper" }, { manufacturer: "borg" }],
  [{ rarity: "legendary" }, { rarityident: "common" }],
  [{ rarity: "Pearlescent" }, { rarityident: "pearl" }],
  [{ level: 0 }, { level: "Lvl 0", showlevel: true }],
  [{ level: null }, { showlevel: false }],
  [{ value: 2147483648 }, { price: "2,147,483,648", showprice: true }],
  [{ value: null }, { showprice: false }],
  [
    { element: "", damage_type: "Shock" },
    { damagetype1: "electric", showelement1: true },
  ],
  [{ element: "Kinetic" }, { damagetype1: "", showelement1: false }],
  [{ red_text: ["One.", "Two."] }, { redtext: "One.\nTwo." }],
  [
    { crit: 0, shot_cost: 1 },
    { tertiary_stat_entries: [], tertiaryactive: false },
  ],
  [{ description_lines: [], perk_lines: ["A perk."] }, { secondaryactive: false }],
  [
    { item_type: "Class Mod", perk_lines: ["A perk."], dps: 5, damage: 5 },
    {
      itemtype: "classmod",
      thumbnailicon: "",
      hasheadline: false,
      primaryactive: false,
      secondaryactive: true,
    },
  ],
  [
    { item_type: "Repkit" },
    { thumbnailicon: `${ART}ico_ui_art_item_card_type/ico_art_item_card_rep_kit.png`, whiteheader: "Repkit" },
  ],
];

test("a card shows what is known of its item", () => {
  for (const [item, shown] of cases) {
    const model = toNativeCardModel(item);
    const asked = Object.fromEntries(
      Object.keys(shown).map((key) => [key, model[key as keyof typeof model]]),
    );
    assert.deepEqual(asked, shown, JSON.stringify(item));
  }
});

test("a gun's numbers carry their units and stand in the game's order", () => {
  const gun = {
    item_type: "Shotgun",
    damage: 1_234_567,
    projectile_count: 3,
    accuracy: 72.46,
    reload: 2,
    fire_rate: 0.5,
    magazine: 30,
    crit: 25,
    damage_radius: 300,
    shot_cost: 2,
    red_text: ["Red."],
    perk_lines: ["Red.", "Once.", "", "Once."],
  };
  const model = toNativeCardModel(gun);
  const valuesOf = (entries: { value: string }[]) => entries.map(({ value }) => value);
  assert.deepEqual(valuesOf(model.primary_stat_entries), ["1,235k x 3", "72.5%", "2s", "0.5/s", "30"]);
  assert.deepEqual(valuesOf(model.tertiary_stat_entries), ["+25%", "300cm", "2/Shot"]);
  assert.deepEqual(valuesOf(model.secondary_stat_entries), ["Once."]);
  assert.equal(model.primary_stat_entries[0]?.image, `${ART}ico_ui_art_item_stats/ico_ui_art_wpn_dmg.png`);
});

test("a piece of gear shows the rows that the game's data gives it", () => {
  const row = (value: string, loc_text = "") => ({
    ident: value,
    image: "",
    value,
    loc_text,
    comparison: "",
  });
  const groups = {
    headline: [row("1,000", "Capacity"), row("Second")],
    primary: ["+1", "+2", "+3", "+4"].map((value) => row(value)),
    text: [row("A text.", "A label")],
    element: [row("Fire"), row("Cryo")],
    redtext: [row("From the rows."), row("Another.")],
  };
  const native_equipment = { type_label: "Siren Class Mod", thumbnail: "", groups };
  const item = { item_type: "Classmod", native_equipment, description_lines: ["Gives way."] };
  const model = toNativeCardModel(item);
  assert.deepEqual(model.headline, row("1,000", "Capacity"));
  assert.deepEqual([model.hasheadline, model.secondaryactive, model.extendedpassives], [true, false, true]);
  assert.deepEqual(model.text_stat_entries, [row("A text.", "A text.")]);
  assert.deepEqual(
    [model.whiteheader, model.elementtext, model.redtext],
    ["Siren Class Mod", "Fire | Cryo", "From the rows."],
  );
  const own = toNativeCardModel({ ...item, item_type: "Shield", red_text: ["One.", "Two."] });
  assert.deepEqual([own.redtext, "extendedpassives" in own], ["One.", false]);
  assert.match(own.thumbnailicon, /energy_shield/);
});
