import { textOf } from "../../../../../shared/loose_values.ts";
import type { CardRecord, NamingFactors, WeaponDetails } from "../../../shared/card_record.ts";
import { GUN_TYPES } from "../../../shared/item_types.ts";
import { pairsOf } from "../../game_data/values.ts";
import { buildStatContext, type StatContext } from "../context/stat_context.ts";
import type { Definitions } from "../data/dumps.ts";
import { attrKey } from "../evaluation/attribute_key.ts";
import { applyMods } from "../evaluation/modifiers.ts";
import { resolveAttribute } from "../evaluation/resolve_attribute.ts";
import { written } from "../number_texts.ts";
import { cardPrice, priceAttributeOf, priceModifiersOf } from "../price.ts";
import type { StatData } from "../stat_data.ts";

/** Adds to a card what it lacks; a gun without numbers has no details either. */
type WeaponCardStats = Partial<CardRecord> & Pick<CardRecord, "stats_ok" | "stats_source" | "stats_blocked">;

const whole = Math.round;
const tenths = (value: number): number => Math.round(value * 10) / 10;
const percent = (value: number): number => tenths(value * 100);
const fullPercent = (value: number): number => Math.ceil(value * 100);

const noStats = (...blocked: string[]): WeaponCardStats => ({
  stats_ok: false,
  stats_source: "none",
  stats_blocked: blocked,
});

export function evaluateWeaponCardStats(card: CardRecord, data: StatData): WeaponCardStats {
  if (!GUN_TYPES.has(card.item_type)) return noStats();
  if (!card.set || card.part_keys.length === 0) return noStats("missing_set_or_parts");
  if (!card.level) return noStats("missing_level");

  const context = buildStatContext(data, card);
  const blocked = [...context.errors];
  const show = (attribute: string, round: (value: number) => number, missing?: string): number | null => {
    const value = resolveAttribute(attribute, context);
    if (value === null && missing) blocked.push(missing);
    return value === null ? null : round(value);
  };

  const numbers = {
    damage: show("weapon_damage", whole, "weapon_damage"),
    fire_rate: show("weapon_compare_burst_fire_rate", tenths, "fire_rate"),
    reload: show("weapon_compare_reload_time", tenths, "reload"),
    magazine: show("weapon_compare_shots_until_reload", whole, "magazine"),
    dps: show("weapon_dps_estimate", whole, "dps"),
  };
  const crit = show("weapon_damage_modifier_add_critical_hit", percent);
  const element = elementLine(context);
  const { value, blocked: priceBlocked } = weaponPrice(card.item_type, context);
  if (priceBlocked) blocked.push(priceBlocked);
  const accuracy = show("weapon_accuracy_ui_compare", fullPercent, "weapon_accuracy_ui_compare");

  const isUsable = [...Object.values(numbers), value].some((number) => number !== null);
  const source = numbers.dps === null ? "partial_nexus" : "offline_nexus_stats";
  return {
    ...numbers,
    accuracy,
    crit,
    value,
    ...element,
    damage_radius: show("weapon_damage_radius", whole),
    shot_cost: show("weapon_shot_cost", whole),
    projectile_count: show("weapon_projectile_per_shot", whole),
    naming_factors: namingFactors(data.globals, context),
    native_naming_ready: context.assembled.errors.length === 0 && context.rarityScale !== null,
    stats_ok: isUsable,
    stats_source: isUsable ? source : "none",
    stats_blocked: blocked,
  };
}

type ElementLine = Pick<WeaponDetails, "element_dps" | "element_chance" | "element_text">;

function elementLine(context: StatContext): ElementLine {
  const read = (attribute: string) => (context.element ? resolveAttribute(attribute, context) : null);
  const dps = read("weapon_ui_elemental_dps");
  const chance = read("weapon_damage_modifier_base_status_effect_chance");
  const shownDps = dps === null ? null : whole(dps);
  const shownChance = chance === null ? null : fullPercent(chance);
  const isShown = dps !== null && dps > 0 && shownDps !== null && shownChance !== null;
  return {
    element_dps: shownDps,
    element_chance: shownChance,
    element_text: isShown ? `${written(shownDps)} DMG/s | ${shownChance}% Chance` : "",
  };
}

/** How much the parts alone change what a gun is named after: neither its base values nor its level count. */
function namingFactors(globals: Definitions, { modifiers, unresolved }: StatContext): NamingFactors {
  const attributes = pairsOf(globals.get("def_globals_oak_inventory")?.inventorynamingattributes);
  return Object.fromEntries(
    attributes.map(({ key, value }) => {
      const attribute = attrKey(value);
      const mods = modifiers.get(attribute);
      const factor = applyMods(1, mods && { ...mods, override: null });
      return [textOf(key), unresolved.has(attribute) ? null : factor];
    }),
  );
}

/** For guns whose definition names no price. */
const PRICE_ATTRIBUTES: ReadonlyMap<string, string> = new Map([
  ["Pistol", "attr_calc_price_gun_pistol"],
  ["Shotgun", "attr_calc_price_gun_shotgun"],
  ["Assault Rifle", "attr_calc_price_gun_assault"],
  ["SMG", "attr_calc_price_gun_smg"],
  ["Sniper", "attr_calc_price_gun_sniper"],
  ["Heavy Weapon", "attr_calc_price_heavy_weapon"],
  ["Heavy Gun Ordnance", "attr_calc_price_heavy_weapon"],
]);

interface WeaponPrice {
  value: number | null;
  /** What could not be worked out; without it there is no price. */
  blocked?: string;
}

function weaponPrice(itemType: string, context: StatContext): WeaponPrice {
  const { sources } = context.assembled;
  const attribute = priceAttributeOf(sources) ?? PRICE_ATTRIBUTES.get(itemType);
  let price = resolveAttribute(attribute, context);
  if (price === null) return { value: null, blocked: textOf(attribute) };
  for (const key of priceModifiersOf(sources).map(attrKey).filter(Boolean)) {
    const factor = resolveAttribute(key, context);
    if (factor === null) return { value: null, blocked: `price_mod:${key}` };
    price *= factor;
  }
  return { value: price >= 0 && Number.isFinite(price) ? cardPrice(price) : null };
}
