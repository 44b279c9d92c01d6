import assert from "node:assert/strict";
import { test } from "node:test";
import { listSelectionGesture } from "./list_selection.ts";

test("clicks pick one row, toggle rows and take ranges", () => {
  // Selected rows, anchor and clicked row; "+" is Ctrl or Cmd, "^" is Shift, "*" is "Select Multiple".
  const cases: [
    before: string,
    anchor: string,
    held: string,
    key: string,
    after: string,
    newAnchor: string,
  ][] = [
    ["ab", "a", "", "c", "c", "c"],
    ["b", "b", "^", "d", "bcd", "b"],
    ["bcd", "b", "^", "a", "ab", "b"],
    ["d", "a", "+^", "b", "abd", "a"],
    ["ab", "a", "+", "b", "a", "b"],
    ["ab", "a", "*", "c", "abc", "c"],
    ["ab", "a", "*", "a", "b", "a"],
    ["ab", "a", "+^", "x", "ab", "a"],
    ["ab", "a", "", "", "ab", "a"],
    ["ax", "x", "^", "c", "c", "c"],
    ["ax", "", "+^", "c", "acx", "c"],
  ];
  for (const [before, anchor, held, key, after, newAnchor] of cases) {
    const selected = new Set(before);
    const result = listSelectionGesture(
      { orderedKeys: "abcd", key, selected, anchor },
      { ctrlKey: held.includes("+"), metaKey: false, shiftKey: held.includes("^") },
      held.includes("*"),
    );
    const name = `${held}click on "${key}" with "${before}" selected`;
    assert.equal([...result.selected].sort().join(""), after, name);
    assert.equal(result.anchor, newAnchor, name);
    assert.equal([...selected].join(""), before, `${name} leaves the list's own set alone`);
  }
});
