import { type CardRecord, emptyCard } from "../../shared/card_record.ts";
import { readItemText } from "../../shared/item_text.ts";
import { categoryForType, GUN_TYPES, typeInfoFromLabel } from "../../shared/item_types.ts";
import { composeWeaponDisplayName, type ItemName, type NameData, nameItem } from "./item_names.ts";
import { hasAllParts, partNamesFromHuman } from "./item_parts.ts";
import { type ItemPart, scopedKey } from "./part_lookup.ts";
import type { TypeIdIndex } from "./parts_map.ts";
import { collectPerks, type PerkIndex } from "./perks.ts";
import { pickRarityFromParts, rarityWithoutParts } from "./rarity.ts";
import { evaluateWeaponNaming, type NamingStrategies, weaponNamingStatus } from "./stat_prefix.ts";

/** All that is known of items, made once and only read since. */
export interface ResolverContext extends NameData {
  typeIdIndex: TypeIdIndex;
  /** The items of the repository, which no real code means. */
  isInvented: boolean;
  perkByPart: PerkIndex;
  namingStrategies: NamingStrategies;
  rootNamingIndex: ReadonlyMap<string, string>;
  /** Writes an item's numbers into its card; null without the data for them. */
  attachStats: ((card: CardRecord) => CardRecord) | null;
}

/** The card of an item whose code holds this text. */
export function resolveFromHuman(text: string, context: ResolverContext): CardRecord {
  const human = text.trim();
  const item = readItemText(human);
  if (!item) return emptyCard();
  const info = typeInfoFromLabel(context.typeIdIndex.get(item.typeId)?.label ?? "");
  // One part that no invented item has tells that this is none, whatever its other parts are called here.
  const isOther = context.isInvented && !hasAllParts(item, context.typeIdIndex);
  const parts = isOther ? [] : partNamesFromHuman(item, context.typeIdIndex);
  const name = nameItem(info, parts, context);
  const isUnique = info.type !== "Enhancement" && name.unique_name !== "";
  const rarity = pickRarityFromParts(parts, context.legitByKey) || rarityWithoutParts(parts, human, isUnique);
  const element = guessDamageTypeFromPartNames(parts);
  const type = shownType(info.type, name, context.perkByPart);
  const isKnown = Boolean(name.display_name || info.manufacturer || info.type || rarity);
  const card: CardRecord = {
    ...emptyCard(),
    display_name: name.display_name,
    unique_name: name.unique_name,
    licensed_prefix: name.licensed_prefix,
    rarity,
    manufacturer: info.manufacturer,
    item_type: type,
    type,
    character_class: info.character_class,
    category: categoryForType(info.type),
    element,
    damage_type: element,
    ...collectPerks(parts, context.perkByPart, context.legitByKey, name),
    part_names: parts.map((part) => part.name),
    part_keys: parts.map(({ key }) => key),
    part_roots: parts.map(({ root }) => root),
    set: info.set,
    type_id: String(item.typeId),
    human,
    level: item.level,
    meta_ok: isKnown,
    meta_source: isKnown ? (name.unique_name ? "offline_nexus" : "offline_qeb") : "none",
  };
  if (GUN_TYPES.has(info.type)) {
    card.naming = weaponNamingStatus(info.set, context.rootNamingIndex, context.namingStrategies);
    card.name_status = card.naming.status;
  }
  if (!isKnown || isOther || !context.attachStats) return card;
  return withStatPrefix(context.attachStats(card), context.namingStrategies, name.isAmbiguous);
}

/** A gun may be named by a part that says on the card of what other kind it is. */
function shownType(type: string, { hit }: ItemName, perkByPart: PerkIndex): string {
  const written = hit && GUN_TYPES.has(type) ? perkByPart.get(scopedKey(hit.part))?.item_type : undefined;
  return written && GUN_TYPES.has(written) ? written : type;
}

/** The word for what a gun is strong in. It takes all the numbers on which it may depend: none is guessed. */
function withStatPrefix(card: CardRecord, strategies: NamingStrategies, isAmbiguous: boolean): CardRecord {
  const { naming, naming_factors: factors, damage, fire_rate } = card;
  const strategy = strategies.get(naming?.strategy ?? "");
  if (!naming || !strategy || !factors || !card.native_naming_ready) return card;
  const needed = [damage, fire_rate, ...naming.required_attributes.map(({ name }) => factors[name])];
  if (!needed.every(Number.isFinite)) return card;
  const stat_prefix = evaluateWeaponNaming(strategy, factors);
  const status = isAmbiguous ? "partial" : "resolved";
  return {
    ...card,
    stat_prefix,
    display_name: composeWeaponDisplayName(
      [card.licensed_prefix, stat_prefix, card.unique_name],
      card.display_name,
    ),
    name_status: status,
    naming: {
      ...naming,
      status,
      reason: isAmbiguous ? "conflicting_licensed_parts" : "",
      source: "native_attribute_thresholds",
      factors,
    },
  };
}

/** The card of an item of which only the kind and the parts are known, at level 50. */
export function resolveFromPartNames(
  typeId: number | string,
  names: readonly string[],
  context: ResolverContext,
): CardRecord {
  const label = context.typeIdIndex.get(Number(typeId))?.label ?? "";
  const table = new Map(names.map((name, at) => [String(at + 1), name]));
  const typeIdIndex = new Map(context.typeIdIndex).set(Number(typeId), { label, table });
  const tokens = [...table.keys()].map((id) => `{${id}}`);
  return resolveFromHuman(`${typeId}, 0, 1, 50| 1, 1|| ${tokens.join(" ")}|`, { ...context, typeIdIndex });
}

/** Whole words of a part's key. */
const DAMAGE_TYPE_PATTERNS: readonly [words: RegExp, element: string][] = [
  [/(^|[_.])(incendiary|fire)([_.]|$)/, "Fire"],
  [/(^|[_.])(shock|electric)([_.]|$)/, "Shock"],
  [/(^|[_.])cryo([_.]|$)/, "Cryo"],
  [/(^|[_.])corrosive([_.]|$)/, "Corrosive"],
  [/(^|[_.])rad(iation)?([_.]|$)/, "Radiation"],
  [/(^|[_.])kinetic([_.]|$)/, "Kinetic"],
];

/** The element of the first part that has one. */
const guessDamageTypeFromPartNames = (parts: readonly ItemPart[]): string =>
  parts
    .map(({ key }) => DAMAGE_TYPE_PATTERNS.find(([words]) => words.test(key))?.[1])
    .find((element) => element !== undefined) ?? "";
