import { type ItemPart, lookupPart } from "./part_lookup.ts";
import type { PartRuleRow } from "./part_rules.ts";

/** The first word that a text has counts, so "uncommon" comes before "common". */
const RARITIES: readonly [word: string, rarity: string][] = [
  ["pearl", "Pearlescent"],
  ["legendary", "Legendary"],
  ["epic", "Epic"],
  ["rare", "Rare"],
  ["uncommon", "Uncommon"],
  ["common", "Common"],
];

function rarityIn(text: string): string {
  const lower = text.toLowerCase();
  return RARITIES.find(([word]) => lower.includes(word))?.[1] ?? "";
}

/** A rarity that we don't know stays as it is written. */
function normalizeRarity(text: string): string {
  const word = text.trim();
  return rarityIn(word) || word.charAt(0).toUpperCase() + word.slice(1);
}

const COMPOSITION = /^comp_(06_pearl(escent)?|05_legendary|04_epic|03_rare|02_uncommon|01_common)(_|$)/;
const NAMED_LEGENDARY = /^(part_unique_|comp_05_(?!(legendary|pearl(escent)?)(_|$)).)/;

function guessRarityFromPartNames(parts: readonly ItemPart[]): string {
  for (const { key } of parts) {
    const [composition] = COMPOSITION.exec(key) ?? [];
    if (composition) return rarityIn(composition);
    if (NAMED_LEGENDARY.test(key)) return "Legendary";
  }
  return rarityIn(parts.map(({ name }) => name).join(" "));
}

export const pickRarityFromParts = (
  parts: readonly ItemPart[],
  partRules: ReadonlyMap<string, PartRuleRow>,
): string =>
  parts.map((part) => normalizeRarity(lookupPart(partRules, part)?.rarity ?? "")).find(Boolean) ??
  guessRarityFromPartNames(parts);

/** What else gives an item's rarity away, when its parts don't say it. */
export function rarityWithoutParts(parts: readonly ItemPart[], text: string, isUnique: boolean): string {
  if (parts.some(({ key }) => key.startsWith("part_firmware_"))) return "Legendary";
  if (/shiny_/i.test(text)) return "Pearlescent";
  return isUnique && parts.some(({ key }) => /part_barrel_\d+_/.test(key)) ? "Legendary" : "";
}
