import assert from "node:assert/strict";
import { test } from "node:test";
import { describeVehicle } from "./vehicles.ts";

test("a vehicle's row tells what is known of it", () => {
  for (const [vehicle, text] of [
    [
      { id: "a", label: "Runner", category: "hover", unlock: "Story 12", verified: true },
      "Runner (hover) [Story 12] verified",
    ],
    [
      { id: "a", label: " ", category: "", unlock: "", verified: false, unreleased: true },
      "a (vehicle) unreleased",
    ],
  ] as const) {
    assert.equal(describeVehicle(vehicle), text);
  }
});
