export { createCardResolver } from "./card_resolver.ts";
export { iconUrl } from "./numbers/gear/icon_url.ts";
export { createSerialCards } from "./serial_cards.ts";

/** For a program that works items out by itself. The host has a thread for it, and should not load all of this. */
export const resolverParts = () => import("./resolver_parts.ts");
