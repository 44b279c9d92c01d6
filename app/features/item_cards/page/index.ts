export { createBl4ItemCard, fillBl4ItemCard, invDisplayName } from "./item_card.ts";
