/** What an item's card already says of the fields in which the code site wants it described. */

import type { CardRecord } from "../../item_resolver/shared/index.ts";
import { meansClassMods, wearerOf } from "../../item_resolver/shared/index.ts";
import { detectDlc } from "./detect_dlc.ts";
import { knownManufacturer, rarityForSubmit, siteType, typesForManufacturer } from "./site_words.ts";

export interface QebSubmitFields {
  name: string;
  /** The maker, "Classmod" or "Unknown". */
  category: string;
  type: string;
  rarity: string;
  /** In the site's spelling; empty when the site doesn't know it. */
  manufacturer: string;
  notes: string;
  dlc: string;
  /** The site has no such type in this category. */
  customType: boolean;
}

/** The game's own cards say less than those that are worked out here. */
export type KnownCard = Partial<
  Pick<CardRecord, "display_name" | "item_type" | "character_class" | "manufacturer" | "rarity"> &
    Pick<CardRecord, "part_names" | "red_text" | "description_lines">
>;

function categoryOf(type: string, wearer: string, manufacturer: string): string {
  if ([type, wearer].some((name) => name.toLowerCase() === "ai")) return "Unknown";
  if (type.toLowerCase() === "classmod" || wearerOf({ type, character_class: wearer })) return "Classmod";
  return knownManufacturer(manufacturer) || manufacturer;
}

const notesOf = ({ part_names = [], red_text = [], description_lines = [] }: KnownCard): string =>
  [
    ...part_names.map((name, place) => name && `{${place + 1}} - ${name}`),
    ...red_text.map((line) => line && `Red text: ${line}`),
    ...description_lines.map((line) => line && `Effect: ${line}`),
  ]
    .filter(Boolean)
    .join("\n");

/** `deserialized` is the text that the item's code holds. */
export function submitFieldsFromCard(card: KnownCard, deserialized: string): QebSubmitFields {
  const { display_name = "", item_type = "", character_class = "", manufacturer = "", rarity = "" } = card;
  const category = categoryOf(item_type, character_class, manufacturer);
  const wearer = wearerOf({ type: item_type, character_class });
  const type = wearer || (meansClassMods(item_type) ? "" : siteType(item_type));
  const types = typesForManufacturer(category);
  return {
    name: display_name,
    category,
    type,
    rarity: rarityForSubmit(rarity),
    manufacturer: knownManufacturer(manufacturer) || knownManufacturer(category),
    notes: notesOf(card),
    dlc: detectDlc(deserialized),
    customType: type !== "" && types.length > 0 && !types.includes(type),
  };
}
