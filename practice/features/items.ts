/** The items of the practice game, known by their codes. */

import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import { atLevel, codeOfText, readHeader } from "./item_codes.ts";
import { knownItem } from "./known_items.ts";

type Row = [type: string, rarity: string, name: string, maker: string, damageOrClass?: string, perk?: string];

const CATALOG: readonly Row[] = [
  ["Pistol", "Common", "Plain Speaker", "Dunmere", "Kinetic"],
  ["Pistol", "Uncommon", "Second Opinion", "Halveth", "Shock"],
  ["Pistol", "Rare", "Quick Receipt", "Orrick", "Fire"],
  ["Pistol", "Legendary", "Last Polite Warning", "Vantrell", "Corrosive", "The first shot always crits."],
  ["SMG", "Common", "Rattletin", "Orrick", "Kinetic"],
  ["SMG", "Rare", "Wasp Argument", "Halveth", "Radiation"],
  ["SMG", "Epic", "Small Talk", "Dunmere", "Shock"],
  ["SMG", "Pearlescent", "Thousand Apologies", "Vantrell", "Cryo", "Bullets that miss come back once."],
  ["Assault Rifle", "Common", "Yardstick", "Dunmere", "Kinetic"],
  ["Assault Rifle", "Uncommon", "Fence Mender", "Orrick", "Kinetic"],
  ["Assault Rifle", "Epic", "Loud Neighbour", "Vantrell", "Fire"],
  ["Assault Rifle", "Legendary", "Ash Verdict", "Halveth", "Fire", "Every third hit sets the target alight."],
  ["Shotgun", "Common", "Door Opener", "Orrick", "Kinetic"],
  ["Shotgun", "Rare", "Wide Welcome", "Dunmere", "Cryo"],
  ["Shotgun", "Epic", "Gravel Choir", "Halveth", "Corrosive"],
  ["Shotgun", "Legendary", "Thunder on Loan", "Vantrell", "Shock", "Pellets jump to a second enemy."],
  ["Sniper", "Uncommon", "Long Letter", "Halveth", "Kinetic"],
  ["Sniper", "Rare", "Distant Cousin", "Vantrell", "Radiation"],
  ["Sniper", "Epic", "Quiet Objection", "Orrick", "Cryo"],
  ["Sniper", "Pearlescent", "Horizon Tax", "Dunmere", "Shock", "Damage grows with the distance."],
  ["Heavy Weapon", "Rare", "Moving Day", "Orrick", "Fire"],
  ["Heavy Weapon", "Legendary", "Unpaid Invoice", "Dunmere", "Radiation", "Each rocket splits into three."],
  ["Shield", "Common", "Tin Umbrella", "Halveth"],
  ["Shield", "Uncommon", "Thick Coat", "Dunmere"],
  ["Shield", "Epic", "Patient Wall", "Orrick"],
  ["Shield", "Legendary", "Borrowed Time", "Vantrell", "Shock", "When it breaks, it slows everybody around."],
  ["Ordnance", "Common", "Pocket Noise", "Orrick", "Kinetic"],
  ["Ordnance", "Rare", "Snow Globe", "Halveth", "Cryo"],
  ["Ordnance", "Epic", "Hot Potato", "Dunmere", "Fire"],
  ["Ordnance", "Legendary", "Surprise Guest", "Vantrell", "Corrosive", "Returns when nobody is hit."],
  ["Repkit", "Common", "Sticking Plaster", "Dunmere"],
  ["Repkit", "Uncommon", "Field Soup", "Halveth"],
  ["Repkit", "Rare", "Second Wind", "Orrick"],
  ["Repkit", "Legendary", "Nine Lives Left", "Vantrell", "", "Heals the whole party a little."],
  ["Enhancement", "Uncommon", "Spare Screw", "Orrick"],
  ["Enhancement", "Rare", "Steady Hand", "Dunmere"],
  ["Enhancement", "Epic", "Lucky Button", "Halveth"],
  ["Enhancement", "Legendary", "Golden Habit", "Vantrell", "", "Magazines hold a fifth more."],
  ["Class Mod", "Uncommon", "Apprentice's Apron", "Halveth", "Tinker"],
  ["Class Mod", "Rare", "Gatekeeper", "Dunmere", "Warden"],
  ["Class Mod", "Epic", "Night Walker", "Orrick", "Drifter"],
  ["Class Mod", "Legendary", "Storm Reader", "Vantrell", "Seer", "Skills cool down while you run."],
  ["Trinket", "Common", "Brass Fern", "Halveth"],
  ["Trinket", "Rare", "Music Box", "Orrick"],
  ["Trinket", "Pearlescent", "Jar of Moonlight", "Dunmere", "", "Glows when something rare is near."],
];

