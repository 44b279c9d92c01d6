import assert from "node:assert/strict";
import { test } from "node:test";
import { describeDeletedBackpack } from "./deleted_backpack.ts";

test("the memory is told with the first names, also where the game leaves out a part", () => {
  const player = (index: number) => ({ index, name: index ? `Guest ${index}` : "", count: 2 });
  const cases: [unknown, string][] = [
    [{ player_count: 0, item_count: 0, players: [] }, ""],
    [{ player_count: 3 }, "0 item(s) from 3 player(s)."],
    [
      { player_count: 0, item_count: 4, players: [player(0), player(1)] },
      "4 item(s) from 2 player(s) — Unknown player (2), Guest 1 (2).",
    ],
    [
      { player_count: 6, item_count: 12, players: [1, 2, 3, 4, 5, 6].map(player) },
      "12 item(s) from 6 player(s) — Guest 1 (2), Guest 2 (2), Guest 3 (2), Guest 4 (2).",
    ],
  ];
  for (const [memory, text] of cases) {
    assert.equal(describeDeletedBackpack(memory), text && `Deleted backpack memory: ${text}`);
  }
});
