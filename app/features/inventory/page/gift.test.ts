import assert from "node:assert/strict";
import { test } from "node:test";
import { describeGift, giftOutcome } from "./gift.ts";

const one = { count: 1, copies: 1, override: false, level: 50, receiver: "3 | Dan", viewed: "1 | Bob" };
const many = { ...one, count: 2, copies: 3, override: true };
const wordless = { ok: true, status: 200, data: { ok: true } };

test("a gift is told in words, also when the game has none for it", () => {
  assert.equal(describeGift(one), "1 serial(s) to 3 | Dan (viewing 1 | Bob)");
  assert.equal(describeGift(many), "2 serial(s) × 3 (6 total) at L50 to 3 | Dan (viewing 1 | Bob)");
  assert.equal(giftOutcome(one, wordless), "Queued/sent to 3 | Dan.");
  assert.equal(giftOutcome(many, wordless), "Queued/sent 2 serial(s) × 3 (6 total) to 3 | Dan.");
  assert.equal(giftOutcome(one, { ...wordless, data: { ok: false } }), "Give serial failed.");
  assert.equal(giftOutcome(one, { ok: false, message: "Offline." }), "Offline.");
});
