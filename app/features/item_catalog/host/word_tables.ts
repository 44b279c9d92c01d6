/** The words that the lists use, and the ones that the catalog has for them. */

import { compactKey, normalizeTitle } from "./loose_fields.ts";

/** The catalog's word, and the keys of those that mean it. */
type Words = Readonly<Record<string, string>>;

const readerOf = (words: Words) => {
  const table = new Map(
    Object.entries(words).flatMap(([word, keys]) => keys.split(" ").map((key) => [key, word] as const)),
  );
  return (value: unknown) => table.get(compactKey(value));
};

const typeOf = readerOf({
  Classmod: "class_mod class_mods classmod classmods",
  "Assault Rifle": "assault_rifle assault_rifles ar",
  SMG: "smg",
  Sniper: "sniper sniper_rifle sniper_rifles",
  Shotgun: "shotgun shotguns",
  Pistol: "pistol pistols",
  Grenade: "grenade grenades",
  Ordnance: "ordnance",
  Shield: "shield shields",
  Repkit: "repkit repkits",
  Enhancement: "enhancement enhancements",
  Firmware: "firmware firmwares",
});

const rarityOf = readerOf({
  Legendary: "legendary",
  Pearlescent: "pearl pearlescent",
  Epic: "epic",
  Rare: "rare",
  Uncommon: "uncommon",
  Common: "common",
});

const listingOf = readerOf({
  "Custom Static": "custom_static",
  Lootlemon: "lootlemon",
  QEB: "qeb",
  Modded: "modded",
});

const verdictOf = readerOf({
  PASS: "pass passed legit valid",
  FAIL: "fail failed modded invalid",
  ERROR: "error parse_error exception",
  UNCHECKED: "unchecked not_checked unknown",
});

const classificationOf = readerOf({ Modded: "modded", Legit: "legit" });

export const normalizeType = (value: unknown): string => typeOf(value) ?? normalizeTitle(value);

export const normalizeRarity = (value: unknown): string => rarityOf(value) ?? normalizeTitle(value);

export function normalizeListing(value: unknown, fallback = ""): string {
  const title = normalizeTitle(value, fallback);
  return listingOf(title) ?? title;
}

/** What the site's validator has said. */
export const normalizeBrevane = (value: unknown): string =>
  verdictOf(value) ?? normalizeTitle(value, "UNCHECKED").toUpperCase();

export const isModded = (value: unknown): boolean => classificationOf(value) === "Modded";

/** One tag is enough to call a code modded, unless its list says otherwise. */
export const normalizeClassification = (value: unknown, tags: readonly string[]): string =>
  classificationOf(value) ?? (tags.some(isModded) ? "Modded" : normalizeTitle(value));
