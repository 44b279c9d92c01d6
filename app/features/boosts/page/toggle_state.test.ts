import assert from "node:assert/strict";
import { test } from "node:test";
import { inferToggleStateFromMessage } from "./toggle_state.ts";

test("a toggle's state is read from whole words, and flips when there is none", () => {
  const cases: [message: string, before: boolean, after: boolean][] = [
    ["Demigod ENABLED.", true, true],
    ["Game ammo is on", false, true],
    ["Turned off on Bob.", true, false],
    ["Now inactive", true, false],
    ["Sent to one official person.", false, true],
    ["Sent to one official person.", true, false],
  ];
  for (const [message, before, after] of cases) {
    assert.equal(inferToggleStateFromMessage(message, before), after, message);
  }
});
