/** How the game works out an item's numbers. */

import { attribute, gameClass, mapped, type Row, to } from "./notation.ts";
import { RARITIES } from "./rarities.ts";

const timesLevel = (multiplier: Row): Row => ({
  structtype: "BalanceFormulaValueResolver",
  multiplier,
  level: attribute("weapon_level"),
  power: { constant: 1 },
});

const constant = (value: number): Row => ({
  structtype: "GbxConstantAttributeValueResolver",
  attributeinit: { constant: value },
});

const property = (propertypath: string): Row => ({
  structtype: "PropertyValueResolver",
  property: { propertypath },
});

const fireProperties: Row = mapped(
  {
    weapon_base_damage: "damage",
    weapon_projectile_per_shot: "projectiles",
    weapon_compare_burst_fire_rate: "firerate",
    weapon_compare_reload_time: "reloadtime",
    weapon_compare_shots_until_reload: "magsize",
    weapon_accuracy_ui_compare: "accuracy",
    weapon_damage_modifier_add_critical_hit: "critbonus",
    weapon_damage_radius: "radius",
  },
  (name) => ({
    value: property(name),
    context: {
      structtype: "BehaviorContextResolver",
      behaviortypetofurtherresolveto: gameClass("FireBehavior"),
    },
  }),
);

const DPS_VARIABLES = {
  damage: "weapon_damage",
  projectiles: "weapon_projectile_per_shot",
  magazine: "weapon_compare_shots_until_reload",
  rate: "weapon_compare_burst_fire_rate",
  reload: "weapon_compare_reload_time",
};

const values: Record<string, Row> = {
  weapon_damage: timesLevel(attribute("weapon_base_damage")),
  weapon_dps_estimate: {
    structtype: "GbxExpressionValueResolver",
    expression: {
      formula: "damage * projectiles * magazine / (magazine / rate + reload)",
      variables: {
        variablevalues: {
          pairs: Object.entries(DPS_VARIABLES).map(([key, name]) => ({
            key,
            value: { value: { type: "Attribute", value: to("attribute", name) } },
          })),
        },
      },
    },
  },
  weapon_ui_elemental_dps: {
    structtype: "GbxExpressionValueResolver",
    expression: "attr(weapon_damage) * 0.5",
  },
  weapon_damage_modifier_base_status_effect_chance: {
    structtype: "OakStatusEffectApplicationDefaultsValueResolver",
    index: 0,
    property: "Chance",
  },

  // Each kind of gun could have a price of its own.
  weapon_price: timesLevel({ constant: 40 }),
  attr_calc_price_gun_pistol: attribute("weapon_price"),
  attr_calc_price_gun_shotgun: attribute("weapon_price"),
  attr_calc_price_gun_assault: attribute("weapon_price"),
  attr_calc_price_gun_smg: attribute("weapon_price"),
  attr_calc_price_gun_sniper: attribute("weapon_price"),
  attr_calc_price_heavy_weapon: attribute("weapon_price"),
  gear_price: timesLevel({ constant: 10 }),
  ...Object.fromEntries(
    Object.entries(RARITIES).map(([rarity, { price }]) => [`price_factor_${rarity}`, constant(price)]),
  ),

  shield_capacity: timesLevel({ constant: 20 }),
  grenade_damage: timesLevel({ constant: 50 }),
  repair_kit_health_instant_value: constant(100),
  repair_kit_health_over_time_value: constant(250),
  reload_speed_bonus: constant(0.15),
};

export const attributes: Row = {
  ...fireProperties,
  ...mapped(values, (value) => ({ value })),
  shield_recharge_delay: {
    value: property("RechargeDelay"),
    context: { structtype: gameClass("ShieldAttributeContextResolver") },
  },
};

/** From the game's program rather than its data. */
export const equipmentDefaults: Row = { classes: { Shield: { rechargedelay: 3.5 } } };

export const behaviorRules: Row = {
  enums: { EInventoryAspectSelectionPriority: { 0: "Default" } },
  behaviorParents: {},
};

export const baseItems: Row = {
  base_weapon: { stats: to("inv_stat", "weapon") },
  base_gear: { stats: to("inv_stat", "gear"), monetaryvalue: attribute("gear_price") },
};

export const aspects: Row = {
  grip_damage: {
    structtype: "StatModifierAspect",
    statmodifiers: [{ stattagname: "Damage", modifiervalue: { constant: 10 } }],
  },
};

/** What the points of an item's parts change. */
export const stats: Row = {
  weapon: {
    attributes: {
      attribute: [
        {
          damage: {
            stat: "Damage",
            definition: to("attribute", "weapon_damage"),
            modifiertype: "ScaleMultiply",
            stattoattributemodifierscalar: { constant: 0.01 },
          },
        },
      ],
    },
  },
  gear: { attributes: { attribute: [] } },
};

export const globals: Row = {
  def_globals_oak_inventory: {
    inventorynamingattributes: { pairs: [{ key: "Damage", value: to("attribute", "weapon_damage") }] },
  },
};

export const rarities: Row = mapped(RARITIES, (_, rarity) => ({
  raritybalancetablerowhandle: { datatable: to("gbx_ue_data_table", "rarity_balance"), rowname: rarity },
  statmultipliercolumnname: "StatScale",
}));

export const numberTables: Row = {
  rarity_balance: {
    row_struct: "RarityBalanceRow",
    // What is as usual is left out.
    data: Object.entries(RARITIES).map(([row_name, { scale }]) => ({
      row_name,
      row_value: scale === 1 ? {} : { statscale: String(scale) },
    })),
  },
  status_application_defaults: {
    data: [{ row_name: "fire", row_value: { chance: { value: 0.25 } } }],
  },
};

export const rowDefaults: Row = {
  definitions: {
    raritybalancerow: {
      properties: [{ Name: "StatScale", Type: "FloatProperty" }],
      defaults: { StatScale: 1 },
    },
  },
};
