import assert from "node:assert/strict";
import { test } from "node:test";
import type { BridgeStatus } from "../../../shared/bridge.ts";
import { readingOf } from "./readback.ts";

const NOW = 1_800_000_000_000;
const reading = {
  available: true,
  name: "Bob",
  sampled_at: NOW / 1000 - 2,
  level: 12,
  currencies: { Cash: 1234567, VaultCard02_Tokens: 3 },
  vault_cards: [
    { card: 1, rank: 2000, active: true },
    { card: 3, rank: null, active: false },
  ],
};
const status = (changes: object = {}): BridgeStatus => ({
  ok: true,
  selected_player: "Bob",
  selected_player_index: 1,
  player_readback: { ...reading, ...changes },
});

test("a reading shows what there is of it", () => {
  const shown = readingOf(status(), "", NOW);
  assert.deepEqual(shown?.figures.slice(0, 6), [
    ["Level", "12"],
    ["Specialization", "Unavailable"],
    ["Cash", (1234567).toLocaleString()],
    ["Eridium", "Unavailable"],
    ["Vault card 1 keys", "Unavailable"],
    ["Vault card 2 keys", "3"],
  ]);
  assert.deepEqual(shown?.cards.slice(0, 3), [
    `Card 1: ${(2000).toLocaleString()} · Active`,
    "Card 2: Unavailable",
    "Card 3: Unavailable · Inactive",
  ]);
});

test("one that is old, or of somebody else, is not shown", () => {
  assert.ok(readingOf(status(), "1|Bob", NOW));
  const others: [BridgeStatus, string, number][] = [
    [status(), "2|Cara", NOW],
    [status(), "", NOW + 8000],
    [status(), "", NOW - 12_000],
    [status({ name: "bob" }), "", NOW],
    [status({ available: "yes" }), "", NOW],
    [status({ sampled_at: "soon" }), "", NOW],
    [{ ok: true, selected_player: "Bob" }, "", NOW],
  ];
  for (const given of others) assert.equal(readingOf(...given), null);
});
