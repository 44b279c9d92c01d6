/** Which fields of the form a new card may fill. */

import type { QebSubmitFields } from "../../item_catalog/shared/index.ts";

const CARD_FIELDS = ["name", "category", "type", "rarity", "notes", "dlc"] as const;

export type CardFields = Pick<QebSubmitFields, (typeof CARD_FIELDS)[number]>;

export const NO_FIELDS: CardFields = { name: "", category: "", type: "", rarity: "", notes: "", dlc: "" };

interface Filling {
  /** What the fields hold. */
  now: CardFields;
  /** What the last card has put there. */
  automatic: CardFields;
  offered: CardFields;
}

/**
 * What the player has entered stays, unless he asks for the card's values. What an earlier card has left goes with it, or
 * it would describe another item.
 */
export function fillFromCard({ now, automatic, offered }: Filling, isAsked = false) {
  const filled = { now: { ...now }, automatic: { ...automatic } };
  for (const field of CARD_FIELDS) {
    const isOwn = now[field] !== "" && now[field] !== automatic[field];
    if (isOwn && !(isAsked && offered[field])) continue;
    filled.now[field] = offered[field];
    filled.automatic[field] = offered[field];
  }
  return filled;
}
