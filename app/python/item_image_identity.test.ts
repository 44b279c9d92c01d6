import assert from "node:assert/strict";
import { test } from "node:test";
import { callPython } from "../../test/call_python.ts";

test("items of one type and level with the same parts share a picture", () => {
  const [identities] = callPython<(string | null)[]>([
    [
      "item_image_identity",
      "image_identities",
      [
        "@Ugr$ZCm/&tH!t{KgK/Shxu>k",
        "269, 0, 1, 33| 2, 5|| {1} {7} {243:104}|",
        "269, 0, 1, 70| 2, 1949|| {1} {7} {243:104}|",
        "268, 0, 1, 33| 2, 1949|| {1} {7} {243:104}|",
        "269, 0, 1, 33| 2, 1949|| {1} {7} {243:105}|",
        "@Ugr$ZCm",
        "269, 0, 1, 33| 2, 1949|",
      ],
    ],
  ]);
  const [item, sameLook, otherLevel, otherType, otherPart, ...none] = identities ?? [];
  assert.ok(item);
  assert.equal(sameLook, item);
  assert.equal(new Set([item, otherLevel, otherType, otherPart]).size, 4);
  assert.deepEqual(none, [null, null]);
});
