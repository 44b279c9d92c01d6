import assert from "node:assert/strict";
import { test } from "node:test";
import { toolAnswer } from "./tool_answer.ts";

test("a request that fails has an answer too", async () => {
  const request = Promise.reject(new Error("The window is closing."));
  assert.deepEqual(await toolAnswer(request), { ok: false, message: "The window is closing." });
});
