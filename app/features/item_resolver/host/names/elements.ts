import type { ItemPart } from "./part_lookup.ts";

/** Whole words of a part's key. */
const DAMAGE_TYPE_PATTERNS: readonly [words: RegExp, element: string][] = [
  [/(^|[_.])(incendiary|fire)([_.]|$)/, "Fire"],
  [/(^|[_.])(shock|electric)([_.]|$)/, "Shock"],
  [/(^|[_.])cryo([_.]|$)/, "Cryo"],
  [/(^|[_.])corrosive([_.]|$)/, "Corrosive"],
  [/(^|[_.])rad(iation)?([_.]|$)/, "Radiation"],
  [/(^|[_.])kinetic([_.]|$)/, "Kinetic"],
];

/** The element of the first part that has one. */
export const guessDamageTypeFromPartNames = (parts: readonly ItemPart[]): string =>
  parts
    .map(({ key }) => DAMAGE_TYPE_PATTERNS.find(([words]) => words.test(key))?.[1])
    .find((element) => element !== undefined) ?? "";
