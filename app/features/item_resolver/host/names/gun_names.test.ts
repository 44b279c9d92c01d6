/*
 * Checks three sources of words for a gun's name: the titles that its parts bring, the licensed
 * prefix from its maker's table, and the word that its stat factors earn. Small tables written in
 * the notation of the game's dumps go through the real loaders first, so the tests for prefixes
 * and stat words cover reading as well as choosing. The title test skips the loaders and hands
 * over finished maps.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { dump, rows, shown } from "../../../../../build/item_data/notation.ts";
import { pickWeaponTitle } from "./gun_names.ts";
import { buildWeaponNamingTables, pickLicensedPartPrefix } from "./licensed_prefix.ts";
import type { PartMetaRow } from "./part_meta.ts";
import { evaluateWeaponNaming, loadNamingStrategies, weaponNamingStatus } from "./stat_prefix.ts";

test("of the titles that its parts bring, a gun has the most important one", () => {
  const others = { prefixes: [], suffixes: [], tableRow: "", disablePrefixes: false, passives: [] };
  // Thornwick and Later tie at 3. The sort is stable, so the earlier part wins; Plain stands in
  // front to show that being first isn't enough without the priority.
  const titles = Object.entries({ Plain: 1, Thornwick: 3, Later: 3, Rare: 2 });
  const parts = titles.map(([name]) => ({ name, key: name, root: "" }));
  // These parts have an empty root, so their scoped keys are "::" and the part's key.
  const meta = titles.map(([id]): [string, PartMetaRow] => [
    `::${id}`,
    { tags: [], naming: { ...others, titles: [id] } },
  ]);
  // Title ids are looked up in lower case, so the map must have lower-case keys even though the
  // ids keep their capitals.
  const words = titles.map(([id, priority]) => [id.toLowerCase(), { id, display: id, priority }] as const);
  assert.equal(pickWeaponTitle(parts, new Map(meta), new Map(words))?.name, "Thornwick");
});

test("a gun's tags choose the word for its licensed part", () => {
  const row = (row_name: string, row_value: unknown) => ({ row_name, row_value });
  // The first table is found by its key, table7 by the name inside it. Rows without a record as
  // their value are dropped; if the second "default" row counted, it would replace the words of
  // the first. An empty cell such as tor_mag in Hyp_Shield is no word either.
  const makers = buildWeaponNamingTables([
    dump({
      gbx_ue_data_table: rows({
        VLA_Weapon_LicensedPartPrefix_Table: {
          data: [
            row("default", { Default: shown("-Plain"), Tor_Mag: shown("Bolted"), borg_mag: shown("Hungry") }),
            row("Hyp_Shield", { default: shown("Guarded"), tor_mag: "" }),
            row("licensed_ted", "no cells"),
            { row_name: "default" },
          ],
        },
        table7: {
          gbx_ue_data_table: "jak_weapon_licensedpartprefix_table",
          data: [row("jak_barrel_acc", {})],
        },
      }),
    }),
  ]);
  // The tags choose a row first, then a magazine column within it. With hyp_shield and tor_mag the
  // row is Hyp_Shield, which has no word for tor_mag, so its default "Guarded" is taken. Two
  // magazines are ambiguous when the chosen row has words for both. Jakobs has a table but no
  // default row, Torgue has no table, and an empty maker has no code: they get an empty prefix.
  const cases: [maker: string, tags: string[], prefix: string, isAmbiguous?: boolean][] = [
    ["Vladof", [], "Plain"],
    ["Vladof", ["tor_mag"], "Bolted"],
    ["Vladof", ["cov_mag"], "Plain"],
    ["Vladof", ["tor_mag", "borg_mag"], "", true],
    ["Vladof", ["hyp_shield", "tor_mag"], "Guarded"],
    ["Jakobs", ["tor_mag"], ""],
    ["Torgue", [], ""],
    ["", [], ""],
  ];
  for (const [maker, tags, prefix, isAmbiguous = false] of cases) {
    assert.deepEqual(
      pickLicensedPartPrefix(maker, new Set(tags), makers),
      { prefix, isAmbiguous },
      `${maker} ${tags}`,
    );
  }
});

test("what the parts make of a gun gives it a word", () => {
  const limit = (attributename: string, firstthreshold: unknown, secondthreshold?: unknown) => ({
    attributename,
    firstthreshold,
    secondthreshold,
  });
  const word = (
    partname: string,
    priority: unknown,
    firstattributename: string,
    secondattributename?: string,
  ) => ({
    firstattributename,
    secondattributename,
    namepart: { partname, priority },
  });
  // Thresholds may be numbers or numeric strings. Spread lacks its first threshold and Broken has
  // no readable one, so neither may earn a word; "Never" has priority 9 and would beat the others
  // if one did.
  const strategies = loadNamingStrategies([
    dump({
      inv_name_strategy: rows({
        NS_Gun: {
          namingstrategy: {
            namingattributethresholds: [
              limit("Damage", 1.2, "1.5"),
              limit("Reload", "0.8", 0.6),
              limit("Spread", null, 1.5),
              limit("Broken", "much", {}),
            ],
            singlenames: [
              word(shown("Heavy"), "2", "Damage"),
              word("NS,0123456789ABCDEF0123456789ABCDE,Short key", 1, "Reload"),
              word("Never", 9, "Spread"),
              word("Never", 9, "Broken"),
            ],
            doublenames: [word(shown("Crushing"), 2, "Damage"), word(shown("Instant"), 3, "Reload"), null],
            combinationnames: [
              word("Never", 9, "Damage", "Unknown"),
              word(shown("Brisk"), 4, "Damage", "Reload"),
            ],
          },
        },
      }),
    }),
    dump({ inv_name_strategy: rows({ ns_gun: { refers: "elsewhere" } }) }),
  ]);
  // The later dump has an ns_gun row without a strategy, which must not displace the one read
  // before.
  const strategy = strategies.get("ns_gun");
  assert.ok(strategy);
  // Damage counts upwards and Reload downwards, and a factor equal to its threshold reaches it:
  // 1.19 earns nothing, 1.2 earns "Heavy". At 1.5 "Crushing" beats "Heavy" at the same priority,
  // and a null Reload doesn't get in the way. In the last case "Brisk" needs just the first
  // threshold of both stats, and its priority 4 beats "Instant" with 3.
  const cases: [factors: Record<string, number | null>, word: string][] = [
    [{ Damage: 1.19, Reload: 1 }, ""],
    [{ Damage: 1.2, Reload: 1 }, "Heavy"],
    [{ Damage: 1.5, Reload: null }, "Crushing"],
    [{ Damage: 1, Reload: 0.8 }, "NS,0123456789ABCDEF0123456789ABCDE,Short key"],
    [{ Damage: 1, Reload: 0.6 }, "Instant"],
    [{ Damage: 1.2, Reload: 0.6, Spread: 2, Broken: 2 }, "Brisk"],
  ];
  for (const [factors, expected] of cases) {
    assert.equal(evaluateWeaponNaming(strategy, factors), expected, JSON.stringify(factors));
  }
  // The type is given in capitals but mapped in lower case. Spread and Broken are missing from the
  // required attributes because their thresholds can't be used.
  const status = weaponNamingStatus("VLA_SM", new Map([["vla_sm", "ns_gun"]]), strategies);
  assert.deepEqual(status.required_attributes, [
    { name: "Damage", first_threshold: 1.2, second_threshold: 1.5 },
    { name: "Reload", first_threshold: 0.8, second_threshold: 0.6 },
  ]);
  assert.equal(weaponNamingStatus("JAK_PS", new Map(), strategies).reason, "missing_naming_strategy");
});
