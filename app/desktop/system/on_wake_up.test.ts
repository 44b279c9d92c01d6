import assert from "node:assert/strict";
import { test } from "node:test";
import { onWakeUp } from "./on_wake_up.ts";

test("sleep is told from a machine that is only busy", ({ mock }) => {
  mock.timers.enable({ apis: ["setInterval"] });
  let now = 0;
  let times = 0;
  const stop = onWakeUp(
    () => times++,
    () => now,
  );
  const pass = (seconds: number) => {
    now += 1000 * seconds;
    mock.timers.tick(10_000);
  };
  for (const seconds of [10, 25, 12, 10]) pass(seconds);
  assert.equal(times, 0);
  pass(8 * 60 * 60);
  pass(10);
  assert.equal(times, 1);
  stop();
  pass(1000);
  assert.equal(times, 1);
});
