import type { CardRecord } from "./card_record.ts";

const NUMBERS = ["damage", "accuracy", "reload", "fire_rate", "magazine", "crit"] as const;
const LINES = ["perk_lines", "red_text"] as const;

/** Whether the name says more than who made the item and what kind it is. */
export const hasOwnName = (card: CardRecord): boolean =>
  Boolean(card.unique_name || card.licensed_prefix || card.stat_prefix);

/** What an item of any catalog takes over from its card. Most of what the card doesn't know stays as it was. */
export function fieldsFromCard(card: CardRecord) {
  const { rarity, element, dps, value, name_status = "", naming = null, meta_source } = card;
  return {
    ...(rarity && { rarity }),
    ...(element && { element, damage_type: element }),
    ...Object.fromEntries(LINES.filter((name) => card[name].length).map((name) => [name, [...card[name]]])),
    ...Object.fromEntries(NUMBERS.filter((name) => card[name] !== null).map((name) => [name, card[name]])),
    dps,
    value,
    card_resolved: true,
    name_status,
    naming,
    meta_source,
  };
}
