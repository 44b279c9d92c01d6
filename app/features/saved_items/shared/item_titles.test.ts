import assert from "node:assert/strict";
import { test } from "node:test";
import { freeTitles, isPlaceholderName } from "./item_titles.ts";

test("each code gets a title of its own", () => {
  const titleOf = freeTitles(["Saved item 1", "Boomer", "Boomer (2)"]);
  const titles = ["Thornwick", undefined, "Thornwick", undefined, "Boomer"].map((name) => titleOf(name));
  assert.deepEqual(titles, ["Thornwick", "Saved item 2", "Thornwick (2)", "Saved item 3", "Boomer (3)"]);
  const placeholders = [
    "Saved item 4",
    "Untitled Serial",
    "Untitled Serial 2",
    "Backpack item 4",
    "Equipped item 1",
    "Saved item",
    "My Saved item 4",
  ];
  assert.deepEqual(placeholders.map(isPlaceholderName), [true, true, true, true, true, false, false]);
});
