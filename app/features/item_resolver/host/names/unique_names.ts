import type { ItemTypeInfo } from "../../shared/item_types.ts";
import type { NamingHit } from "./gun_names.ts";
import { type ItemPart, leafPartName, lookupPart } from "./part_lookup.ts";
import type { PartRuleRow } from "./part_rules.ts";

/** Which parts are asked for a name first. */
const NAMING_ORDER: readonly RegExp[] = [
  /^comp_(05_|06_pearl)/,
  /^(part_(barrel|unique|firmware|augment_unique)_|leg_body_|part_spinning_blade$)/,
  /^/,
];

/** What an item that is no gun is called for one of its parts. */
export function pickBestNpNameHit(
  parts: readonly ItemPart[],
  partRules: ReadonlyMap<string, PartRuleRow>,
): NamingHit | undefined {
  const names = parts.flatMap((part) => {
    const [name] = lookupPart(partRules, part)?.np_names ?? [];
    return name ? [{ name, part }] : [];
  });
  for (const kind of NAMING_ORDER) {
    const hit = names.find(({ part }) => kind.test(part.key));
    if (hit) return hit;
  }
  return undefined;
}

/** Parts that exist for one item alone have its name in theirs. */
const UNIQUE_COMPOSITION = /^comp_(?:05_legendary|06_pearl(?:escent)?)_(.+)/i;

const NAMED_PARTS: readonly RegExp[] = [
  /^comp_05_(?!(?:legendary|pearl(?:escent)?)(?:_|$))(.+)/i,
  /^part_barrel_\d+_(.+)/i,
  /^part_unique_(.+)/i,
  /^part_firmware_(.+)/i,
  /^part_core_[a-z\d]+_(.+)/i,
  /^part_augment_unique_(.+)/i,
  /^part_body_armor_(.+)/i,
  /^part_body_(?!ele_|armor(?:_|$)|\d+[_-]?(?:common|uncommon|rare|epic|legendary|pearl))(.+)/i,
  /^leg_body_(.+)/i,
];

/** Numbers, rarities and the words for what a part is name no item. */
const WEAK_TOKEN =
  /^(.?|\d+|(\d+[_-]?)?(common|uncommon|rare|epic|legendary|pearl|pearlescent)|base|body|stock|mag|scope|grip|foregrip|armor|energy|ele_.*)$/i;

function tokenFromNamedPatterns(partKey: string, patterns: readonly RegExp[]): string {
  const tokens = patterns.map((pattern) => pattern.exec(partKey)?.[1]?.trim() ?? "");
  return tokens.find((token) => !WEAK_TOKEN.test(token)) ?? "";
}

/** The name that can be read from how the parts are called; empty where none can. */
export function uniqueDisplayFromPartNames(parts: readonly ItemPart[]): string {
  const keys = parts.map(({ name }) => leafPartName(name));
  const tokens = [[UNIQUE_COMPOSITION], NAMED_PARTS].flatMap((patterns) =>
    keys.map((key) => tokenFromNamedPatterns(key, patterns)),
  );
  return humanizeUniqueToken(tokens.find(Boolean) ?? "");
}

/** "darkStar_mk2" becomes "Dark Star Mk2". Abbreviations stay in capitals. */
export const humanizeUniqueToken = (token: string): string =>
  token
    .replace(/([a-z\d])([A-Z])/g, "$1 $2")
    .replace(/([A-Z]+)([A-Z][a-z])/g, "$1 $2")
    .split(/[\s_-]+/)
    .filter(Boolean)
    .map((word) => {
      const isAbbreviation = word === word.toUpperCase();
      if (isAbbreviation && word.length >= 2 && word.length <= 8) return word;
      return word.charAt(0).toUpperCase() + (isAbbreviation ? word.slice(1).toLowerCase() : word.slice(1));
    })
    .join(" ");

/** What an item without a name is called. */
export function fallbackDisplayName({ set, manufacturer, type, character_class }: ItemTypeInfo): string {
  if (type === "Classmod") return `${character_class} Class Mod`.trim();
  return `${manufacturer} ${type || character_class}`.trim() || set.replaceAll("_", " ").trim();
}
