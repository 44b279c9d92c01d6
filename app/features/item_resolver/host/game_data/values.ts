import { recordOf, recordsOf, textOf } from "../../../../shared/loose_values.ts";

/** Numbers, flags and lists as the dumps write them. */

/** A text may go on after its number, as in "12.5 m". */
export function parseNum(value: unknown): number | null {
  const number = typeof value === "string" ? Number.parseFloat(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : null;
}

export const isOn = (flag: unknown): boolean => flag === true || /^true$/i.test(textOf(flag));

/** A map of the game is a list of keys with values, or a record of such. */
export const pairsOf = (map: unknown): Record<string, unknown>[] => {
  const { pairs } = recordOf(map);
  return recordsOf(Array.isArray(pairs) ? pairs : Object.values(recordOf(pairs)));
};
