/*
 * Sends a card to the gear or the weapon calculation by its item type and writes the result into
 * that same card, which is also returned.
 */
import type { CardRecord } from "../../shared/card_record.ts";
import { buildEquipmentCard, GEAR_TYPES } from "./gear/equipment_card.ts";
import type { StatData } from "./stat_data.ts";
import { evaluateWeaponCardStats } from "./weapons/weapon_stats.ts";

/** Gives a card its numbers, and says which ones could not be worked out. */
export const attachStatsToCard = (card: CardRecord, data: StatData): CardRecord =>
  Object.assign(
    card,
    GEAR_TYPES.has(card.item_type) ? gearStats(card, data) : evaluateWeaponCardStats(card, data),
  );

function gearStats(card: CardRecord, data: StatData): Partial<CardRecord> {
  const equipment = buildEquipmentCard(card, data);
  // One value is enough for stats_ok; what is missing beside it is still listed in stats_blocked.
  return {
    native_equipment: equipment,
    value: equipment.price,
    stats_ok: Object.keys(equipment.values).length > 0,
    stats_source: "offline_native_equipment",
    stats_blocked: equipment.missing,
  };
}
