import type { ItemTypeInfo } from "../../shared/item_types.ts";
import type { ClassModPassiveTables, EnhancementNamingTables } from "./gear_name_tables.ts";
import type { InvNamePartRow, NameParts } from "./name_parts.ts";
import type { WordTable } from "./name_tables.ts";
import { type ItemPart, lookupPart } from "./part_lookup.ts";
import type { PartMetaRow, PartNaming } from "./part_meta.ts";

export interface GearNameData {
  partMetaByKey: ReadonlyMap<string, PartMetaRow>;
  invNameParts: NameParts;
  shieldNameTable: WordTable;
  enhancementNaming: EnhancementNamingTables;
  classModPassiveTables: ClassModPassiveTables;
}

/** A part that has to do with its item's name. */
interface NamingPart extends PartNaming {
  key: string;
}

/** The name that the parts of a piece of gear add up to; empty when they name nothing. */
export function composeGearDisplayName(
  item: ItemTypeInfo,
  parts: readonly ItemPart[],
  data: GearNameData,
): string {
  const naming = parts.flatMap((part): NamingPart[] => {
    const found = lookupPart(data.partMetaByKey, part)?.naming;
    return found ? [{ ...found, key: part.key }] : [];
  });
  const wordsOf = (list: "prefixes" | "titles" | "suffixes") =>
    naming.flatMap((part) => part[list]).flatMap((id) => data.invNameParts.get(id.toLowerCase()) ?? []);
  const hasPrefixes = !naming.some(({ disablePrefixes }) => disablePrefixes);
  return [
    ...(item.type === "Shield" ? shieldWords(naming, data.shieldNameTable) : []),
    item.type === "Classmod" ? passiveWord(item.set, naming, data.classModPassiveTables) : "",
    ...(hasPrefixes
      ? wordsOf("prefixes")
          .sort(byRank)
          .map(({ display }) => display)
      : []),
    item.type === "Enhancement" ? enhancementWord(parts, naming, data.enhancementNaming) : "",
    titleWord(item.type, wordsOf("titles")),
    ...wordsOf("suffixes").map(({ display }) => display),
  ]
    .filter(Boolean)
    .join(" ");
}

const { compare } = new Intl.Collator();

const byRank = (one: InvNamePartRow, other: InvNamePartRow): number =>
  one.priority - other.priority || compare(one.id, other.id);

/** Parts of these kinds are named by what makes them special, whatever else they are. */
const SPECIAL_TITLES: ReadonlyMap<string, RegExp> = new Map([
  ["Ordnance", /spinning\s*blade/i],
  ["Repkit", /bypass|triple/i],
]);

function titleWord(type: string, titles: readonly InvNamePartRow[]): string {
  const special = titles.filter(({ display }) => SPECIAL_TITLES.get(type)?.test(display));
  return (special.length ? special : titles).toSorted(byRank).at(-1)?.display ?? "";
}

/** Each part's word, as often as the shield has the part. */
function shieldWords(naming: readonly NamingPart[], table: WordTable): string[] {
  const words = naming.flatMap(({ key, tableRow }) => {
    const row = table.get(tableRow.toLowerCase());
    return columnsFor(key)
      .flatMap((column) => row?.get(column) ?? [])
      .slice(0, 1);
  });
  return words.sort(compare);
}

function columnsFor(key: string): string[] {
  if (key.includes("_secondary")) return ["secondary", "both"];
  return key.includes("_primary") ? ["primary", "both"] : ["both", "primary", "secondary"];
}

function passiveWord(label: string, naming: readonly NamingPart[], classes: ClassModPassiveTables): string {
  const body = naming.findLast(({ key, tableRow }) => tableRow && /^(leg_)?body_/.test(key));
  const words = classes.get(label.toLowerCase())?.get(body?.tableRow.toLowerCase() ?? "") ?? [];
  const passives = new Set(naming.flatMap((part) => part.passives));
  return words.findLast(({ node }) => passives.has(node))?.display ?? "";
}

function enhancementWord(
  parts: readonly ItemPart[],
  naming: readonly NamingPart[],
  { core, stat, priority }: EnhancementNamingTables,
): string {
  const rank = (row: string) => priority.indexOf(row);
  const stats = naming
    .map(({ tableRow }) => tableRow.toLowerCase())
    .filter((row) => stat.has(row) && (!priority.length || priority.includes(row)))
    .sort((one, other) => rank(one) - rank(other));
  if (stats.length) return combinedWord(stat, stats);
  const cores = parts.map(({ key }) => key).filter((key) => key.startsWith("part_core_"));
  return combinedWord(core, [...new Set(cores)]);
}

function combinedWord(table: WordTable, [primary = "", secondary = "single"]: readonly string[]): string {
  const row = table.get(primary);
  return row?.get(secondary) ?? row?.get("single") ?? "";
}
