import assert from "node:assert/strict";
import { test } from "node:test";
import { callPython } from "../../test/call_python.ts";
import { atLevel, codeOfText, textOfCode } from "./item_codes.ts";
import { backpackFor, gearFor, itemOf } from "./items.ts";

test("the game's codes are those of the item tools, at any level", () => {
  const texts = [
    "24, 0, 1, 50| 2, 3379|| {76} {2} {3} {75} {57} {60} {59} {16} {25} {44} {49}|",
    "5, 0, 1, 1| 2, 18446744073709551615|| {5:[5 300]} {243:104} {0}|",
  ];
  const encode = (text: string) =>
    ["external_serial_tools", "human_to_serial", text] as [string, string, string];
  assert.deepEqual(texts.map(codeOfText), callPython(texts.map(encode)));
  const raised = texts.map((text) => text.replace(/\d+\|/, "70|"));
  assert.deepEqual(
    texts.map((text) => atLevel(codeOfText(text), 70)),
    callPython(raised.map(encode)),
  );
  for (const code of texts.map(codeOfText)) assert.equal(codeOfText(textOfCode(code)), code);
});

test("every item is another one, passes the item check, and is known by its code", () => {
  const items = backpackFor("Alice", 5000);
  const codes = items.map(({ serial = "" }) => serial);
  assert.equal(new Set(codes).size, 5000);
  assert.deepEqual(
    codes.map((code) => itemOf(code)),
    items,
  );
  const all = [...codes, ...gearFor("Alice").map(({ serial }) => serial)].join("\n");
  const [report] = callPython<{ summary: string }>([["external_validator", "validate_bulk_input", all]]);
  assert.equal(report?.summary, "5,009 items: 5,009 passed, 0 failed, 0 could not be read.");
});
