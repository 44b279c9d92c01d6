import assert from "node:assert/strict";
import { test } from "node:test";
import { serialDeliveryRows } from "./delivery_rows.ts";

test("a pasted text is one item a line, or several codes on one", () => {
  const cases: [string, string[]][] = [
    ["", []],
    [" \r\n\n\t", []],
    ["@Ua  @Ub\t@Ua", ["@Ua", "@Ub", "@Ua"]],
    ["`@Ua` `@Ub`\r\n  @Uc  ", ["`@Ua`", "`@Ub`", "@Uc"]],
    ["@Ua my favourite", ["@Ua my favourite"]],
    ["24, 0, 1, 50| 2, 3379|| {76} {2}|", ["24, 0, 1, 50| 2, 3379|| {76} {2}|"]],
    ["@Ua | @Ub", ["@Ua | @Ub"]],
  ];
  for (const [text, rows] of cases) assert.deepEqual(serialDeliveryRows(text), rows, text);
});
