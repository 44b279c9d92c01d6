/** Which fields of the form a new card may fill. */

import type { QebSubmitFields } from "../../item_catalog/shared/index.ts";

const CARD_FIELDS = ["name", "category", "type", "rarity", "notes", "dlc"] as const;

export type CardField = (typeof CARD_FIELDS)[number];
export type CardFields = Pick<QebSubmitFields, CardField>;

export const NO_FIELDS: CardFields = { name: "", category: "", type: "", rarity: "", notes: "", dlc: "" };

interface Filling {
  /** What the fields hold. */
  now: CardFields;
  /** What the last card has put there. */
  automatic: CardFields;
  offered: CardFields;
}

const isOwn = (field: CardField, { now, automatic }: Filling): boolean =>
  now[field] !== "" && now[field] !== automatic[field];

/**
 * What the player has entered stays, but for the fields that he gives up. What an earlier card has left goes with it, or
 * it would describe another item.
 */
export function fillFromCard(filling: Filling, givenUp: readonly CardField[] = []) {
  const { now, automatic, offered } = filling;
  const filled = { now: { ...now }, automatic: { ...automatic } };
  for (const field of CARD_FIELDS) {
    if (isOwn(field, filling) && !givenUp.includes(field)) continue;
    filled.now[field] = offered[field];
    filled.automatic[field] = offered[field];
  }
  return filled;
}

/** The player's own entries that a card would have otherwise, as long as he leaves them as they were when it came. */
export const keptFrom = (filling: Filling, whenItCame: CardFields): CardField[] =>
  CARD_FIELDS.filter((field) => {
    const value = filling.now[field];
    return isOwn(field, filling) && value !== filling.offered[field] && value === whenItCame[field];
  });