/** Every other type is a gun. */
const CATEGORIES: Readonly<Record<string, string>> = {
  Shield: "Shields",
  Ordnance: "Ordnance",
  Repkit: "Repkits",
  Enhancement: "Enhancements",
  "Class Mod": "Class Mods",
  Trinket: "Other",
};

/** What each of the nine slots takes. */
const SLOTS = [
  "Guns",
  "Guns",
  "Guns",
  "Guns",
  "Shields",
  "Ordnance",
  "Repkits",
  "Enhancements",
  "Class Mods",
];

/** The catalog's items have the types from here on, far from those of real codes. */
const FIRST_TYPE = 9000;
const HIGHEST_LEVEL = 70;

const categoryOf = ([type]: Row): string => CATEGORIES[type] ?? "Guns";

/** The same number always has the same row. */
const rowAt = (rows: readonly Row[], number: number): Row => rows[number % rows.length] as Row;

const numberOf = (text: string): number =>
  [...text].reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) % 1_000_003, 0);

const kinds = new Map<number, Partial<InventoryEntry>>();

/** Items that the application knows are of the kind that it says; like all foreign ones, they have no name here. */
function kindOfType(type = 0): Partial<InventoryEntry> {
  const found = kinds.get(type);
  if (found) return found;
  const { item_type, category, rarity } = knownItem(`${type}, 0, 1, 1|| {1}|`);
  const kind = item_type ? { item_type, category, ...(rarity && { rarity }) } : {};
  kinds.set(type, kind);
  return kind;
}

/** The item of a code, in code marks or without, or of one written out, as the game describes it. */
export function itemOf(row: string, level?: number): InventoryEntry {
  const pasted = row.includes("|") ? codeOfText(row) : row.replace(/^`(.+?)`?$/, "$1");
  const serial = level ? atLevel(pasted, level) : pasted;
  const header = readHeader(serial);
  const own = CATALOG[(header?.type ?? 0) - FIRST_TYPE];
  const known = own ?? rowAt(CATALOG, header?.type ?? numberOf(serial));
  const [item_type, rarity, display_name, manufacturer, damageOrClass, perk] = known;
  const item = { serial, level: level ?? header?.level ?? 1, item_type, category: categoryOf(known), rarity };
  if (!own) return { ...item, ...kindOfType(header?.type) };
  return {
    ...item,
    display_name,
    manufacturer,
    ...(damageOrClass && { [item_type === "Class Mod" ? "character_class" : "damage_type"]: damageOrClass }),
    ...(perk && { perk_lines: [perk] }),
  };
}

/** One of the rows as an item. Every seed makes another one. */
function make(rows: readonly Row[], seed: number): InventoryEntry {
  const place = CATALOG.indexOf(rowAt(rows, seed * 7));
  const level = 1 + ((seed * 11) % HIGHEST_LEVEL);
  return itemOf(`${FIRST_TYPE + place}, 0, 1, ${level}| 2, ${seed}|| {${place + 1}} {${place + 2}}|`);
}

/** As many different items as asked for; every player has others. */
export const backpackFor = (player: string, count: number): InventoryEntry[] =>
  Array.from({ length: count }, (_, place) => make(CATALOG, numberOf(player) + place));

/** What the player wears, by slot. */
export const gearFor = (player: string): InventoryEntry[] =>
  SLOTS.map((category, slot) => {
    const fitting = CATALOG.filter((row) => categoryOf(row) === category);
    return { ...make(fitting, numberOf(player) + slot), origin: "equipped", slot };
  });
