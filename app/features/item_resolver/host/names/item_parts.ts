import type { ItemText, PartToken } from "../../shared/item_text.ts";
import { GUN_TYPES, type ItemTypeInfo, typeInfoFromLabel } from "../../shared/item_types.ts";
import { type ItemPart, leafPartName, scopedKey } from "./part_lookup.ts";
import type { TypeIdIndex, TypeTableRow } from "./parts_map.ts";

const MOST_GEAR_PARTS = 192;
const MOST_COPIES = 4;

/** The parts of an item, in the order in which its text names them. What the tables lack is left out. */
export function partNamesFromHuman({ typeId, tokens }: ItemText, typeIdIndex: TypeIdIndex): ItemPart[] {
  const own = typeIdIndex.get(typeId);
  if (!own) return [];
  const item = typeInfoFromLabel(own.label);
  if (GUN_TYPES.has(item.type)) return tokens.flatMap((token) => gunParts(token, own, typeIdIndex));
  const candidates = tokens.flatMap((token) => {
    const isForeign = token.ids && Number(token.first) !== typeId;
    return gearParts(token, item, own, isForeign ? typeIdIndex.get(Number(token.first)) : undefined);
  });
  return withoutRepeats(candidates).slice(0, MOST_GEAR_PARTS);
}

/** Whether the tables have every part that the text names, also those that don't join this kind of item. */
export function hasAllParts({ typeId, tokens }: ItemText, typeIdIndex: TypeIdIndex): boolean {
  const own = typeIdIndex.get(typeId);
  const isGun = own !== undefined && GUN_TYPES.has(typeInfoFromLabel(own.label).type);
  return tokens.every(({ first, ids }) => {
    const table = ids && typeIdIndex.get(Number(first))?.table;
    if (table && ids.every((id) => table.has(id))) return true;
    // Gear has such a part in its own table.
    return !(isGun && ids) && own?.table.has(String(Number(first)));
  });
}

function partsOf({ label, table }: TypeTableRow, ids: readonly string[]): ItemPart[] {
  const root = label.toLowerCase();
  const names = ids.map((id) => table.get(id)).filter((name) => name !== undefined);
  return names.map((name) => ({ name, key: leafPartName(name).toLowerCase(), root }));
}

/** A gun has all that its text names, as often as it does, from whichever table. */
function gunParts({ first, ids }: PartToken, own: TypeTableRow, typeIdIndex: TypeIdIndex): ItemPart[] {
  if (!ids) return partsOf(own, [first]);
  const table = typeIdIndex.get(Number(first));
  return table ? partsOf(table, ids) : [];
}

interface Candidate {
  part: ItemPart;
  mostCopies: number;
}

/** Gear has one part of a kind, but for those that add up. */
function gearParts(
  { first, ids = [], isList }: PartToken,
  item: ItemTypeInfo,
  own: TypeTableRow,
  foreign: TypeTableRow | undefined,
): Candidate[] {
  const other = foreign && typeInfoFromLabel(foreign.label);
  if (foreign && acceptCrossSetPart(item, other)) {
    const joining = isList ? foreignListIsNamingParts(foreign.label) : /^/;
    const parts = partsOf(foreign, ids).filter(({ key }) => joining?.test(key));
    return parts.map((part) => candidate(part, isList && /^armor_shield$/i.test(foreign.label)));
  }
  // The number of a gun's table is that of one of the item's own parts instead.
  if (other && !GUN_TYPES.has(other.type)) return [];
  return partsOf(own, [String(Number(first))]).map((part) => candidate(part, false));
}

const candidate = (part: ItemPart, addsUp: boolean): Candidate => ({
  part,
  mostCopies: addsUp || /part_ra_.*_(primary|secondary)$/.test(part.key) ? MOST_COPIES : 1,
});

/** Gear takes parts from other tables of its own kind. */
const acceptCrossSetPart = (item: ItemTypeInfo, other: ItemTypeInfo | undefined): boolean =>
  item.type !== "" && item.type === other?.type;

const LISTS_THAT_JOIN: readonly [label: RegExp, keys: RegExp][] = [
  [/^armor_shield$|(^|_)enhancement$/i, /^/],
  [/grenade_gadget$/i, /^(part_stat_0[57]_|part_spinning|comp_05_spinning|part_payload_)/],
];

/** Which parts join when a whole list of another table's is named; nothing where none do. */
const foreignListIsNamingParts = (label: string): RegExp | undefined =>
  LISTS_THAT_JOIN.find(([fits]) => fits.test(label))?.[1];

function withoutRepeats(parts: readonly Candidate[]): ItemPart[] {
  const copies = new Map<string, number>();
  return parts.flatMap(({ part, mostCopies }) => {
    const id = scopedKey(part);
    const count = copies.get(id) ?? 0;
    if (count >= mostCopies) return [];
    copies.set(id, count + 1);
    return [part];
  });
}
