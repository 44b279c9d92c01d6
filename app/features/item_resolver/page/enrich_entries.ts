/** Tells the items of lists what their codes say of them. */

import { textOf } from "../../../shared/loose_values.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import type { CardRecord } from "../shared/card_record.ts";
import { isClassmodCatalogItem } from "../shared/class_mods.ts";
import { fieldsFromCard, hasOwnName } from "../shared/fields_from_card.ts";
import { resolveOfflineCardMap } from "./offline_cards.ts";

type Entry = Record<string, unknown>;

const codeOf = ({ serial, base85, code }: Entry): string => textOf(serial, base85, code);

/** For the items of code catalogs. */
export async function enrichBl4EntriesOffline<Item>(entries: readonly Item[]): Promise<readonly Item[]> {
  const cards = await resolveOfflineCardMap(entries.map((entry) => (isRecord(entry) ? codeOf(entry) : "")));
  return entries.map((entry) => {
    const card = isRecord(entry) ? cards.get(codeOf(entry)) : undefined;
    return card ? { ...entry, ...fieldsOf(card, entry as Entry) } : entry;
  });
}

function fieldsOf(card: CardRecord, entry: Entry): Entry {
  const wearer = textOf(card.character_class, entry.character_class);
  return {
    ...(isBetterNamed(card, entry) && { name: card.display_name }),
    character_class: wearer || classNamedAsType(entry),
    ...(card.item_type && { type: card.item_type }),
    ...(!entry.item_level && card.level && { item_level: card.level }),
    ...(!entry.manufacturer && card.manufacturer && { manufacturer: card.manufacturer }),
    ...fieldsFromCard(card),
    // What the game says of gear, such as how much a shield holds.
    ...(card.native_equipment && { native_equipment: card.native_equipment }),
  };
}

/** Catalogs may list a class mod under who can wear it. */
function classNamedAsType({ category, type }: Entry): string {
  const name = textOf(type);
  const isClassMod = isClassmodCatalogItem({ category: textOf(category), type: name, character_class: "" });
  return isClassMod ? name : "";
}

/** The titles of one catalog tell the variants of an item apart, so they stay. */
function isBetterNamed(card: CardRecord, { source, name }: Entry): boolean {
  const isUnnamed = /^(unnamed|$)/i.test(textOf(name));
  return source !== "Vazarided" && card.display_name !== "" && (hasOwnName(card) || isUnnamed);
}

interface NamedItem {
  serial?: string;
  display_name?: string;
  summary?: string;
  label?: string;
}

const isUnnamed = ({ display_name, summary, label }: NamedItem) => !textOf(display_name, summary, label);

/** The game knows best what its items are called: only those that it leaves without a name get one. */
export async function enrichInventoryEntriesOffline<Item extends NamedItem>(
  entries: readonly Item[],
): Promise<readonly Item[]> {
  const cards = await resolveOfflineCardMap(entries.filter(isUnnamed).map(({ serial }) => serial));
  if (cards.size === 0) return entries;
  return entries.map((entry) => {
    const name = isUnnamed(entry) && cards.get(textOf(entry.serial))?.display_name;
    return name ? { ...entry, display_name: name } : entry;
  });
}
