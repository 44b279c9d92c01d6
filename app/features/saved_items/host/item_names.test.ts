import assert from "node:assert/strict";
import { test } from "node:test";
import type { CardRecord } from "../../item_resolver/shared/index.ts";
import { itemNames } from "./item_names.ts";

const card = (display_name: string, meta_ok = true) => ({ display_name, meta_ok }) as CardRecord;
const CARDS = new Map([
  ["@Ua", card("Thornwick")],
  ["@Ub", card("Boomer")],
  ["@Uunsure", card("Shotgun", false)],
]);

const namesOf = itemNames({
  catalogNames: async () => ({ "@Ua": "Grandmother's Thorn" }),
  async resolveSerialCardPayload({ serials = [] } = {}) {
    if (serials.includes("@Ubroken")) throw new Error("No Python here.");
    const cards = serials.map((serial) => {
      const known = CARDS.get(serial) ?? null;
      return { ok: known !== null, serial, card: known, message: "" };
    });
    return { ok: true, cards, message: "" };
  },
});

test("an item is called as in the catalog, then as on its card, and goes without a name otherwise", async () => {
  const many = Array.from({ length: 60 }, (_, number) => `@U${number}`);
  assert.deepEqual(
    [...(await namesOf(["@Ua", "two\nlines", "@Uunsure", ...many, "@Ub", "@Ub"]))],
    [
      ["@Ua", "Grandmother's Thorn"],
      ["@Ub", "Boomer"],
    ],
  );
  assert.deepEqual([...(await namesOf(["@Ua", "@Ubroken"])).keys()], ["@Ua"]);
});
