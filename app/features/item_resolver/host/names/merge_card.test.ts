/*
 * Checks which side wins when a card is merged onto a catalog entry, and that the entry itself
 * stays untouched.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { emptyCard } from "../../shared/card_record.ts";
import { mergeCardOntoEntry } from "./merge_card.ts";

test("an entry takes over what its card knows, and a name in place of none", () => {
  const card = {
    ...emptyCard(),
    meta_ok: true,
    display_name: "Vladof SMG",
    manufacturer: "Vladof",
    item_type: "SMG",
    damage: 1200,
  };
  const merged = (entry: object, own = card) => mergeCardOntoEntry(entry, own) as Record<string, unknown>;
  const entry = { name: "Unknown", rarity: "Epic", damage: 5, crit: 2 };
  const { name, display_name, rarity, damage, crit, type, dps } = merged(entry);
  assert.deepEqual([name, display_name, rarity], ["Vladof SMG", "Vladof SMG", "Epic"]);
  // The card's damage replaces 5, the entry's crit survives, and dps, which neither knows, comes
  // out as null.
  assert.deepEqual([damage, crit, type, dps], [1200, 2, "SMG", null]);
  assert.equal(entry.name, "Unknown");

  assert.equal(merged({ name: "Dear one" }).name, "Dear one");
  // A unique name on the card outweighs even a name that somebody gave the entry.
  assert.equal(merged({ name: "Dear one" }, { ...card, unique_name: "Thornwick" }).name, "Vladof SMG");
  assert.equal(merged(entry, { ...card, meta_ok: false }), entry);
});
