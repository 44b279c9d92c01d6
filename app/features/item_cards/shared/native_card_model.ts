/** What is known of an item without the game, as the game's card templates take it. */

import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { CardStatEntry, NativeCardModel } from "./card_model.ts";

type Item = Readonly<Record<string, unknown>>;

export const ART = "coui://uiresources/_shared/assets/";
const UNKNOWN = "—";

const RARITIES: ReadonlyMap<unknown, string> = new Map([
  ["Pearlescent", "pearl"],
  ["Legendary", "legendary"],
  ["Epic", "epic"],
  ["Rare", "rare"],
  ["Uncommon", "uncommon"],
]);

/** Only these have an icon of their own. */
const ELEMENTS: ReadonlyMap<string, string> = new Map([
  ["Shock", "electric"],
  ["Fire", "fire"],
  ["Cryo", "cryo"],
  ["Corrosive", "corrosive"],
  ["Radiation", "radiation"],
]);

/** Everything else is a gun. */
const GEAR_KINDS: ReadonlyMap<string, string> = new Map([
  ["Shield", "shield"],
  ["Ordnance", "gadget"],
  ["Repkit", "repair_kit"],
  ["Enhancement", "enhancement"],
  ["Classmod", "classmod"],
  ["Class Mod", "classmod"],
]);

const TYPE_PICTURES: ReadonlyMap<string, string> = new Map([
  ["Assault Rifle", "weap_assault"],
  ["Pistol", "weap_pistol"],
  ["Shotgun", "weap_shotgun"],
  ["SMG", "weap_smg"],
  ["Sniper", "weap_sniper"],
  ["Heavy Gun Ordnance", "heavy_weapon_torgue_rocket_launcher"],
  ["Heavy Weapon", "heavy_weapon_torgue_rocket_launcher"],
  ["Shield", "energy_shield"],
  ["Enhancement", "enhancement"],
  ["Repkit", "rep_kit"],
  ["Ordnance", "grenade_tediore"],
]);

/** The address of the game's picture for this type of item; some types have none. */
export function typePicture(type: string): string {
  const picture = TYPE_PICTURES.get(type);
  return picture ? `${ART}ico_ui_art_item_card_type/ico_art_item_card_${picture}.png` : "";
}

/** The templates know one maker by an older name. */
const makerOf = (manufacturer: unknown): string => {
  const maker = textOf(manufacturer).toLowerCase();
  return maker === "ripper" ? "borg" : maker;
};

const isNumber = (value: unknown): value is number => Number.isFinite(value);

let format: Intl.NumberFormat | undefined;

/** The game writes its numbers in this way in every language. */
function grouped(value: unknown): string {
  format ??= new Intl.NumberFormat("en-US", { maximumFractionDigits: 1 });
  return isNumber(value) ? format.format(value) : UNKNOWN;
}

/** A large number by its first digits: "1,235k". */
export function compact(value: unknown): string {
  if (!isNumber(value)) return UNKNOWN;
  const size = Math.abs(value);
  if (size >= 10_000_000) return `${grouped(Math.round(value / 1_000_000))}M`;
  if (size >= 10_000) return `${grouped(Math.round(value / 1000))}k`;
  return grouped(value);
}

interface GunStat {
  field: string;
  icon: string;
  text(value: unknown, item: Item): string;
  /** A number that is no higher says nothing. */
  above?: number;
}

const PRIMARY_STATS: readonly GunStat[] = [
  {
    field: "damage",
    icon: "wpn_dmg",
    text: (value, { projectile_count: count }) =>
      compact(value) + (isNumber(count) && count > 1 ? ` x ${grouped(count)}` : ""),
  },
  { field: "accuracy", icon: "wpn_prmry_accuracy", text: (value) => `${grouped(value)}%` },
  { field: "reload", icon: "wpn_prmry_reload_time", text: (value) => `${grouped(value)}s` },
  { field: "fire_rate", icon: "wpn_prmry_fire_rate", text: (value) => `${grouped(value)}/s` },
  { field: "magazine", icon: "wpn_prmry_mag_size", text: compact },
];

const TERTIARY_STATS: readonly GunStat[] = [
  { field: "crit", icon: "wpn_scndry_crit_hit_dmg", above: 0, text: (value) => `+${grouped(value)}%` },
  { field: "damage_radius", icon: "wpn_scndry_dmg_radius", above: 0, text: (value) => `${grouped(value)}cm` },
  {
    field: "shot_cost",
    icon: "wpn_scndry_ammo_per_shot",
    above: 1,
    text: (value) => `${grouped(value)}/Shot`,
  },
];

const gunStats = (item: Item, stats: readonly GunStat[]): CardStatEntry[] =>
  stats
    .filter(({ field, above = Number.NEGATIVE_INFINITY }) => {
      const value = item[field];
      return isNumber(value) && value > above;
    })
    .map(({ field, icon, text }) => ({
      ident: field,
      image: `${ART}ico_ui_art_item_stats/ico_ui_art_${icon}.png`,
      value: text(item[field], item),
      comparison: "",
    }));

const linesOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.map((line) => textOf(line)).filter(Boolean) : [];

function descriptionEntries(item: Item, redLines: readonly string[]): CardStatEntry[] {
  const lines = linesOf(item.description_lines ?? item.perk_lines);
  return [...new Set(lines)]
    .filter((line) => !redLines.includes(line))
    .map((value) => ({
      image: `${ART}ico_ui_art_discovery/ico_misc_legendaries.png`,
      value,
      comparison: "",
    }));
}

type Section = "primary" | "secondary" | "tertiary" | "text";

function sections(entries: Partial<Record<Section, CardStatEntry[]>>) {
  const { primary = [], secondary = [], tertiary = [], text = [] } = entries;
  return {
    primary_stat_entries: primary,
    primaryactive: primary.length > 0,
    secondary_stat_entries: secondary,
    secondaryactive: secondary.length > 0,
    tertiary_stat_entries: tertiary,
    tertiaryactive: tertiary.length > 0,
    text_stat_entries: text,
    textstatsactive: text.length > 0,
  };
}

const gunFields = (item: Item, descriptions: CardStatEntry[]) => ({
  headline: { image: "", value: compact(item.dps), loc_text: "DPS", comparison: "" },
  hasheadline: isNumber(item.dps),
  ...sections({
    primary: gunStats(item, PRIMARY_STATS),
    secondary: descriptions,
    tertiary: gunStats(item, TERTIARY_STATS),
  }),
});

const statEntry = (row: Item): CardStatEntry => ({
  ...row,
  image: textOf(row.image),
  value: textOf(row.value),
  comparison: textOf(row.comparison),
});

/** The game's data says what stands on the card of a piece of gear; `native_equipment` has it, by its groups. */
function gearFields(equipment: Item, redLines: readonly string[]) {
  const groups = recordOf(equipment.groups);
  const rows = (group: string) => recordsOf(groups[group]).map(statEntry);
  const [headline] = rows("headline");
  const thumbnail = textOf(equipment.thumbnail);
  return {
    whiteheader: textOf(equipment.type_label),
    ...(thumbnail && { thumbnailicon: thumbnail }),
    ...(headline && { headline, hasheadline: true }),
    ...sections({
      primary: rows("primary"),
      secondary: rows("secondary"),
      tertiary: rows("tertiary"),
      text: rows("text").map((row) => ({ ...row, loc_text: row.value })),
    }),
    elementtext: rows("element")
      .map(({ value }) => value)
      .join(" | "),
    // The lines of mixed parts are alternatives: the card has room for one.
    redtext: redLines[0] ?? rows("redtext")[0]?.value ?? "",
  };
}

/** For an item of any list; what it lacks is left out, or shown as not known. */
export function toNativeCardModel(entry: unknown): NativeCardModel {
  const item = recordOf(entry);
  const type = textOf(item.item_type);
  const kind = GEAR_KINDS.get(type) ?? "weapon";
  const level = textOf(item.level);
  const element = ELEMENTS.get(textOf(item.element, item.damage_type)) ?? "";
  const redLines = linesOf(item.red_text);
  const descriptions = descriptionEntries(item, redLines);

  const model: NativeCardModel = {
    name: textOf(item.display_name, item.card_name, item.name) || "Item",
    rarityident: RARITIES.get(item.rarity) ?? "common",
    showrarity: textOf(item.rarity) !== "",
    manufacturer: makerOf(item.manufacturer),
    itemtype: kind,
    itembasetype: kind,
    whiteheader: type,
    thumbnailicon: typePicture(type),
    showlevel: level !== "",
    level: level && `Lvl ${level}`,
    leveltoolow: false,
    headline: { image: "", value: "", loc_text: "", comparison: "" },
    hasheadline: false,
    ...sections({ secondary: descriptions }),
    redtext: redLines.join("\n"),
    showprice: isNumber(item.value),
    price: grouped(item.value),
    showelement1: element !== "",
    showelement2: false,
    damagetype1: element,
    damagetype2: "",
    elementtext: textOf(item.element_text),
    secondelementtext: "",
    elementswapdelay: 4,
    itemcardshowdelay: 0,
    abbreviated: false,
    bannertype: "",
    bannertext: "",
    horizontalsplit: false,
    cardisflipped: false,
    firmwarevisible: false,
    legendarystatvisible: false,
    mousepositioned: false,
    compare: false,
    comparemode: false,
    showglyphs: false,
    glyphs: [],
  };

  if (kind === "weapon") return { ...model, ...gunFields(item, descriptions) };
  const { native_equipment: equipment } = item;
  if (!isRecord(equipment)) return model;
  const gear = { ...model, ...gearFields(equipment, redLines) };
  return kind === "classmod" ? { ...gear, extendedpassives: gear.primary_stat_entries.length > 3 } : gear;
}
