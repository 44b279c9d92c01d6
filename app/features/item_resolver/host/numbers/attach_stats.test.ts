/*
 * Builds cards from the data in app/resources, puts them through attachStatsToCard and compares
 * the numbers, rows and complaints that come out. The resolver is loaded without stats, so what is
 * checked here comes from the call in cardOf. Resolver and stat data are loaded once and shared by
 * the tests; a test that needs other data passes a changed copy.
 */
import assert from "node:assert/strict";
import { resolve } from "node:path";
import { test } from "node:test";
import type { CardRecord } from "../../shared/card_record.ts";
import { loadResolver } from "../resolver.ts";
import { attachStatsToCard } from "./attach_stats.ts";
import type { Definition } from "./data/dumps.ts";
import { loadStatData, type StatData } from "./stat_data.ts";

const sourceRoot = resolve("app/resources");
const data = loadStatData({ sourceRoot });
const { resolveFromHuman, ctx } = loadResolver({ sourceRoot, loadStats: false });

/** Of the item with all parts that its table has. */
function cardOf(id: number, statData: StatData = data): CardRecord {
  // For item 13 with parts 1 and 2 the text would be "13, 0, 1, 50|| {1} {2}|". An id that the
  // index doesn't have gives an item without parts.
  const parts = Array.from(ctx.typeIdIndex.get(id)?.table.keys() ?? [], (part) => `{${part}}`);
  return attachStatsToCard(resolveFromHuman(`${id}, 0, 1, 50|| ${parts.join(" ")}|`), statData);
}

test("guns have the numbers that their data says", () => {
  // biome-ignore format: rows of a table
  const guns: [id: number, ...numbers: (number | null)[]][] = [
    [3, 1650, 4, 1.5, 12, 88, 0, 1, null, 4400, 2000],
    [5, 450, 2, 3, 6, 50, 0, 8, null, 3600, 3000],
    [9, 920, 8, 2, 24, 75, 0, 1, null, 4416, 4000],
    [13, 1200, 10, 2, 30, 75, 0, 1, null, 7200, 6000],
    [15, 4700, 1, 4, 4, 100, 25, 1, null, 2350, 5000],
    [24, 12250, 0.5, 4, 3, 50, 0, 1, 300, 3675, 8000],
  ];
  // The dps in a row fits its other numbers. Gun 13 fires 30 shots at 10 a second and reloads in 2
  // seconds, so 30 * 1200 / (3 + 2) = 7200. Gun 5 makes 6 * 450 / (3 + 3) = 450, times 8
  // projectiles 3600.
  for (const [id, ...numbers] of guns) {
    const card = cardOf(id);
    const { damage, fire_rate, reload, magazine, accuracy, crit, dps, value } = card;
    const { projectile_count, damage_radius, stats_source, stats_blocked } = card;
    const handling = [damage, fire_rate, reload, magazine, accuracy, crit];
    // The strict comparison tells null from undefined, so a gun without a damage radius has to say
    // null.
    assert.deepEqual([...handling, projectile_count, damage_radius, dps, value], numbers, `${id}`);
    assert.deepEqual([stats_source, stats_blocked], ["offline_nexus_stats", []]);
  }
  const { element_text, naming_factors, native_naming_ready } = cardOf(13);
  assert.deepEqual([element_text, naming_factors], ["600 DMG/s | 25% Chance", { Damage: 1.2 }]);
  assert.equal(native_naming_ready, true);
  assert.equal(cardOf(3).element_text, "");
});

test("gear has the rows that its data says", () => {
  const gear: [id: number, price: number, kind: string, ...rows: string[]][] = [
    [501, 1000, "Energy Shield", "Capacity 1,000", "Recharge Delay 3.5s"],
    [502, 750, "Grenade", "Damage 2,500"],
    [503, 500, "Repair Kit", "Health 350"],
    [504, 1250, "Enhancement", "+15% [secondary]Reload Speed[/secondary]"],
    [505, 1000, "Siren Class Mod", "Ember Vow +2"],
  ];
  for (const [id, price, kind, ...rows] of gear) {
    const { value, native_equipment: card, stats_blocked, damage } = cardOf(id);
    const { headline = [], primary = [] } = card?.groups ?? {};
    // A row without a name goes by its loc_text, and a missing value leaves no trailing space.
    const texts = [...headline, ...primary].map(({ name, loc_text, value: number }) =>
      [name ?? loc_text, number].filter(Boolean).join(" "),
    );
    assert.deepEqual([value, card?.type_label, ...texts], [price, kind, ...rows]);
    assert.deepEqual([stats_blocked, damage], [[], null]);
  }
});

test("a gun says which of its numbers are missing, and shows the others", () => {
  const { stats_ok, stats_blocked } = cardOf(13, {
    ...data,
    attributes: new Map(),
    behaviorProperties: new Map(),
  });
  const numbers = ["weapon_damage", "fire_rate", "reload", "magazine", "dps"];
  assert.deepEqual(
    [stats_ok, stats_blocked],
    [false, [...numbers, "attr_calc_price_gun_smg", "weapon_accuracy_ui_compare"]],
  );

  // Each row replaces one attribute of gun 13, whose price is otherwise 6000. A price stops at 2
  // ** 31, and 16777217, which a 32-bit float can't hold, becomes 16777216. A negative one is null
  // without being blocked. An empty definition blocks what needs it: without its dps the gun still
  // has a price.
  const cases: [attribute: string, definition: Definition, price: number | null, ...blocked: string[]][] = [
    ["weapon_price", { constant: 1e9 }, 2 ** 31],
    ["weapon_price", { constant: 16777217 / 3 }, 16777216],
    ["weapon_price", { constant: -5 }, null],
    ["weapon_price", {}, null, "attr_calc_price_gun_smg"],
    ["price_factor_legendary", {}, null, "price_mod:price_factor_legendary"],
    ["weapon_dps_estimate", {}, 6000, "dps"],
  ];
  for (const [attribute, value, price, ...blocked] of cases) {
    // The later entry of a key wins and takes the place of the earlier one, and the shared data
    // stays as it was.
    const attributes = new Map([...data.attributes, [attribute, { value }]]);
    const card = cardOf(13, { ...data, attributes });
    assert.deepEqual([card.value, card.stats_blocked, card.damage], [price, blocked, 1200]);
    assert.equal(card.stats_source, blocked.includes("dps") ? "partial_nexus" : "offline_nexus_stats");
  }
});

test("an item without definitions has a card that says so", () => {
  // The resolver has its own data, so the item's parts are still found and just their definitions
  // are gone.
  const nothing = { ...data, invRoots: new Map() };
  const gun = cardOf(13, nothing);
  assert.equal(gun.stats_blocked[0], "Missing item definition: vla_sm");
  assert.equal(gun.native_naming_ready, false);
  const shield = cardOf(501, nothing);
  assert.deepEqual(
    [shield.stats_ok, shield.value, shield.native_equipment?.type_label],
    [false, null, "Shield"],
  );
});
