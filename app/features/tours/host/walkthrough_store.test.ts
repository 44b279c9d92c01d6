import assert from "node:assert/strict";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import {
  normalizeWalkthroughSettingsPayload,
  WALKTHROUGH_FILENAME,
  walkthroughSettingsHandlers,
} from "./walkthrough_store.ts";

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

test("a damaged file does not count as read, and is replaced by the next choice", async () => {
  const profile = temporaryFolder();
  const path = join(profile, WALKTHROUGH_FILENAME);
  const { loadWalkthroughSettings, saveWalkthroughSettings } = walkthroughSettingsHandlers(profile);
  const context = { sender: { id: 1 } };
  assert.equal((await loadWalkthroughSettings(context)).ok, true);
  writeFileSync(path, '{"dontShowAgain": tr');
  const { ok, message } = await loadWalkthroughSettings(context);
  assert.equal(ok, false);
  assert.match(message ?? "", /^Failed to read walkthrough settings: ./);
  const phone = { mobile: true as const, sender: { id: "mobile:1" } };
  await saveWalkthroughSettings(phone, { dismissed: true, appVersion: "1.2", dontShowAgain: true });
  assert.equal(JSON.parse(readFileSync(path, "utf8")).dontShowAgain, true);
});
