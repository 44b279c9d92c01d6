/**
 * The page and the host hand each other the whole list with each change. Of thousands of items, those that the other
 * side has already go by their ids alone: to write, carry and read them all would take seconds.
 */

import type { ItemOrId, SerialBookmark } from "./saved_items.ts";

const isSame = (one: SerialBookmark, other: SerialBookmark | undefined): boolean =>
  one === other || (other !== undefined && JSON.stringify(one) === JSON.stringify(other));

export function createKnownItems() {
  let known: ReadonlyMap<string, SerialBookmark> = new Map();

  return {
    /** Both sides have these from now on, and no others. */
    learn(items: readonly SerialBookmark[]): void {
      known = new Map(items.map((item) => [item.id, item]));
    },
    shorten: (items: readonly SerialBookmark[]): ItemOrId[] =>
      items.map((item) => (isSame(item, known.get(item.id)) ? item.id : item)),
    complete: (rows: readonly ItemOrId[]): SerialBookmark[] =>
      rows.map((row) => {
        const item = typeof row === "string" ? known.get(row) : row;
        // To leave it out would delete it.
        if (!item) throw new Error("The list of saved items has to be loaded again.");
        return item;
      }),
  };
}
