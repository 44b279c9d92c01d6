/** How others speak to the document that draws cards: as a frame of the page, or in a browser that takes pictures. */

import type { NativeCardModel } from "./card_model.ts";

export const CARD_ORIGIN = "https://card.zorv.localhost";
export const CARD_ADDRESS = `${CARD_ORIGIN}/card.html`;

/** In CSS pixels; every card is this wide, whatever shows it. */
export const CARD_WIDTH = 546;

/** Where the item itself stands on its card, which is all that lists show; `look/items.css` finds it on other pictures. */
export const ITEM_PLACE = { x: 180, y: 11, width: 358, height: 153 };

/** "auto" gives what does not fit a plain list of its own. */
export type CardLayout = "auto" | "compact";

export interface CardRenderResult {
  errors: string[];
  warnings: string[];
  layout: "expanded" | "compact";
  expandedSections: string[];
  name: string;
  width: number;
  height: number;
}

/** From the page to its frame. */
export interface CardModelMessage {
  type: "zorv-card-model";
  model: NativeCardModel;
}

/** From the frame to its page. */
export type CardFrameMessage =
  | { type: "zorv-card-ready" }
  | { type: "zorv-card-size"; height: number }
  | ({ type: "zorv-card-rendered" } & CardRenderResult)
  | { type: "zorv-card-error"; message: string };
