import assert from "node:assert/strict";
import { test } from "node:test";
import { invEntryKey, inventoryState, invSelectedEntries, replaceItems } from "./held_items.ts";

test("what is picked before its name has come is the same item afterwards", () => {
  const items = [{ serial: "@Utwin" }, { serial: "@Utwin" }, { serial: "@Uother" }];
  replaceItems([], items);
  const [, second = {}] = items;
  inventoryState.invSelectedKeys = new Set([invEntryKey(second)]);
  inventoryState.invSelectedEntry = second;

  const named = items.map((item, place) => ({ ...item, display_name: `Item ${place}` }));
  replaceItems([], named);
  assert.deepEqual(invSelectedEntries(), [named[1]]);
  assert.equal(inventoryState.invSelectedEntry, named[1]);
});
