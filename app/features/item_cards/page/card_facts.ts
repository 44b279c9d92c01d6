/** What the page itself says of an item, in the form in which it is read. */

import { grouped } from "../../../page/controls/lines.ts";
import { recordOf, recordsOf, textOf } from "../../../shared/loose_values.ts";

export type Item = Record<string, unknown>;

export interface Stat {
  value: string;
  label: string;
}

const GUN_STATS = [
  ["damage", "Damage", ""],
  ["accuracy", "Accuracy", "%"],
  ["reload", "Reload", "s"],
  ["fire_rate", "Fire Rate", "/s"],
  ["magazine", "Magazine", ""],
] as const;

/** Any record may be an item; whatever it lacks is not shown. */
export function invDisplayName(entry: unknown): string {
  const { display_name, summary, label } = recordOf(entry);
  return textOf(display_name, summary, label) || "Item";
}

/** A class mod is for one class alone. */
export function kindOf(entry: unknown): string {
  const { character_class, item_type, category } = recordOf(entry);
  return (
    [character_class, item_type]
      .map((word) => textOf(word).replace(/^classmod$/i, "Class Mod"))
      .filter(Boolean)
      .join(" ") || textOf(category)
  );
}

/** As `data-rarity`, by which whatever shows the item has its colour. */
export const rarityOf = (entry: unknown): string => textOf(recordOf(entry).rarity).toLowerCase() || "unknown";

const isKnown = (value: unknown): boolean => value !== undefined && value !== null;

/** Large numbers are read by their first digits. */
export function invFormatStatNumber(value: unknown): string {
  if (typeof value !== "number" || !Number.isFinite(value)) return "";
  return Math.abs(value) >= 1000 ? grouped(Math.round(value)) : String(Math.round(value * 10) / 10);
}

/** The game's own cards draw the marks in its texts. */
const withoutMarks = (text: unknown): string => textOf(text).replace(/\[[^\]]*\]/g, "");

/** What the game would show of a piece of gear in these places of its card. */
const gearStats = (item: Item, ...places: string[]): Stat[] =>
  places
    .flatMap((place) => recordsOf(recordOf(recordOf(item.native_equipment).groups)[place]))
    .map(({ value, name, loc_text }) => ({
      value: withoutMarks(value),
      label: withoutMarks(name ?? loc_text),
    }));

export function headlinesOf(item: Item): Stat[] {
  const { dps } = item;
  return [
    ...(isKnown(dps) ? [{ value: invFormatStatNumber(dps), label: "DPS" }] : []),
    ...gearStats(item, "headline"),
  ];
}

/** Some guns fire several bullets at once. */
const timesOf = (name: string, { projectile_count: count }: Item): string =>
  name === "damage" && Number(count) > 1 ? ` x ${invFormatStatNumber(count)}` : "";

export const primaryStatsOf = (item: Item): Stat[] => [
  ...GUN_STATS.filter(([name]) => isKnown(item[name])).map(([name, label, unit]) => ({
    value: invFormatStatNumber(item[name]) + unit + timesOf(name, item),
    label,
  })),
  ...gearStats(item, "primary", "tertiary"),
];

export const secondaryStatsOf = ({ crit }: Item): Stat[] =>
  isKnown(crit) ? [{ value: `${invFormatStatNumber(crit)}%`, label: "Crit" }] : [];

/** An item's numbers may have been worked out from too little: then the card says which are missing. */
export function missingStatsOf(item: Item): string {
  const { category, stats_blocked: reasons } = item;
  if (!Array.isArray(reasons) || reasons.length === 0) return "";
  if (category !== "Guns") {
    return [...headlinesOf(item), ...primaryStatsOf(item)].length ? "" : "Not known: what it does";
  }
  const missing = [["dps", "DPS"] as const, ...GUN_STATS].filter(([name]) => !isKnown(item[name]));
  return missing.length ? `Not known: ${missing.map(([, label]) => label).join(", ")}` : "";
}

/** Each once, of lists that may be missing. */
export const linesIn = (...lists: unknown[]): string[] => {
  const lines = lists.flatMap((list) => (Array.isArray(list) ? list : []));
  return [...new Set(lines.map((line) => textOf(line)).filter(Boolean))];
};

export const redLinesOf = ({ red_text }: Item): string[] => linesIn(red_text);

export function perkLinesOf(item: Item): string[] {
  const red = new Set(redLinesOf(item));
  const gear = gearStats(item, "secondary", "text").map(({ value }) => value);
  return linesIn(item.description_lines, item.perk_lines, gear).filter((line) => !red.has(line));
}
