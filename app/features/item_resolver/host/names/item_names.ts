/*
 * Names an item from its parts, in one of two ways that the item's type decides. A gun gets a
 * licensed prefix in front of its title; gear gets a name composed from the naming data, or
 * failing that the name found among its parts. Both end in a fallback made from the item's type
 * information, and both return the same fields, so a caller need not tell them apart.
 */
import { GUN_TYPES, type ItemTypeInfo } from "../../shared/item_types.ts";
import { composeGearDisplayName, type GearNameData } from "./gear_names.ts";
import { type NamingHit, pickWeaponTitle } from "./gun_names.ts";
import { collectPartTags, type MakerNamingTables, pickLicensedPartPrefix } from "./licensed_prefix.ts";
import type { ItemPart } from "./part_lookup.ts";
import type { PartRuleRow } from "./part_rules.ts";
import { fallbackDisplayName, pickBestNpNameHit, uniqueDisplayFromPartNames } from "./unique_names.ts";

export interface NameData extends GearNameData {
  legitByKey: ReadonlyMap<string, PartRuleRow>;
  namingTables: MakerNamingTables;
}

export interface ItemName {
  display_name: string;
  unique_name: string;
  licensed_prefix: string;
  /** Whether the parts disagree on the licensed prefix. */
  isAmbiguous: boolean;
  /**
   * Stays undefined when unique_name was derived from the part names instead of a hit.
   */
  hit: NamingHit | undefined;
}

export const nameItem = (item: ItemTypeInfo, parts: readonly ItemPart[], data: NameData): ItemName =>
  GUN_TYPES.has(item.type) ? nameGun(item, parts, data) : nameGear(item, parts, data);

/**
 * Empty words leave no gap: "" and "Thornwick" give "Thornwick". The fallback counts when no word
 * is left, so a prefix without a title still stands alone.
 */
export const composeWeaponDisplayName = (words: readonly string[], fallback: string): string =>
  words.filter(Boolean).join(" ") || fallback;

function nameGun(item: ItemTypeInfo, parts: readonly ItemPart[], data: NameData): ItemName {
  const hit = pickWeaponTitle(parts, data.partMetaByKey, data.invNameParts);
  const unique_name = hit?.name ?? uniqueDisplayFromPartNames(parts);
  const tags = collectPartTags(parts, data.legitByKey, data.partMetaByKey);
  // When the magazines disagree the prefix is empty, so the name shows the title without it and
  // the flag tells why.
  const { prefix, isAmbiguous } = pickLicensedPartPrefix(item.manufacturer, tags, data.namingTables);
  const display_name = composeWeaponDisplayName([prefix, unique_name], fallbackDisplayName(item));
  return { display_name, unique_name, licensed_prefix: prefix, isAmbiguous, hit };
}

/** Gear whose name has more words than the one by which players know it. */
const KNOWN_WITHIN: readonly [words: RegExp, name: string][] = [
  [/spinning\s*blade/i, "Spinning Blade"],
  [/\bhopscotch\b/i, "Hopscotch"],
  [/triple\s*bypass/i, "Triple Bypass"],
];

function nameGear(item: ItemTypeInfo, parts: readonly ItemPart[], data: NameData): ItemName {
  const hit = pickBestNpNameHit(parts, data.legitByKey);
  const found = hit?.name ?? uniqueDisplayFromPartNames(parts);
  const composed = composeGearDisplayName(item, parts, data);
  // The composed name is searched, not the hit: one that contains "Hopscotch" among other words
  // gives just "Hopscotch". An enhancement skips this and keeps its whole composed name as the
  // unique one.
  const known = KNOWN_WITHIN.find(([words]) => words.test(composed))?.[1] ?? found;
  return {
    display_name: composed || found || fallbackDisplayName(item),
    unique_name: composed && item.type === "Enhancement" ? composed : known,
    licensed_prefix: "",
    isAmbiguous: false,
    hit,
  };
}
