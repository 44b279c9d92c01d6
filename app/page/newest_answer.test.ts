import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as later } from "node:timers/promises";
import { dropAnswers, newestAnswer } from "./newest_answer.ts";

const ask = (message: string) => newestAnswer("validatorRunId", later({ message }));

test("only the answer to the newest request counts, in whatever order they come", async () => {
  const slow = newestAnswer("validatorRunId", later({ message: "slow" }).then(later));
  const quick = ask("quick");
  // The other panel has requests of its own.
  dropAnswers("serialToolsRunId");
  assert.deepEqual(await Promise.all([slow, quick]), [undefined, { message: "quick" }]);

  const dropped = ask("dropped");
  dropAnswers("validatorRunId");
  assert.equal(await dropped, undefined);
});

test("a request that fails has an answer too", async () => {
  const request = Promise.reject(new Error("The window is closing."));
  assert.deepEqual(await newestAnswer("validatorRunId", request), {
    ok: false,
    message: "The window is closing.",
  });
});
