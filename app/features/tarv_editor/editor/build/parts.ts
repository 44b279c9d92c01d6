/** An item as its text has it: what stands before its parts, the parts, and what follows. */

import type { KindPart } from "../../../item_resolver/shared/index.ts";

export interface BuiltItem {
  head: string;
  /** Such as "{3}". */
  parts: readonly string[];
  tail: string;
}

/** Undefined for an item that holds more than parts between its parts. */
export function takeApart(text: string): BuiltItem | undefined {
  const [, head = "", parts = "", tail = ""] = /^([^{]*?)((?:\{[^}]*\}\s*)*)([^{]*)$/.exec(text) ?? [];
  return head ? { head, parts: parts.match(/\{[^}]*\}/g) ?? [], tail } : undefined;
}

export const textOfItem = ({ head, parts, tail }: BuiltItem): string => `${head}${parts.join(" ")}${tail}`;

export const atLevel = ({ head, ...item }: BuiltItem, level: number): BuiltItem => ({
  head: head.replace(/\d+(?=\|)/, String(level)),
  ...item,
});

export const kindOfItem = ({ head }: BuiltItem): number => Number.parseInt(head, 10);

/** The game's own number of an item tells two that are otherwise alike apart. */
export const newItem = (
  kind: number,
  level: number,
  seed: number,
  known: readonly KindPart[],
): BuiltItem => ({
  head: `${kind}, 0, 1, ${level}| 2, ${seed}|| `,
  parts: usualParts(known).map(({ token }) => token),
  tail: "|",
});

const RARITY = "Rarity";

const groupsOf = (parts: readonly KindPart[]): string[] => [...new Set(parts.map(({ group }) => group))];

/** One part of each group: the best rarity, and what is made for it. What all makers share is left to the player. */
function usualParts(known: readonly KindPart[]): KindPart[] {
  const own = known.filter(({ token }) => !token.includes(":"));
  const words = new Set(own.findLast(({ group }) => group === RARITY)?.name.split(" "));
  return groupsOf(own).flatMap((group) => {
    const parts = own.filter((part) => part.group === group);
    return parts.findLast(({ name }) => name.split(" ").some((word) => words.has(word))) ?? parts.slice(0, 1);
  });
}
