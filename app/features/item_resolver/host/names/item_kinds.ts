import type { ItemKind, KindPart } from "../../shared/item_kinds.ts";
import {
  categoryForType,
  GUN_TYPES,
  MAKER_PREFIXES,
  titleFromSlug,
  typeInfoFromLabel,
} from "../../shared/item_types.ts";
import { leafPartName, lookupPart } from "./part_lookup.ts";
import type { TypeIdIndex, TypeTableRow } from "./parts_map.ts";
import type { PerkIndex } from "./perks.ts";

/** The kinds that a player can have an item of: other tables only lend their parts. */
export function itemKinds(typeIdIndex: TypeIdIndex): ItemKind[] {
  const kinds = [...typeIdIndex].map(([id, { label }]) => ({ id, ...typeInfoFromLabel(label) }));
  return kinds
    .filter(({ type, manufacturer, character_class }) => type && (manufacturer || character_class))
    .map((kind) => ({ ...kind, category: categoryForType(kind.type) }));
}

/** The parts of the kind's own table, then those that all makers of such gear share. */
export function partsOfKind(id: number, typeIdIndex: TypeIdIndex, perkByPart: PerkIndex): KindPart[] {
  const own = typeIdIndex.get(id);
  if (!own) return [];
  const { type } = typeInfoFromLabel(own.label);
  const shared = [...typeIdIndex].filter(([other, { label }]) => {
    const info = typeInfoFromLabel(label);
    return (
      other !== id &&
      !GUN_TYPES.has(type) &&
      info.type === type &&
      !info.manufacturer &&
      !info.character_class
    );
  });
  const describe = ({ label, table }: TypeTableRow, tokenOf: (number: string) => string) =>
    [...table].map(([number, name]): KindPart => {
      const key = leafPartName(name).toLowerCase();
      const { red = [], desc = [] } = lookupPart(perkByPart, { key, root: label.toLowerCase() }) ?? {};
      return { token: tokenOf(number), ...partLabel(key), text: [...red, ...desc].join(" ") };
    });
  return [
    ...describe(own, (number) => `{${number}}`),
    ...shared.flatMap(([table, row]) => describe(row, (number) => `{${table}:${number}}`)),
  ];
}

const GROUPS: Readonly<Record<string, string>> = {
  comp: "Rarity",
  ele: "Element",
  leg: "Legendary",
  mag: "Magazine",
  stat: "Bonus",
};

/** Parts are called by what they are and which one: "part_barrel_02_thornwick" is a barrel, "Thornwick 02". */
function partLabel(key: string): { group: string; name: string } {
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
