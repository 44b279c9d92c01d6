/** What stands below a card that the game has built, and what stands in its place when there is none. */

import type { NativePreviewRecord } from "../shared/card_pictures.ts";

export function captionOf({ offline, image }: Pick<NativePreviewRecord, "offline" | "image">): string {
  if (offline) return "Cached game card · previous session";
  return image?.warnings.length ? "Game card · some artwork unavailable" : "Game card · standalone stats";
}

export const OTHER_LAYOUT =
  "Switch layout without changing the item. Compact text may overflow for heavily modded items.";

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
