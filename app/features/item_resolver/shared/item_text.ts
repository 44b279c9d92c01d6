/** What an item's code holds, written out: "13, 0, 1, 50| 2, 1754|| {1} {2:3} {13:[4 4 5]}|". */

export interface PartToken {
  /** A part's number, or that of the table from which the parts with the `ids` come. */
  first: string;
  ids?: readonly string[];
  isList: boolean;
}

export interface ItemText {
  typeId: number;
  level: number | null;
  tokens: PartToken[];
}

/** Null for a text that names no kind of item. */
export function readItemText(text: string): ItemText | null {
  const typeId = /^\s*(\d+)\s*,/.exec(text)?.[1];
  if (typeId === undefined) return null;
  const level = /^\s*(?:\d+\s*,\s*){3}(\d+)/.exec(text)?.[1];
  return {
    typeId: Number(typeId),
    level: level === undefined ? null : Number(level),
    tokens: partTokensIn(text),
  };
}

export const partTokensIn = (text: string): PartToken[] =>
  [...text.matchAll(/\{\s*(\d+)(?:\s*:\s*(?:(\d+)|\[([^\]{]*)\]))?\s*\}/g)].map(
    ([, first = "", id, list]) => {
      if (list !== undefined) return { first, ids: list.split(/\s+/).filter(Boolean), isList: true };
      return id === undefined ? { first, isList: false } : { first, ids: [id], isList: false };
    },
  );
