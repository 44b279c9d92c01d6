import assert from "node:assert/strict";
import { test } from "node:test";
import type { LocationBookmark } from "../../../shared/bridge.ts";
import { bookmarkRows } from "./location_bookmarks.ts";

test("a saved position shows whole coordinates; one without a name is left out", () => {
  const bookmarks = [
    { name: " farm ", x: 1234.5, y: -7.5, z: 0.4 },
    { name: " ", x: 1, y: 1, z: 1 },
    { name: "camp", x: -0.4, y: "12.2", z: 1e6 },
    { name: "edited", x: "far", z: 5 },
    null,
  ] as unknown as LocationBookmark[];
  assert.deepEqual(bookmarkRows(bookmarks), [
    { value: "farm", text: "farm  (1235, -8, 0)" },
    { value: "camp", text: "camp  (0, 12, 1000000)" },
    { value: "edited", text: "edited  (?, ?, 5)" },
  ]);
});
