import assert from "node:assert/strict";
import { test } from "node:test";
import type { CardCaptureResult } from "../shared/card_pictures.ts";
import { captionOf } from "./shown_card.ts";

test("a caption tells how far the card can be trusted, its age first", () => {
  const image = { warnings: ["No picture"] } as CardCaptureResult;
  assert.equal(captionOf({ image: { ...image, warnings: [] } }), "Game card · standalone stats");
  assert.equal(captionOf({ image }), "Game card · some artwork unavailable");
  assert.equal(captionOf({ image, offline: true }), "Cached game card · previous session");
});
