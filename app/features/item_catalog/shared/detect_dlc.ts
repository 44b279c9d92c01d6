/** To which content pack an item belongs, told by its parts. */

import { partTokensIn } from "../../item_resolver/shared/index.ts";
import { BASE_GAME, MIXED_DLC } from "./site_words.ts";

/** The parts that came with each content pack: by the number of their table, their numbers in it. */
// biome-ignore format: rows of a table
const PACK_PARTS: Readonly<Record<string, Readonly<Record<number, readonly number[]>>>> = {
  "Non-obtainable": {
    1: [1, 2, 3, 4, 50, 61], 2: [55], 3: [1, 71, 73], 4: [73, 74], 13: [19, 74], 14: [38], 17: [53],
    20: [68], 21: [64], 27: [70, 77],
  },
  "Stone Demon": {
    6: [78], 13: [83],
  },
  "Vault of the Damned": {
    2: [80], 7: [54], 15: [77],
  },
  "Bounty Pack 2": {
    4: [85], 7: [56], 9: [100], 12: [79], 14: [79], 17: [83], 18: [100], 21: [81], 22: [92], 23: [56],
    287: [11], 298: [12],
  },
  "Bounty Pack 3": {
    3: [85], 4: [87], 8: [82], 10: [81], 12: [83], 13: [87], 16: [91], 20: [70], 22: [94], 25: [87],
    26: [82], 27: [83], 254: [546], 255: [547], 256: [547], 259: [549], 265: [9], 274: [9], 275: [38],
    278: [17], 287: [14], 289: [29], 293: [12], 300: [14], 311: [13], 404: [546],
  },
  "Bounty Pack 4": {
    2: [83, 84], 5: [92, 93, 94, 99], 7: [59, 65], 15: [79, 80], 18: [104, 105], 24: [82, 83], 25: [83, 84],
    269: [8, 9], 270: [11, 12], 273: [44, 45], 321: [11, 12],
  },
  "Gilded Glory": {
    13: [85], 21: [83], 273: [38], 278: [15],
  },
  Harmonica: {
    254: [542], 255: [543], 256: [543], 259: [545], 402: [544, 546], 404: [542],
  },
  "Story Pack 1": {
    2: [79, 81, 82], 4: [82, 83], 6: [56, 57], 7: [21, 57, 58], 10: [60, 61], 12: [59, 60, 75, 76, 77],
    15: [78], 16: [87, 88], 18: [101, 102, 103], 19: [58, 59], 20: [1, 2], 21: [84, 85, 86, 87, 88],
    24: [77, 78, 80, 81], 254: [539, 540], 255: [540, 541], 256: [540, 541], 259: [542, 543],
    266: [8, 115, 116, 117, 118, 119], 267: [14, 15, 16, 17, 18, 20], 273: [42, 43], 279: [11, 12],
    285: [8, 9], 289: [27, 28], 291: [11, 12], 312: [11, 12],
  },
};

const partKey = (table: string | number, part: string | number): string => `${Number(table)}:${Number(part)}`;

const PACK_OF = new Map(
  Object.entries(PACK_PARTS).flatMap(([pack, tables]) =>
    Object.entries(tables).flatMap(([table, parts]) =>
      parts.map((part) => [partKey(table, part), pack] as const),
    ),
  ),
);

/** Reads the text that an item's code holds. */
export function detectDlc(text: string): string {
  const [, ownTable] = /^\s*#?\s*(\d+)\s*,/.exec(text) ?? [];
  const keys = partTokensIn(text).flatMap(({ first, ids }) => {
    if (ids) return ids.flatMap((id) => id.split(",")).map((id) => partKey(first, id));
    return ownTable ? [partKey(ownTable, first)] : [];
  });
  const [pack = BASE_GAME, ...more] = new Set(keys.flatMap((key) => PACK_OF.get(key) ?? []));
  return more.length > 0 ? MIXED_DLC : pack;
}
