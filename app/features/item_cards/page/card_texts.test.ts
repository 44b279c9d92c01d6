import assert from "node:assert/strict";
import { test } from "node:test";
import type { CardCaptureResult } from "../shared/card_pictures.ts";
import { captionOf, failureOf } from "./card_texts.ts";

test("a caption tells how far the card can be trusted, its age first", () => {
  const image = { warnings: ["No picture"] } as CardCaptureResult;
  assert.equal(captionOf({ image: { ...image, warnings: [] } }), "Game card · standalone stats");
  assert.equal(captionOf({ image }), "Game card · some artwork unavailable");
  assert.equal(captionOf({ image, offline: true }), "Cached game card · previous session");
});

test("what the game refuses is said for players, and the rest as it was told", () => {
  const unsupported = failureOf("Bridge: Game cards are not supported by this game build (12).");
  assert.match(unsupported.text, /^Game card preview is unavailable/);
  assert.equal(unsupported.showsCode, true);
  assert.match(failureOf("New game cards require a solo session").text, /^Update the game mod/);
  assert.deepEqual(failureOf("Game not connected."), { text: "Game not connected." });
});
