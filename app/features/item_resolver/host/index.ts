export { createCardResolver } from "./card_resolver.ts";
export { createSerialCards } from "./serial_cards.ts";
