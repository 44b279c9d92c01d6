export { createCardResolver } from "./card_resolver.ts";
export { iconUrl } from "./numbers/gear/icon_url.ts";
export { createSerialCards } from "./serial_cards.ts";
