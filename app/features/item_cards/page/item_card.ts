/** The card of an item, wherever the page shows one. */

import { textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { drawInFrame, isFramed } from "./card_frame.ts";
import { type CardHost, showItemCard } from "./card_loader.ts";
import { fillLegacyBl4ItemCard } from "./fallback_card.ts";

/** What each card shows, or will once it is drawn. */
export const shownEntries = new WeakMap<Element, unknown>();

/** Whatever has a code is shown as the game draws it; only the rest is drawn from what is known here. */
export function fillBl4ItemCard(host: CardHost, entry: unknown): CardHost {
  shownEntries.set(host, entry);
  host.hidden = !isRecord(entry);
  if (!isRecord(entry)) host.replaceChildren();
  else if (textOf(entry.serial)) showItemCard(host, entry);
  else if (isFramed(entry)) drawInFrame(host, entry);
  else fillLegacyBl4ItemCard(host, entry);
  return host;
}
