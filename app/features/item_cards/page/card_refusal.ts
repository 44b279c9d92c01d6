/** Why the game builds no cards for now. It is said once for all that are missing, for as long as any of them is in sight. */

import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { failureOf, NO_GAME } from "./card_texts.ts";

const { cardRefusal } = elementGroup({ cardRefusal: "p" });

const refusedCards = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>("[data-refused-card]")];

export const drawRefusal = (): void => {
  cardRefusal.hidden = !refusedCards().some((card) => card.checkVisibility());
};

const tellReason = (text: string): void => setLine(cardRefusal, text, "warning");

export function tellRefusal(card: HTMLElement, serial: string, text: string): void {
  card.dataset.refusedCard = serial;
  tellReason(text);
  drawRefusal();
}

export const tellNoGame = (): void => tellReason(NO_GAME);

export const isAnyRefused = (): boolean => !cardRefusal.hidden || refusedCards().length > 0;

/** One of the cards asks for all. */
export async function isStillRefused(): Promise<boolean> {
  const serial = refusedCards()[0]?.dataset.refusedCard;
  const reply = serial ? await zorv.nativeItemPreview(serial, false) : undefined;
  if (reply?.ok === false && reply.isRefusal) {
    tellReason(failureOf(reply.message ?? "").text);
    return true;
  }
  for (const card of refusedCards()) delete card.dataset.refusedCard;
  drawRefusal();
  return false;
}
