/** Codes of the invented items, with what code lists say of them. */

import { typeInfoFromLabel } from "../../app/features/item_resolver/shared/item_types.ts";
import { codeOfText } from "../../practice/features/item_codes.ts";
import { ITEMS } from "../item_data/items.ts";

/** What their cards say of them when they have all of their parts. */
// biome-ignore format: rows of a table
const NAMES: Record<number, [name: string, tags: string, notes: string]> = {
  3: ["Larkwhistle", "kinetic", "Straight as a rule, and never in a hurry."],
  5: ["Fencepost", "kinetic, close range", "Eight pellets for whatever stands at the gate."],
  9: ["Milestone", "kinetic, beginner", "Does everything, and nothing by surprise."],
  13: ["Bolted Weighty Thornwick", "fire, boss", "Kills leave burning thorns: let them come to you."],
  15: ["Longtide", "critical, long range", "One shot for each head. Aim first."],
  24: ["Weighty Sunspill", "radius, boss", "Clears a room, with you in it if you stand close."],
  501: ["Mossy Hedgehold", "capacity", "Takes a rocket and grows back."],
  502: ["Jam Jar", "throwable", "Throw, duck, wipe."],
  503: ["Second Kettle", "healing", "Heals at once and a little more later."],
  504: ["Kindling", "reload speed", "For whoever empties every magazine."],
  505: ["Ashen Vowkeeper", "Ember Vow", "Two points in Ember Vow."],
};

const capitalised = (word: string): string => word.slice(0, 1).toUpperCase() + word.slice(1);

const KINDS = new Map(
  ITEMS.filter(({ root }) => root).map(({ id, label, parts }) => {
    const [name = "", tags = "", notes = ""] = NAMES[id] ?? [];
    const { manufacturer, type, character_class } = typeInfoFromLabel(label);
    const rarity = capitalised(parts.find((part) => part.rarity)?.rarity ?? "");
    const allParts = parts.map((_, place) => `{${place + 1}}`).join(" ");
    return [id, { name, tags, notes, manufacturer, type, character_class, rarity, allParts }] as const;
  }),
);

export const kindIds: readonly number[] = [...KINDS.keys()];

export interface Variation {
  /** What it is called without some of its parts, or with others. */
  name?: string;
  parts?: string;
  level?: number;
  /** The game's own number of the item: two that are otherwise alike have codes of their own. */
  seed?: number;
}

export function inventedCode(id: number, { name, parts, level = 50, seed = 7 }: Variation = {}) {
  const kind = KINDS.get(id);
  if (!kind) throw new Error(`There is no invented item ${id}.`);
  const { allParts, ...said } = kind;
  const deserialized = `${id}, 0, 1, ${level}| 2, ${seed}|| ${parts ?? allParts}|`;
  return {
    ...said,
    name: name ?? said.name,
    serial: codeOfText(deserialized),
    deserialized,
    item_level: level,
  };
}
