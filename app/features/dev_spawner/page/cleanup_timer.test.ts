import assert from "node:assert/strict";
import { test } from "node:test";
import { describeCleanup } from "./cleanup_timer.ts";

test("the player hears when spawned actors go by themselves", () => {
  const cases: [unknown, string, string][] = [
    [undefined, "idle", ""],
    [{ armed: false, seconds_remaining: 3 }, "idle", ""],
    [{ armed: true, seconds_remaining: 12 }, "in about 12 s", ""],
    [{ armed: true, seconds_remaining: 298.3 }, "in about 299 s", ""],
    [{ armed: true, seconds_remaining: 4.3 }, "in about 5 s", "warning"],
    [{ armed: true }, "on", ""],
  ];
  for (const [reported, words, kind] of cases) {
    const [text, itsKind] = describeCleanup(reported);
    assert.ok(text.includes(words), text);
    assert.equal(itsKind, kind, text);
  }
});
