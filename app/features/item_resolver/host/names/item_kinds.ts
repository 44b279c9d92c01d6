import type { ItemKind, KindPart } from "../../shared/item_kinds.ts";
import { categoryForType, GUN_TYPES, typeInfoFromLabel } from "../../shared/item_types.ts";
import { partLabel } from "./part_label.ts";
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
