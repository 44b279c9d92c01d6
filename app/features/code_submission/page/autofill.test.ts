import assert from "node:assert/strict";
import { test } from "node:test";
import { fillFromCard, keptFrom, NO_FIELDS } from "./autofill.ts";

test("a card fills what the player has left to it", () => {
  const automatic = { ...NO_FIELDS, name: "Larkwhistle", type: "Pistol", dlc: "Base Game" };
  const now = { ...automatic, name: "My own", rarity: "Epic", notes: "Mine" };
  const offered = { ...NO_FIELDS, name: "Fencepost", category: "Torgue", rarity: "Rare", dlc: "Harmonica" };

  const kept = fillFromCard({ now, automatic, offered });
  assert.deepEqual(kept.now, { ...offered, name: "My own", rarity: "Epic", notes: "Mine" });
  // What the player writes himself does not become the card's, though he has it replaced later.
  assert.deepEqual(kept.automatic, { ...offered, name: "Larkwhistle", rarity: "" });
  assert.deepEqual(keptFrom({ ...kept, offered }, now), ["name", "rarity", "notes"]);
  const edited = { ...kept.now, name: "For this one" };
  assert.deepEqual(keptFrom({ ...kept, now: edited, offered }, now), ["rarity", "notes"]);

  const replaced = fillFromCard({ ...kept, offered }, ["name", "rarity"]);
  assert.deepEqual(replaced.now, { ...offered, notes: "Mine" });
  assert.deepEqual(keptFrom({ ...replaced, offered }, now), ["notes"]);
  const next = fillFromCard({ ...replaced, offered: NO_FIELDS });
  assert.deepEqual(next.now, { ...NO_FIELDS, notes: "Mine" });
});
