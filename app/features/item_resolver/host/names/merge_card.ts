import { textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import type { CardRecord } from "../../shared/card_record.ts";

const TEXTS = ["rarity", "manufacturer", "item_type", "character_class", "category", "element"] as const;
const LISTS = ["perk_lines", "red_text", "description_lines"] as const;
const NUMBERS = ["damage", "accuracy", "reload", "fire_rate", "magazine", "crit"] as const;

/** A copy of a catalog's entry that also says what its card knows. */
export function mergeCardOntoEntry(
  entry: unknown,
  card: CardRecord | null | undefined,
  { preferResolvedName = true } = {},
): unknown {
  if (!isRecord(entry) || !card?.meta_ok) return entry;
  const name = textOf(entry.display_name, entry.name, entry.summary);
  const { manufacturer, item_type, display_name } = card;
  const isGeneric =
    /^(unknown)?$/i.test(name) ||
    name === item_type ||
    (manufacturer !== "" && name === `${manufacturer} ${item_type}`);
  const isComposed = Boolean(card.unique_name || card.licensed_prefix || card.stat_prefix);
  const isRenamed = preferResolvedName && display_name !== "" && (isComposed || isGeneric);
  const known = [
    ...TEXTS.filter((field) => card[field]),
    ...LISTS.filter((field) => card[field].length),
    ...NUMBERS.filter((field) => card[field] !== null),
  ];
  return {
    ...entry,
    ...(isRenamed && { display_name, ...("name" in entry && { name: display_name }) }),
    ...structuredClone(Object.fromEntries(known.map((field) => [field, card[field]]))),
    ...(item_type && (!entry.type || isGeneric) && { type: item_type }),
    ...(card.element && { damage_type: card.element }),
    ...(card.stats_ok && { stats_ok: true }),
    dps: card.dps,
    value: card.value,
    stats_source: card.stats_source,
    card_resolved: true,
    name_status: card.name_status ?? "",
    naming: card.naming ?? null,
    meta_source: card.meta_source,
  };
}
