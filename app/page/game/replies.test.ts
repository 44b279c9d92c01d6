import assert from "node:assert/strict";
import { test } from "node:test";
import { actionSucceeded, messageIn } from "./replies.ts";

test("the innermost message speaks for a reply", () => {
  const cases: [unknown, string][] = [
    [{ ok: true, status: 200, data: { ok: false, message: " Not now. " } }, " Not now. "],
    [{ message: "outer", data: { message: "  " } }, "outer"],
    [{ ok: false, message: "No file.", data: null }, "No file."],
    [{ ok: true, data: { ok: false, error: "No pawn." } }, "No pawn."],
    [{ ok: true, data: [] }, ""],
  ];
  for (const [reply, message] of cases) assert.equal(messageIn(reply), message);
});

test("the game's own verdict decides, and a command that waits counts as done", () => {
  const cases: [unknown, boolean][] = [
    [{ ok: false, data: { ok: true } }, true],
    [{ ok: true, data: { ok: false } }, false],
    [{ ok: false, status: 202, data: { queued: true, ok: false } }, true],
    [{ ok: true, data: {} }, true],
    [{ ok: true, data: { message: "no verdict" } }, true],
    [{ ok: false, data: { ok: "yes" } }, false],
    [{ ok: true, okCount: 3 }, true],
    [undefined, false],
  ];
  for (const [result, succeeded] of cases) {
    assert.equal(actionSucceeded(result), succeeded, JSON.stringify(result));
  }
});
