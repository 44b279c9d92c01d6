import { MAKER_PREFIXES } from "../../shared/item_types.ts";
import { tablesNamed, type WordTable, wordsIn } from "./name_tables.ts";
import { type ItemPart, lookupPart } from "./part_lookup.ts";
import type { PartMetaRow } from "./part_meta.ts";
import type { PartRuleRow } from "./part_rules.ts";

/**
 * A gun with a part that its maker has licensed from another says so in its name. The maker's table has the word, by
 * the tags that the gun's parts bring along.
 */

/** By the maker's code, such as "vla". */
export type MakerNamingTables = ReadonlyMap<string, WordTable>;

export function buildWeaponNamingTables(tableDumps: readonly unknown[]): MakerNamingTables {
  const makers = new Map<string, WordTable>();
  for (const table of tablesNamed(tableDumps, /^([a-z]+)_weapon_licensedpartprefix_table$/i)) {
    const maker = table.caught.toLowerCase();
    makers.set(maker, new Map([...(makers.get(maker) ?? []), ...wordsIn([table])]));
  }
  return makers;
}

const manufacturerPrefixCode = (manufacturer: string): string =>
  [...MAKER_PREFIXES].find(([, name]) => name === manufacturer)?.[0].toLowerCase() ?? "";

export const collectPartTags = (
  parts: readonly ItemPart[],
  partRules: ReadonlyMap<string, PartRuleRow>,
  partMeta: ReadonlyMap<string, PartMetaRow>,
): ReadonlySet<string> =>
  new Set(
    parts.flatMap((part) => [
      ...(lookupPart(partRules, part)?.add ?? []),
      ...(lookupPart(partMeta, part)?.tags ?? []),
    ]),
  );

/** In the order in which they count. */
const LICENSED_ROWS = ["jak_barrel_acc", "licensed_ted", "hyp_shield"];
const LICENSED_MAGAZINES = ["borg_mag", "cov_mag", "tor_mag"];

interface LicensedPrefix {
  prefix: string;
  /** The gun has magazines of two makers: which one names it can't be said. */
  isAmbiguous: boolean;
}

export function pickLicensedPartPrefix(
  manufacturer: string,
  tags: ReadonlySet<string>,
  makers: MakerNamingTables,
): LicensedPrefix {
  const rows = makers.get(manufacturerPrefixCode(manufacturer));
  const words = rows?.get(LICENSED_ROWS.find((row) => tags.has(row) && rows.has(row)) ?? "default");
  const magazines = LICENSED_MAGAZINES.filter((magazine) => tags.has(magazine) && words?.has(magazine));
  if (magazines.length > 1) return { prefix: "", isAmbiguous: true };
  // A word after a minus sign is that word.
  const prefix = (words?.get(magazines[0] ?? "default") ?? "").replace(/^-/, "").trim();
  return { prefix, isAmbiguous: false };
}
