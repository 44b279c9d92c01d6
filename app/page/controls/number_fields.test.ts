import assert from "node:assert/strict";
import { test } from "node:test";
import { withPoint } from "./number_fields.ts";

test("a number has a point for its decimal sign alone, whatever signs it was written with", () => {
  const cases: [text: string, german: string, english: string][] = [
    ["0,5", "0.5", "0.5"],
    ["0.5", "0.5", "0.5"],
    ["5.000", "5000", "5.000"],
    ["5,000", "5.000", "5000"],
    ["-1.250", "-1250", "-1.250"],
    ["\u22121.250", "-1250", "-1.250"],
    ["0.125", "0.125", "0.125"],
    ["1.234,5", "1234.5", "1234.5"],
    ["1,234.5", "1234.5", "1234.5"],
    ["1.234.567", "1234567", "1234567"],
    ["12", "12", "12"],
  ];
  for (const [text, german, english] of cases) {
    assert.deepEqual([withPoint(text, "."), withPoint(text, ",")], [german, english], text);
  }
});
