export { type AmountName, amounts, type BoostName, boosts } from "./boosts.ts";
export { type AfkLobbySelection, linesOf } from "./selection.ts";
