/*
 * Assembles the card of a piece of gear from the item's definitions. One `Readings` is handed
 * through the steps: an attribute read for a row, a condition, the healing or the price leaves its
 * value or its lack there, and both are copied into the card at the end. Rows come first, since
 * the total healing overwrites one of them and passive skills then take over the group `primary`.
 */
import { numberOf } from "../../../../../shared/loose_values.ts";
import type { CardRecord, EquipmentCard, EquipmentStatRow } from "../../../shared/card_record.ts";
import { reference } from "../../game_data/references.ts";
import { buildStatContext, type StatContext } from "../context/stat_context.ts";
import type { Definitions } from "../data/dumps.ts";
import { written } from "../number_texts.ts";
import { cardPrice, priceAttributeOf, priceModifiersOf } from "../price.ts";
import type { StatData } from "../stat_data.ts";
import { displayConditionHolds, displayText } from "./display_value.ts";
import { iconUrl } from "./icon_url.ts";
import { passiveRows } from "./passive_skills.ts";
import { type Readings, readAttribute, UNKNOWN } from "./readings.ts";

export const GEAR_TYPES: ReadonlySet<string> = new Set([
  "Shield",
  "Ordnance",
  "Repkit",
  "Enhancement",
  "Classmod",
  "Class Mod",
]);

type Groups = Map<string, EquipmentStatRow[]>;

/** What the game's data has the card of a piece of gear say. */
export function buildEquipmentCard(card: CardRecord, data: StatData): EquipmentCard {
  const context = buildStatContext(data, card);
  const readings: Readings = { context, values: new Map(), missing: new Set() };
  const groups = statRows(readings, data.uiStats);
  // Needs the sorted rows, as it writes into the first one of the headline.
  if (card.item_type === "Repkit") totalHealing(groups, readings);
  const passives = passiveRows(context.assembled.aspects, data, readings.missing);
  // Replaces any rows that the item's own stats put into `primary`; without passives those stay.
  if (passives.length > 0) groups.set("primary", passives);
  const price = gearPrice(readings);
  const typeLine = groups.get("typeline")?.[0];
  return {
    groups: Object.fromEntries(groups),
    values: Object.fromEntries(readings.values),
    price,
    type_label: typeLine?.value ?? card.item_type,
    thumbnail: typeLine?.image ?? "",
    missing: [...readings.missing],
  };
}

function statRows(readings: Readings, uiStats: Definitions): Groups {
  const groups: Groups = new Map();
  for (const ident of uiStatKeys(readings.context)) {
    const stat = uiStats.get(ident);
    if (!stat) {
      readings.missing.add(`ui_stat:${ident}`);
      continue;
    }
    // Reading the condition can leave notes even where the row is then left out.
    if (!displayConditionHolds(stat.displaycondition, readings)) continue;
    const group = reference(stat.displaygroup, "ui_stat_group");
    const row: EquipmentStatRow = {
      ident,
      image: iconUrl(stat.staticon),
      value: displayText(stat.statvalue, readings),
      loc_text: displayText(stat.statlabel, readings),
      comparison: "",
      priority: numberOf(stat.sortingpriority) ?? 0,
    };
    groups.set(group, [...(groups.get(group) ?? []), row]);
  }
  for (const rows of groups.values()) {
    // Rows of equal priority keep the order in which item and parts name them, as the sort is
    // stable.
    rows.sort((left, right) => (left.priority ?? 0) - (right.priority ?? 0));
  }
  return groups;
}

function uiStatKeys({ assembled: { uiStats, aspects } }: StatContext): string[] {
  // An aspect without such a list gives undefined here, which ends as an empty key and is dropped.
  const keysIn = (references: unknown[]) =>
    references.map((each) => reference(each, "ui_stat")).filter(Boolean);
  const included = aspects.flatMap(({ definition }) => definition.uistatstoinclude);
  const excluded = new Set(keysIn(aspects.flatMap(({ definition }) => definition.uistatstoexclude)));
  // The set keeps the first place of a key that is named again. Exclusions are gathered from all
  // aspects beforehand, so the order of the parts doesn't matter to them.
  return [...new Set(keysIn([...uiStats, ...included]))].filter((key) => !excluded.has(key));
}

const HEALING = ["repair_kit_health_instant_value", "repair_kit_health_over_time_value"];

/** The game adds up what heals at once and what heals over time, which its data doesn't do. */
function totalHealing(groups: Groups, readings: Readings) {
  const [headline] = groups.get("headline") ?? [];
  if (!headline) return;
  const [atOnce, overTime] = HEALING.map((attribute) => readAttribute(attribute, readings));
  const total = atOnce == null || overTime == null ? null : atOnce + overTime;
  // Set even when null, so the card's values tell that the total is unknown.
  readings.values.set("calc_ui_repair_kit_health_total", total);
  headline.value = total === null ? UNKNOWN : written(Math.round(total));
}

function gearPrice(readings: Readings): number | null {
  const { sources } = readings.context.assembled;
  const attribute = priceAttributeOf(sources);
  const base = attribute ? readAttribute(attribute, readings) : null;
  // Read even without a base price, so that missing factors are noted too.
  const factors = priceModifiersOf(sources).map((modifier) => readAttribute(modifier, readings));
  // One unknown factor makes the whole price unknown; with no factors the base stands. 1234.5 with
  // two modifiers of 2 gives 4938.
  const price = factors.reduce(
    (product, factor) => (product === null || factor === null ? null : product * factor),
    base,
  );
  return price === null ? null : cardPrice(price);
}
