import assert from "node:assert/strict";
import { test } from "node:test";
import { failureOf } from "./card_refusal.ts";

test("what the game refuses is said for players, and the rest as it was told", () => {
  const unsupported = failureOf("Bridge: Game cards are not supported by this game build (12).");
  assert.match(unsupported.text, /^Game card preview is unavailable/);
  assert.equal(unsupported.showsCode, true);
  assert.match(failureOf("New game cards require a solo session").text, /^Update the game mod/);
  assert.deepEqual(failureOf("Game not connected."), { text: "Game not connected." });
});
