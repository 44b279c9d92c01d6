/** The words by which the code site sorts items. Entries of all lists are found by them. */

import { compact } from "./words.ts";

const GEAR = ["Repkit", "Grenade", "Shield", "Enhancement"];

/** What the site takes under each name, in the order of the alphabet. */
// biome-ignore format: rows of a table
const QEB_MANUFACTURER_TYPES: Readonly<Record<string, readonly string[]>> = {
  Atlas: ["Enhancement"],
  Classmod: ["Siren", "Exo Soldier", "Gravitar", "Paladin", "C4SH", "Loveless"],
  CoV: ["Enhancement"],
  Daedalus: ["Assault Rifle", "Pistol", "Shotgun", "SMG", ...GEAR],
  Hyperion: ["Enhancement"],
  Jakobs: ["Assault Rifle", "Pistol", "Shotgun", "Sniper", ...GEAR],
  Maliwan: ["Shotgun", "SMG", "Sniper", "Heavy Weapon", ...GEAR],
  Order: ["Assault Rifle", "Pistol", "Sniper", ...GEAR],
  Ripper: ["Shotgun", "SMG", "Sniper", "Heavy Weapon", ...GEAR],
  Tediore: ["Assault Rifle", "Pistol", "Shotgun", ...GEAR],
  Torgue: ["Assault Rifle", "Pistol", "Shotgun", "Heavy Weapon", ...GEAR],
  Unknown: ["AI"],
  Vladof: ["Assault Rifle", "SMG", "Sniper", "Heavy Weapon", ...GEAR],
};

/** Where a code may be submitted. */
export const manufacturerKeys: readonly string[] = Object.keys(QEB_MANUFACTURER_TYPES);

export const QEB_SEARCH_MANUFACTURERS: readonly string[] = manufacturerKeys.filter(
  (name) => name !== "Classmod" && name !== "Unknown",
);

/** The last six are the class mods of one character. */
export const QEB_SEARCH_TYPE_OPTIONS = [
  "Assault Rifle",
  "Pistol",
  "Shotgun",
  "SMG",
  "Sniper",
  "Heavy Weapon",
  "Repkit",
  "Grenade",
  "Shield",
  "Enhancement",
  "Classmod",
  "Amon",
  "Harlowe",
  "Vex",
  "Rafa",
  "C4SH",
  "Loveless",
] as const;

const USUAL_RARITIES = ["Common", "Uncommon", "Rare", "Epic", "Legendary"] as const;
export const QEB_SEARCH_RARITIES = [...USUAL_RARITIES, "Pearlescent"] as const;
/** The site writes the highest one otherwise where it takes codes. */
export const QEB_SUBMIT_RARITIES = [...USUAL_RARITIES, "Pearl"] as const;

export const BASE_GAME = "Base Game";
export const MIXED_DLC = "Mixed DLC";
export const ANY_DLC = "__any_dlc__";

const CONTENT_PACKS = [
  "Stone Demon",
  "Vault of the Damned",
  "Bounty Pack 2",
  "Bounty Pack 3",
  "Bounty Pack 4",
  "Gilded Glory",
  "Story Pack 1",
  "Harmonica",
  "Non-obtainable",
  MIXED_DLC,
];

export const QEB_DLC_OPTIONS: readonly string[] = [BASE_GAME, ...CONTENT_PACKS];
export const QEB_DLC_SEARCH_OPTIONS: readonly { value: string; label: string }[] = [
  { value: BASE_GAME, label: BASE_GAME },
  { value: ANY_DLC, label: "Any DLC" },
  ...CONTENT_PACKS.map((name) => ({ value: name, label: name })),
];

const MANUFACTURER_LOOKUP = new Map([
  ...manufacturerKeys.map((name) => [compact(name), name] as const),
  ["classmods", "Classmod"],
]);

/** The maker in the site's spelling; empty when the site knows none of that name. */
export const knownManufacturer = (name: string): string => MANUFACTURER_LOOKUP.get(compact(name)) ?? "";

export const typesForManufacturer = (name: string): readonly string[] =>
  QEB_MANUFACTURER_TYPES[knownManufacturer(name)] ?? [];

export const rarityForSubmit = (rarity: string): string =>
  /^pearl(escent)?$/i.test(rarity) ? "Pearl" : rarity;

/** What cards and lists call the types that the site has under another name, or write in another case. */
const OTHER_TYPE_NAMES = new Map([
  ["sniper", "Sniper"],
  ["sniper rifle", "Sniper"],
  ["heavy weapon", "Heavy Weapon"],
  ["heavy gun ordnance", "Heavy Weapon"],
  ["grenade", "Grenade"],
  ["ordnance", "Grenade"],
]);

export const siteType = (type: string): string => OTHER_TYPE_NAMES.get(type.toLowerCase()) ?? type;
