import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as delay } from "node:timers/promises";
import { createQuitSequence } from "./quit_sequence.ts";

test("the quit waits for what holds it, once, and no failure stops it", async () => {
  const done: string[] = [];
  const warnings: string[] = [];
  const quit = createQuitSequence((text) => warnings.push(text));
  quit.hold(async () => {
    await delay(20);
    done.push("game told");
  });
  quit.hold(() => Promise.reject(new Error("no game")));
  quit.shutDown(() => {
    done.push("phone stopped");
    throw new Error("no phone");
  });
  quit.shutDown(() => done.push("browser closed"));

  await Promise.all([quit.request(), quit.request()]);
  await quit.request();
  assert.deepEqual(done, ["game told", "phone stopped", "browser closed"]);
  assert.equal(warnings.length, 2);
});

test("what never ends does not keep the process, nor the steps after it", async ({ mock }) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const quit = createQuitSequence(() => {});
  const never = () => new Promise(() => {});
  let isReached = false;
  quit.hold(never);
  quit.shutDown(never);
  quit.shutDown(() => {
    isReached = true;
  });
  const ended = quit.request();
  for (let waits = 0; waits < 2; waits++) {
    mock.timers.tick(20_000);
    await new Promise(setImmediate);
  }
  await ended;
  assert.ok(isReached);
});
