import assert from "node:assert/strict";
import { test } from "node:test";
import { filterEnemyActors, isEnemyActor } from "./enemy_actor_filter.ts";

const enemies = [
  "Char_Bandit",
  "char_bandit",
  "TESTChar_Bandit",
  "AI_Spider",
  "Char_SoldierTestZeroMain",
  "Char_MeleeFish_NPC",
  "Char_InfantryAR_MissionNPC",
];
const others = [
  "Char_Kraggon_Loot",
  "Char_Brute_Vault_Mount_Corrupt",
  "Char_BanditTurret_Chaingun",
  "Char_Named_Friend",
  "Char_AI",
  "AI_AI",
  "Char_NPC",
  "Char_NPC_Abomination",
  "AI_Char_NPC",
  "Bandit",
  "carryable_test_box_0",
  "",
];
const bosses = ["IO_Colossus", "Char_Bat_PlotMount1_Boss_Matriarch"];
const noBosses = ["BossTurret", "Char_BruteBoss_Mission", "IO_Almost"];

const catalog = {
  categories: { Characters: [...enemies, ...others] },
  display_names: { Char_Named_Friend: "A friendly face" },
  actor_metadata: {
    ...Object.fromEntries([...bosses, ...noBosses].map((name) => [name, { is_boss: true }])),
    IO_Colossus: { is_true_boss: true },
    IO_Almost: { is_boss: "true" },
  },
};

test("enemies are told from everything else in the catalog", () => {
  const all = [...others, ...enemies, ...noBosses, ...bosses];
  assert.deepEqual(filterEnemyActors(all, catalog), [...enemies, ...bosses]);
});

test("a name is looked up without the blanks around it, and nothing is an enemy without a catalog", () => {
  assert.equal(isEnemyActor(" Char_Bandit\n", catalog), true);
  assert.equal(isEnemyActor("Char_Unlisted", catalog), false);
  assert.equal(isEnemyActor("Char_Bandit"), false);
  assert.equal(isEnemyActor("constructor", catalog), false);
});
