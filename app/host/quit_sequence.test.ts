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

test("a hold that never lets go does not keep the process", async ({ mock }) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const quit = createQuitSequence(() => {});
  quit.hold(() => new Promise(() => {}));
  const ended = quit.request();
  mock.timers.tick(20_000);
  await ended;
});
