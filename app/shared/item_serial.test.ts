import assert from "node:assert/strict";
import { test } from "node:test";
import { BASE85_RE } from "./item_serial.ts";

test("item codes are found in a text, whole and without what surrounds them", () => {
  const sample = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
  const found = (text: string) => text.match(BASE85_RE);
  assert.deepEqual(found(`Take ${sample}, or "@Uaa". [@Ub|c] @U @u`), [sample, "@Uaa", "@Ub"]);
  assert.deepEqual(found("@Uaa@Ubb"), ["@Uaa@Ubb"]);
});
