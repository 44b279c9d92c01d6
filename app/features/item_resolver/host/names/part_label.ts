/** Parts are called by what they are and which one: "part_barrel_02_thornwick" is a barrel, "Thornwick 02". */

import { MAKER_PREFIXES, titleFromSlug } from "../../shared/item_types.ts";

const GROUPS: Readonly<Record<string, string>> = {
  comp: "Rarity",
  ele: "Element",
  leg: "Legendary",
  mag: "Magazine",
  stat: "Bonus",
};

export function partLabel(key: string): { group: string; name: string } {
  const [group = "", ...words] = key
    .toLowerCase()
    .replace(/^part_/, "")
    .split("_")
    .filter(Boolean);
  const named = words.filter((word) => !/^\d+$/.test(word));
  const numbers = words.filter((word) => /^\d+$/.test(word));
  return {
    group: GROUPS[group] ?? titleFromSlug(group),
    // The number of a rarity only says its place among the others.
    name: [...named.map(wordOf), ...(group === "comp" ? [] : numbers)].join(" ") || titleFromSlug(group),
  };
}

const wordOf = (word: string): string => MAKER_PREFIXES.get(word.toUpperCase()) ?? titleFromSlug(word);
