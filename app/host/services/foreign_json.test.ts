import assert from "node:assert/strict";
import { test } from "node:test";
import { parseForeignJson } from "./foreign_json.ts";

test("whatever is in the texts, honest JSON is parsed", () => {
  const honest = { 'a"': ['\\"]', "\\", "[".repeat(1000), ",".repeat(4_000_000)], b: [[{}], null, 1.5] };
  // As many as there are codes to be had.
  const codes = Array.from({ length: 10_000 }, (_, code) => Array(20).fill(code));
  for (const value of [honest, codes]) assert.deepEqual(parseForeignJson(JSON.stringify(value)), value);
  for (const text of ["", "[", '"', '"\\"', "<html>"]) {
    assert.throws(() => parseForeignJson(text), SyntaxError, text);
  }
});

// The parser alone would take most of a minute for one of these, and gigabytes.
test("a text that is all brackets or commas is refused", () => {
  for (const text of ["[".repeat(50_000_000), `[${"{},".repeat(10_000_000)}{}]`, '{"a":'.repeat(65)]) {
    assert.throws(() => parseForeignJson(text), /too much/);
  }
});
