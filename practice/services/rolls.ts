/** What the practice roll site publishes: the invented items, each in its best variants. */

import { existsSync, readFileSync } from "node:fs";
import { inventedCode, type Variation } from "../../build/catalog_data/invented_codes.ts";
import { pictureFile } from "./item_pictures.ts";
import { sha256 } from "./library_entries.ts";

/** The site decorates their names. */
const SECTIONS: Record<number, string> = {
  3: "┃・ Pistols",
  5: "┃・ Shotguns",
  9: "┃・ Assault Rifles",
  13: "┃・ SMGs",
  15: "┃・ Snipers",
  24: "┃・ Heavy Weapons",
  501: "Energy Shields",
  502: "Grenades",
  503: "Repkits",
  504: "Vindictive Enhancements Set 1",
  505: "Vex's Class Mods",
};

/**
 * Every field is optional: an empty object stands for the item as it is, under its own name.
 */
interface RollVariant extends Variation {
  label?: string;
  elements?: string[];
}

/** Beside the item with all of its parts. */
const MORE_VARIANTS: Record<number, RollVariant[]> = {
  3: [{ label: "Light Grip", parts: "{1} {2}" }],
  13: [
    { label: "No Element", parts: "{1} {2} {3} {4}" },
    { label: "Light Grip", parts: "{1} {2} {4} {5}", elements: ["Fire"] },
  ],
  24: [{ label: "Light Grip", parts: "{1} {2}" }],
  501: [{ label: "Two Plates", parts: "{1} {2} {3} {506:[1 1]}" }],
};

/** Some items have been drawn, with all of their parts. */
function cardOf(id: number, address: string) {
  // Without a drawn file there is no card, which also keeps the item out of the count of cards.
  // The hash is taken from the file's bytes, read again at each call.
  const file = pictureFile(id);
  if (!existsSync(file)) return undefined;
  return { url: `${address}/cards/${id}.jpg`, source: "site", sha256: sha256(readFileSync(file)) };
}

function itemOf(id: number, address: string) {
  const { name, manufacturer, notes } = inventedCode(id);
  // The empty variant comes first, and the card below depends on that place.
  const variants: RollVariant[] = [{}, ...(MORE_VARIANTS[id] ?? [])];
  return {
    id: `item-${id}`,
    key: `invented/${id}`,
    name,
    manufacturer,
    notes,
    category: SECTIONS[id],
    variants: variants.map(({ label = name, elements, ...variation }, place) => {
      // Label and elements are taken out before the serial is made, so they don't influence it.
      // The id is the serial's hash: equal serials would get equal ids.
      const { serial } = inventedCode(id, variation);
      const card = place === 0 ? cardOf(id, address) : undefined;
      return { id: sha256(serial), serial, label, elements, card };
    }),
  };
}

export type RollCatalog = ReturnType<typeof rollCatalog>;

/** `address` is the site's, where the pictures are. */
export function rollCatalog(ids: readonly number[], address: string) {
  const items = ids.map((id) => itemOf(id, address));
  // The counts are taken from the built items and so agree with them: for the ids 3 and 13 there
  // are 2 items and 2 + 3 = 5 variants.
  const variants = items.flatMap((item) => item.variants);
  return {
    apiVersion: "1",
    revision: `practice-${ids.length}`,
    items,
    counts: {
      items: items.length,
      variants: variants.length,
      cards: variants.filter(({ card }) => card).length,
    },
  };
}
