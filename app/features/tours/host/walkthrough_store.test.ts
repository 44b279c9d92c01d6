import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeWalkthroughSettingsPayload } from "./walkthrough_store.ts";

test("a choice is read as it may have been written, also by hand", () => {
  const now = new Date("2026-01-31T12:00:00.000Z");
  const nothing = { dismissed: false, appVersion: "", dontShowAgain: false };
  const cases: [payload: unknown, read: object][] = [
    [
      { dont_show_again: "yes", appVersion: " 1.2.0 " },
      { appVersion: "1.2.0", dontShowAgain: true },
    ],
    [{ dontShowAgain: false, dont_show_again: true }, {}],
    [
      { dontShowAgain: null, dont_show_again: 1, dismissed: "on" },
      { dismissed: true, dontShowAgain: true },
    ],
    [{ appVersion: 3, other: 1 }, { appVersion: "3" }],
    [[true], {}],
  ];
  for (const [payload, read] of cases) {
    const { data } = normalizeWalkthroughSettingsPayload(payload, now);
    assert.deepEqual(data, { version: 1, ...nothing, ...read, updated_at: now.toISOString() });
  }
});
