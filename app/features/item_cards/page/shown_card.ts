/** What the parts of the card loader share: one showing of an item in a host. */

import { textElement } from "../../../page/controls/lines.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { captionOf } from "./card_texts.ts";
import type { GameCard } from "./game_card.ts";

export interface ShownCard {
  host: HTMLElement;
  serial: string;
  item: Readonly<Record<string, unknown>>;
  /** Says how it goes, and then what the picture is. */
  caption: HTMLElement;
  /** The host is on the page, and shows nothing else by now. */
  isFresh(): boolean;
}

/** Nobody waits for the end of a job whose host has gone, or shows something else. */
export async function whileFresh<Answer>(card: ShownCard, wait: Promise<Answer>): Promise<Answer> {
  const answer = await wait;
  if (!card.isFresh()) throw new Error("This card is no longer wanted.");
  return answer;
}

export const nameOf = ({ item }: ShownCard, known: unknown): string =>
  textOf(known, item.name) || "Item card";

/** In place of the picture that is there. */
export function place(card: ShownCard, picture: HTMLImageElement): void {
  card.host.querySelector(":scope > img")?.remove();
  card.caption.before(picture);
}

export function tellCaption({ caption }: ShownCard, shown: GameCard): void {
  caption.textContent = captionOf(shown);
  if (shown.image.layout === "expanded") caption.append(" ", textElement("span", "· expanded layout"));
}
