import assert from "node:assert/strict";
import { test } from "node:test";
import { getFloat, getInt } from "./fields.ts";

const field = (value: unknown) => ({ value }) as unknown as Element;

test("a number is read as people write it, and kept within its bounds", () => {
  const bounds = { min: 0, max: 100, fallback: -1 };
  const cases: [text: string, whole: number, float: number][] = [
    [" 7 ", 7, 7],
    ["3.9", 3, 3.9],
    ["12 items", 12, 12],
    ["1e1", 10, 10],
    ["0x10", 0, 0],
    [".5", 0, 0.5],
    ["1,5", 1, 1],
    ["-3", 0, 0],
    ["Infinity", -1, -1],
    ["many", -1, -1],
    ["", -1, -1],
  ];
  for (const [text, whole, float] of cases) {
    assert.equal(getInt(field(text), bounds), whole, text);
    assert.equal(getFloat(field(text), bounds), float, text);
  }
  assert.equal(getInt(field("7"), { min: 10, max: 5, fallback: null }), 10);
  assert.equal(getInt(null, { min: 10, max: 5, fallback: null }), null);
});
