import assert from "node:assert/strict";
import { test } from "node:test";
import { onTabShown, switchTab } from "./tabs.ts";

test("whoever listens hears of every switch, even beside one that fails, until he stops", (context) => {
  const told = context.mock.method(console, "error", () => {});
  Object.assign(globalThis, { document: { querySelectorAll: () => [] } });
  const heard: string[] = [];
  onTabShown(() => {
    throw new Error("broken tab");
  });
  const stop = onTabShown((tab) => heard.push(tab));
  switchTab("activity");
  switchTab("activity");
  stop();
  switchTab("credits");
  assert.deepEqual(heard, ["activity", "activity"]);
  assert.equal(told.mock.callCount(), 3);
});
