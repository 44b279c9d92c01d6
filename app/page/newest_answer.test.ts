import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as later } from "node:timers/promises";
import { newestAnswers } from "./newest_answer.ts";

test("only the answer to the newest request counts, in whatever order they come", async () => {
  const answers = newestAnswers();
  const slow = answers.wait(later("slow").then(later));
  const quick = answers.wait(later("quick"));
  // Others have requests of their own.
  newestAnswers().drop();
  assert.deepEqual(await Promise.all([slow, quick]), [undefined, "quick"]);

  const dropped = answers.wait(later("dropped"));
  answers.drop();
  assert.equal(await dropped, undefined);
});
