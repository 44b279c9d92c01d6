import assert from "node:assert/strict";
import { test } from "node:test";
import { describeDropRate } from "./drop_rate.ts";

test("the drop rate is green only when it is on and nothing is wrong", () => {
  const cases: [told: unknown, text: string, kind: string][] = [
    [undefined, "unavailable in the connected SDK build.", "warning"],
    [{ last_error: "no hook" }, "unavailable in the connected SDK build.", "warning"],
    [{ active: true }, "ON", "ok"],
    [{ active: false, last_error: "" }, "OFF", ""],
    [{ active: true, last_error: "no hook" }, "no hook", "warning"],
    [{ active: true, conflict: 1, last_error: "patched twice" }, "code conflict. patched twice", "warning"],
  ];
  for (const [told, text, kind] of cases) {
    assert.deepEqual(describeDropRate(told), [`100% Drop Rate: ${text}`, kind]);
  }
});
