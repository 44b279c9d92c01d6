import assert from "node:assert/strict";
import { test } from "node:test";
import { codeEntry } from "../../../../test/code_entry.ts";
import { catalogPageSlice, sortItemsByVotes } from "./catalog_pages.ts";

test("the most votes come first, and names decide among as many", () => {
  const entries = Object.entries({ Beech: 3, ash: "3", Cedar: "many", Dogwood: 12, Elm: undefined }).map(
    ([name, votes]) => codeEntry({ name, catalog_parameters: { votes } }),
  );
  const names = sortItemsByVotes(entries).map(({ name }) => name);
  assert.deepEqual(names, ["Dogwood", "ash", "Beech", "Cedar", "Elm"]);
});

test("a page that isn't there is the nearest one that is", () => {
  const items = Array.from({ length: 26 }, (_, place) => place);
  assert.deepEqual(catalogPageSlice(items, 3), {
    pageItems: [25],
    total: 26,
    totalPages: 2,
    page: 2,
    start: 25,
  });
  assert.equal(catalogPageSlice(items, 0).page, 1);
  assert.deepEqual(catalogPageSlice([], 1), { pageItems: [], total: 0, totalPages: 1, page: 1, start: 0 });
});
