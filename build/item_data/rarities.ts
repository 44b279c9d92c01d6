interface Rank {
  /** The part by which an item has this rarity. */
  part: string;
  isNamed?: boolean;
  /** How much the points of an item's parts count. */
  scale: number;
  price: number;
}

const ranks = <Name extends string>(table: Record<Name, Rank>): Record<Name, Rank> => table;

export const RARITIES = ranks({
  common: { part: "comp_01_common", scale: 1, price: 1 },
  uncommon: { part: "comp_02_uncommon", scale: 1.25, price: 1.5 },
  rare: { part: "comp_03_rare", scale: 1.5, price: 2 },
  epic: { part: "comp_04_epic", scale: 1.75, price: 2.5 },
  legendary: { part: "comp_05_legendary", isNamed: true, scale: 2, price: 3 },
  pearlescent: { part: "comp_06_pearl", isNamed: true, scale: 2.25, price: 4 },
});

export type Rarity = keyof typeof RARITIES;
