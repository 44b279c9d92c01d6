import assert from "node:assert/strict";
import { test } from "node:test";
import { playerLabel, playerValue, resolveTargetValue, targetNameFromValue } from "./player_target.ts";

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

test("a player is named by what the game knows of him", () => {
  const cases: [object, string, string][] = [
    [{ index: 0, name: "Alice" }, "0|Alice", "0 | Alice"],
    [{ index: 2 }, "2", "2 | Unknown player"],
    [{ index: null, name: "Bob" }, "Bob", "Bob"],
    [{}, "", "Unknown player"],
  ];
  for (const [player, value, label] of cases) {
    assert.deepEqual([playerValue(player), playerLabel(player)], [value, label]);
  }
  assert.equal(targetNameFromValue("12"), "");
});
