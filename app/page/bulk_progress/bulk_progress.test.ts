import assert from "node:assert/strict";
import { test } from "node:test";
import { activityState } from "../activity/activity_log.ts";
import { updateSerialDeliveryProgress } from "./bulk_progress.ts";

test("a delivery's message is logged when it changes, not with each status", () => {
  Object.assign(globalThis, { window: globalThis });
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
