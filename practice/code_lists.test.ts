import assert from "node:assert/strict";
import { test } from "node:test";
import { loadResolver } from "../app/features/item_resolver/host/resolver.ts";
import { customCodes, legitCodes, sharedCodes } from "../build/catalog_data/code_lists.ts";
import { textOfCode } from "./features/item_codes.ts";

test("the code lists that ship call each item what its card does", () => {
  const { resolveFromHuman } = loadResolver({ sourceRoot: "app/resources" });
  const shared = sharedCodes.map(({ base85, ...code }) => ({ ...code, serial: base85 }));
  for (const { name, rarity, type, serial } of [...legitCodes, ...customCodes, ...shared]) {
    if (!serial) continue;
    const card = resolveFromHuman(textOfCode(serial));
    assert.deepEqual([card.display_name, card.rarity, card.item_type], [name, rarity, type]);
  }
});
