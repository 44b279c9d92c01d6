import assert from "node:assert/strict";
import { test } from "node:test";
import { invEntryKey, inventoryState, invSelectedEntries, replaceItems } from "./held_items.ts";

test("when all but one of the picked items have gone, the details are of the one that would be given", () => {
  const [sold, kept, shown] = [{ serial: "@Usold" }, { serial: "@Ukept" }, { serial: "@Ushown" }];
  replaceItems([], [sold, kept, shown]);
  inventoryState.invSelectedKeys = new Set([sold, kept].map(invEntryKey));
  inventoryState.invSelectedEntry = shown;

  const read = [{ ...kept }, { ...shown }];
  replaceItems([], read);
  assert.deepEqual(invSelectedEntries(), [kept]);
  assert.equal(inventoryState.invSelectedEntry, read[0]);

  inventoryState.invSelectedEntry = null;
  replaceItems([], read);
  assert.equal(inventoryState.invSelectedEntry, null, "whoever has closed them finds them closed");
});
