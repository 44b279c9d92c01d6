import assert from "node:assert/strict";
import { test } from "node:test";
import { playerValue, resolveTargetValue, targetNameFromValue } from "../../../shared/player_value.ts";
import { playerLabel } from "./player_target.ts";

test("a player is followed by name, and never replaced by whoever takes the slot", () => {
  const party = [
    { index: 0, name: "Alice" },
    { index: 1, name: "bob" },
    { index: 2, name: "Carol" },
    { index: 3, name: "A|B" },
    { index: 4, name: "Bob" },
  ];
  const cases = {
    "2|Bob": "1|bob",
    "4|bob": "4|Bob",
    "2|Dan": "",
    "2": "2|Carol",
    "7": "",
    " ALICE ": "0|Alice",
    "0|a|b": "3|A|B",
    "": "",
    "|": "",
  };
  for (const [value, player] of Object.entries(cases)) {
    assert.equal(resolveTargetValue(value, party), player, value);
  }
  assert.equal(resolveTargetValue("1|Bob", []), "");
});

test("one's own character is Me and the others go by their names, which leave nobody in doubt", () => {
  const players = [
    { index: 0, name: "Alice" },
    { index: 1, name: "Bob" },
    { index: 2, name: "bob" },
    { index: 3, name: "me" },
    { index: 4, name: "Cara" },
    { index: 6, name: "Zo\u00eb" },
    { index: 7, name: "Zoe\u0308\u200b" },
  ];
  const cases: [object, string, string][] = [
    [{ index: 0, name: "Alice" }, "0|Alice", "Me"],
    [{ name: "alice" }, "alice", "Me"],
    [{ index: 1, name: "Bob" }, "1|Bob", "Bob (1)"],
    [{ index: 3, name: "me" }, "3|me", "me (3)"],
    [{ index: 4, name: "Cara" }, "4|Cara", "Cara"],
    [{ index: 5 }, "5", "Unknown player"],
    [{ index: 7, name: "Zoe\u0308\u200b" }, "7|Zoe\u0308\u200b", "Zoe\u0308\u200b (7)"],
    [{ index: 8, name: "\u3164" }, "8|\u3164", "Unknown player"],
    [{ index: null, name: "Bob" }, "Bob", "Bob"],
    [{}, "", "Unknown player"],
  ];
  for (const [player, value, label] of cases) {
    assert.deepEqual(
      [playerValue(player), playerLabel(player, { players, hostPlayerIndex: 0 })],
      [value, label],
    );
  }
  assert.equal(playerLabel({ index: 0, name: "Alice" }, { players, hostPlayerIndex: null }), "Alice");
  assert.equal(targetNameFromValue("12"), "");
});
