import assert from "node:assert/strict";
import { test } from "node:test";
import { activityState } from "../../../page/activity/activity_log.ts";
import { deliveryJob, updateSerialDeliveryProgress } from "./delivery_progress.ts";

test("a delivery's message is logged when it changes, not with each status", (context) => {
  Object.assign(globalThis, { window: globalThis });
  // There is nothing to draw it in.
  context.mock.timers.enable({ apis: ["setTimeout"] });
  for (const message of ["Package 1", "Package 1", "", "Package 1", "Package 2", "Package 1"]) {
    updateSerialDeliveryProgress({ active: true, message });
  }
  updateSerialDeliveryProgress(null);
  const logged = activityState.activity.map((line) => line.split("] ")[1]);
  assert.deepEqual(
    logged,
    ["Package 1", "Package 2", "Package 1"].map((message) => `SDK serial delivery: ${message}`),
  );
});

test("a delivery that ends well stands at its end for a while, also where the game is silent on it", (context) => {
  Object.assign(globalThis, { window: globalThis });
  context.mock.timers.enable({ apis: ["setTimeout"] });
  const shown = () => [deliveryJob.progress?.()?.percent, deliveryJob.progress?.()?.kind];
  updateSerialDeliveryProgress({ active: true, percent: 40 });
  assert.deepEqual(shown(), [40, "warning"]);
  for (const percent of [95, 95]) updateSerialDeliveryProgress({ active: false, percent });
  assert.deepEqual(shown(), [100, "ok"]);
  updateSerialDeliveryProgress({ active: true, percent: 10 });
  assert.deepEqual(shown(), [10, "warning"], "the next one takes its place at once");
  updateSerialDeliveryProgress({ active: false, percent: 50, last_error: "Bob left" });
  assert.deepEqual(shown(), [50, "bad"]);
});
