import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as nextTurn } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { createTurns } from "./turns.ts";

test("what the game has answered is not kept for as long as the host runs", async () => {
  setFlagsFromString("--expose-gc");
  const collectGarbage: () => void = runInNewContext("gc");
  const turns = createTurns();
  const answers: WeakRef<object>[] = [];
  const run = async () => {
    const answer = { ok: true };
    answers.push(new WeakRef(answer));
    return { answer, over: Promise.resolve(answer) };
  };
  for (let count = 0; count < 5; count++) {
    await turns.together(run);
    await turns.alone(run, 1000, { ok: false });
  }
  await nextTurn();
  collectGarbage();
  const kept = answers.filter((answer) => answer.deref());
  // The engine itself may still hold the last one.
  assert.ok(kept.length <= 1, `${kept.length} of ${answers.length} are kept`);
});
