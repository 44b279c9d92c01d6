/*
 * Lays a card's findings over a copy of a catalog entry. The entry's name gives way to the card's
 * when the card has a name of its own or the entry's says nothing particular.
 */
import { textOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import type { CardRecord } from "../../shared/card_record.ts";
import { fieldsFromCard, hasOwnName } from "../../shared/fields_from_card.ts";

const TEXTS = ["manufacturer", "item_type", "character_class", "category"] as const;

/** A copy of a catalog's entry that also says what its card knows. */
export function mergeCardOntoEntry(
  entry: unknown,
  card: CardRecord | null | undefined,
  { preferResolvedName = true } = {},
): unknown {
  // Without a usable card the caller gets the same object back, not a copy.
  if (!isRecord(entry) || !card?.meta_ok) return entry;
  const name = textOf(entry.display_name, entry.name, entry.summary);
  const { manufacturer, item_type, display_name, description_lines } = card;
  // For a Vladof SMG, "", "Unknown", "SMG" and "Vladof SMG" are generic.
  const isGeneric =
    /^(unknown)?$/i.test(name) ||
    name === item_type ||
    (manufacturer !== "" && name === `${manufacturer} ${item_type}`);
  const isRenamed = preferResolvedName && display_name !== "" && (hasOwnName(card) || isGeneric);
  // Later spreads win, so the card's fields must follow the entry's.
  return {
    ...entry,
    ...(isRenamed && { display_name, ...("name" in entry && { name: display_name }) }),
    ...Object.fromEntries(TEXTS.filter((field) => card[field]).map((field) => [field, card[field]])),
    ...(item_type && (!entry.type || isGeneric) && { type: item_type }),
    ...(description_lines.length > 0 && { description_lines: [...description_lines] }),
    ...(card.stats_ok && { stats_ok: true }),
    stats_source: card.stats_source,
    ...fieldsFromCard(card),
  };
}
