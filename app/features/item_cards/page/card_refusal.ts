/**
 * What stands in the place of a card that there is none of. Why the game builds none for now is said once for all that
 * are missing, for as long as any of them is in sight.
 */

import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";

export const NO_GAME = "Open a supported BL4 game session to generate item cards.";

interface Failure {
  text: string;
  /** The item's code is all that there is to show. */
  showsCode?: boolean;
}

/** What the game says for its mod's makers, said for players. */
const FAILURES: readonly (Failure & { said: string })[] = [
  {
    said: "Game bridge unavailable",
    text: NO_GAME,
  },
  {
    said: "Game cards are not supported by this game build",
    text: "Game card preview is unavailable for this BL4 build. Original item codes are shown instead; stats have not been generated.",
    showsCode: true,
  },
  {
    said: "New game cards require a solo session",
    text: "Update the game mod and restart BL4 to generate new cards with guests. Existing cached cards remain available.",
  },
];

export const failureOf = (message: string): Failure =>
  FAILURES.find(({ said }) => message.includes(said)) ?? { text: message };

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
