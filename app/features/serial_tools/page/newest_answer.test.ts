import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as later } from "node:timers/promises";
import { dropAnswers, newestAnswer } from "./newest_answer.ts";

const ask = (answer: string) => newestAnswer("validatorRunId", later(answer));

test("only the answer to the newest request counts, in whatever order they come", async () => {
  const slow = newestAnswer("validatorRunId", later("slow").then(later));
  const quick = ask("quick");
  // The other panel has requests of its own.
  dropAnswers("serialToolsRunId");
  assert.deepEqual(await Promise.all([slow, quick]), [undefined, "quick"]);

  const dropped = ask("dropped");
  dropAnswers("validatorRunId");
  assert.equal(await dropped, undefined);
});
