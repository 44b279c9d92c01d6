import assert from "node:assert/strict";
import { test } from "node:test";
import { evaluateArithmetic } from "./arithmetic.ts";

const OUTCOMES: readonly [text: string, value: number | null][] = [
  ["2 + 3 * 4", 14],
  ["(2 + 3) * 4", 20],
  ["10 - 4 - 3", 3],
  ["5. + .5", 5.5],
  ["2 ** 3 ** 2", 512],
  ["2**-1", 0.5],
  ["(-2)**2", 4],
  ["-2**2", null],
  ["2**-1**2", null],
  ["5--2", null],
  ["5- -2", 7],
  ["5-(-2)", 7],
  ["2 > 1", 1],
  ["3 > 2 > 1", 0],
  ["1 && 0", 0],
  ["0 || 3", 3],
  ["!0 + !!7", 2],
  ["1 == (2 > 1)", 1],
  ["1 === (2 > 1)", 0],
  ["7 & 3 | 8", 11],
  ["-1 >>> 28", 15],
  ["-16 >> 2", -4],
  ["4294967297 | 0", 1],
  ["1 / 0", null],
  ["0 / 0", null],
  ["(0 / 0) || 4", 4],
  ["01", null],
  ["00.5", null],
  ["1e3", null],
  ["1 2", null],
  ["1 = 1", null],
  ["4 // 2", null],
  ["(1", null],
  ["1)", null],
  ["", null],
  ["  ", null],
  ["process.exit()", null],
  ["constructor", null],
  [`${"(".repeat(1e5)}1${")".repeat(1e5)}`, null],
];

test("arithmetic knows numbers and operators, and refuses all else", () => {
  for (const [text, value] of OUTCOMES) assert.equal(evaluateArithmetic(text), value, text.slice(0, 40));
});
