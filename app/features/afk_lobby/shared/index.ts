export { type AmountName, amounts, type BoostName, boosts } from "./boosts.ts";
export { type AfkLobbySelection, itemsForEach } from "./selection.ts";
