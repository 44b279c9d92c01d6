import assert from "node:assert/strict";
import { test } from "node:test";
import { BASE85_RE, serialValidationMessage } from "./item_serial.ts";

test("item codes are found in a text, whole and without what surrounds them", () => {
  const sample = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
  const found = (text: string) => text.match(BASE85_RE);
  assert.deepEqual(found(`Take ${sample}, or "@Uaa". [@Ub|c] @U @u`), [sample, "@Uaa", "@Ub"]);
  assert.deepEqual(found("@Uaa@Ubb"), ["@Uaa@Ubb"]);
});

test("a code stands alone", () => {
  const cases: [string, RegExp][] = [
    [" @Ugr$ZCm/&tH!t{KgK/Shxu>k\n", /^$/],
    [" ", /No @U serial/],
    ["@Uaa\r\n@Ubb", /not multiple lines/],
    ["@Uaa @Ubb", /exactly one/],
    ["269, 0, 1, 33| 2, 1949|| {1}", /exactly one/],
    ["`@Uaa`", /exactly one/],
  ];
  for (const [text, message] of cases) assert.match(serialValidationMessage(text), message, text);
});
