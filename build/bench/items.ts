import { codeOfText } from "../../practice/features/item_codes.ts";

export const ITEM_CODE = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";

let made = 0;

/** Codes of items that no application has seen yet. */
export const newCodes = (count: number): string[] =>
  Array.from({ length: count }, () => codeOfText(`13, 0, 1, 50| 2, ${made++}|| {1} {2} {3} {4} {5}|`));
