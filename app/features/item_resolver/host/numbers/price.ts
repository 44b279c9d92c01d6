import { recordOf } from "../../../../shared/loose_values.ts";
import type { ItemSource } from "./definitions/item_sources.ts";

const HIGHEST = 2 ** 31 - 1;

/** The game keeps prices as whole numbers and hands them to the card as floats, so the highest shows one more. */
export const cardPrice = (price: number): number => Math.fround(Math.min(Math.round(price), HIGHEST));

/** What names the price of an item: its own definition goes before those that it builds on. */
export const priceAttributeOf = (sources: readonly ItemSource[]): unknown =>
  sources
    .filter(({ kind }) => kind === "item")
    .map(({ definition }) => recordOf(definition.monetaryvalue).attribute)
    .findLast(Boolean);

/** What changes the price, once for each part that says so. */
export const priceModifiersOf = (sources: readonly ItemSource[]): unknown[] =>
  sources.map(({ definition }) => recordOf(definition.monetaryvaluemodifier).attribute).filter(Boolean);
