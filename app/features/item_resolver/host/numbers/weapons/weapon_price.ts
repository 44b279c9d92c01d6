import { textOf } from "../../../../../shared/loose_values.ts";
import type { StatContext } from "../context/stat_context.ts";
import { attrKey } from "../evaluation/attribute_key.ts";
import { resolveAttribute } from "../evaluation/resolve_attribute.ts";
import { cardPrice, priceAttributeOf, priceModifiersOf } from "../price.ts";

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

export function weaponPrice(itemType: string, context: StatContext): WeaponPrice {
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
