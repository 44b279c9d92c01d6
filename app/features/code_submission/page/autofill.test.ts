import assert from "node:assert/strict";
import { test } from "node:test";
import { fillFromCard, NO_FIELDS } from "./autofill.ts";

test("a card fills what the player has left to it, and all that it knows when he asks for that", () => {
  const automatic = { ...NO_FIELDS, name: "Larkwhistle", type: "Pistol", dlc: "Base Game" };
  const now = { ...automatic, name: "My own", rarity: "Epic", notes: "Mine" };
  const offered = { ...NO_FIELDS, name: "Fencepost", category: "Torgue", rarity: "Rare", dlc: "Harmonica" };

  const kept = fillFromCard({ now, automatic, offered });
  assert.deepEqual(kept.now, { ...offered, name: "My own", rarity: "Epic", notes: "Mine" });
  // What the player writes himself does not become the card's, though he has it replaced later.
  assert.deepEqual(kept.automatic, { ...offered, name: "Larkwhistle", rarity: "" });

  const replaced = fillFromCard({ ...kept, offered }, true);
  assert.deepEqual(replaced.now, { ...offered, notes: "Mine" });
  const next = fillFromCard({ ...replaced, offered: NO_FIELDS });
  assert.deepEqual(next.now, { ...NO_FIELDS, notes: "Mine" });
});
