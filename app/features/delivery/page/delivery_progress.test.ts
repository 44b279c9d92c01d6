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

test("a delivery is shown as long as it is active, and no longer", () => {
  updateSerialDeliveryProgress({ active: true, percent: 40 });
  assert.equal(deliveryJob.progress?.()?.percent, 40);
  updateSerialDeliveryProgress({ active: false, percent: 95 });
  assert.equal(deliveryJob.progress?.(), null);
});
