import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { activityState } from "../../../page/activity/activity_log.ts";
import { type CardRecord, emptyCard } from "../shared/card_record.ts";
import type { SerialCardRequest, SerialCardRow } from "../shared/serial_cards.ts";
import { enrichBl4EntriesOffline, enrichInventoryEntriesOffline } from "./enrich_entries.ts";
import { resolveOfflineCardMap } from "./offline_cards.ts";

/**
 * It has a unique name, so it may replace a catalog's title, and no `character_class`, so the
 * wearer must come from the entry.
 */
const thornwick: CardRecord = {
  ...emptyCard(),
  display_name: "Bolted Thornwick",
  unique_name: "Thornwick",
  rarity: "Legendary",
  item_type: "SMG",
  manufacturer: "Vladof",
  level: 30,
  damage: 1200,
  meta_ok: true,
};

let asked: { serials: number; clearCache: boolean | undefined }[] = [];
/** The host knows every code but those that end with "?"; with one that ends with "!" it fails. */
async function serialCardResolve({ serials = [], clearCache }: SerialCardRequest) {
  // Noted before the throw below, so failed requests count as well.
  asked.push({ serials: serials.length, clearCache });
  if (serials.some((serial) => serial.endsWith("!"))) throw new Error("The window is closing.");
  const cards = serials.map((serial): SerialCardRow => {
    const isKnown = !serial.endsWith("?");
    return {
      ok: isKnown,
      serial: `${serial}=`,
      card: isKnown ? { ...thornwick, human: serial } : null,
      message: "",
    };
  });
  return { ok: true, cards, message: "" };
}
// The global is looked up when a request is made, not on import, so setting it after the imports
// is early enough.
Object.assign(globalThis, { window: globalThis, zorv: { serialCardResolve } });
// This empties the notes only; cards learned in earlier tests stay known.
beforeEach(() => {
  asked = [];
});

test("codes are asked for in parts, each once, and what is known no more", async () => {
  const codes = Array.from({ length: 81 }, (_, place) => `@U${place}`);
  const cards = await resolveOfflineCardMap([...codes, " @U1 ", null, "13, 0, 1, 50|"]);
  assert.deepEqual(asked, [
    { serials: 40, clearCache: true },
    { serials: 40, clearCache: false },
    { serials: 1, clearCache: false },
  ]);
  // By the code that was asked for, and by the one that the host gives the same item.
  assert.equal(cards.size, 162);
  for (const code of codes) assert.equal(cards.get(code)?.human, code);
  // Asking by the plain codes brings back the "=" keys too, since each row is filed under both,
  // and no fourth request is made.
  assert.deepEqual(await resolveOfflineCardMap(codes), cards);
  assert.equal(asked.length, 3);
});

test("a failed request is told in the activity log and leaves the others alone", async (context) => {
  // There is nothing to draw it in.
  context.mock.timers.enable({ apis: ["setTimeout"] });
  const codes = Array.from({ length: 41 }, (_, place) => (place ? `@Ub${place}` : "@Ub!"));
  const cards = await resolveOfflineCardMap(codes);
  assert.deepEqual([...cards.keys()], ["@Ub40", "@Ub40="]);
  assert.match(
    activityState.activity.at(-1) ?? "",
    /Inventory: serialCardResolve threw: The window is closing\./,
  );
});

test("a catalog's entries take over what their codes say, and keep what is theirs", async () => {
  const entries: Record<string, unknown>[] = [
    { serial: "@Uc1", name: "Unnamed Code", manufacturer: "Someone" },
    { code: "@Uc2", name: "With a twist", source: "Vazarided" },
    { base85: "@Uc3", name: "Old name", type: "Siren" },
    { serial: "@Uc?", name: "Unknown" },
  ];
  const [unnamed, titled, worn, unknown] = (await enrichBl4EntriesOffline(entries)) as Record<
    string,
    unknown
  >[];
  // The card's name wins, but the maker that the entry already had stays. The level is filled in
  // because the entry had none.
  assert.deepEqual(
    [unnamed?.name, unnamed?.manufacturer, unnamed?.item_level],
    ["Bolted Thornwick", "Someone", 30],
  );
  assert.deepEqual([titled?.name, titled?.rarity, titled?.damage], ["With a twist", "Legendary", 1200]);
  // The old type "Siren" names a class, so it moves to `character_class` before the card's type
  // takes its place.
  assert.deepEqual([worn?.type, worn?.character_class], ["SMG", "Siren"]);
  // An entry without a card is handed back as the same object, not as a copy.
  assert.equal(unknown, entries[3]);
});

test("only items that the game leaves without a name get one", async () => {
  const named = [{ serial: "@Ud1", display_name: "The game's own" }];
  // With nothing to name, the very same array comes back and the host is not asked.
  assert.equal(await enrichInventoryEntriesOffline(named), named);
  assert.equal(asked.length, 0);
  const [own, given] = await enrichInventoryEntriesOffline([...named, { serial: "@Ud2", display_name: "" }]);
  assert.deepEqual([own, given?.display_name], [named[0], "Bolted Thornwick"]);
});
