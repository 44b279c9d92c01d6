/** Which fields of the form a new card may fill. */

import type { QebSubmitFields } from "../../item_catalog/shared/index.ts";

export const CARD_FIELDS = ["name", "category", "type", "rarity", "notes", "dlc"] as const;

export type CardFields = Pick<QebSubmitFields, (typeof CARD_FIELDS)[number]>;

export const NO_FIELDS: CardFields = { name: "", category: "", type: "", rarity: "", notes: "", dlc: "" };

interface Filling {
  /** What the fields hold. */
  now: CardFields;
  /** What the last card has put there. */
  automatic: CardFields;
  offered: CardFields;
  /** The player wants the card's values in place of his own. */
  overwrite: boolean;
}

/** What the player has entered stays. What an earlier card has left goes with it, or it would describe another item. */
export function fillFromCard({ now, automatic, offered, overwrite }: Filling) {
  const filled = { now: { ...now }, automatic: { ...automatic } };
  for (const field of CARD_FIELDS) {
    const isOwn = now[field] !== "" && now[field] !== automatic[field];
    if (isOwn && !(overwrite && offered[field])) continue;
    filled.now[field] = offered[field];
    filled.automatic[field] = offered[field];
  }
  return filled;
}
