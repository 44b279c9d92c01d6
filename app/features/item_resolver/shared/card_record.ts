/** What is known of an item without asking the game. */

/** How far a gun's name could be worked out, and what the rest would take. */
export interface WeaponNamingStatus {
  status: "partial" | "resolved";
  /** The game's rules by which it is named; empty when they are not known. */
  strategy: string;
  reason: string;
  required_attributes: { name: string; first_threshold: number; second_threshold: number | null }[];
  source?: string;
  factors?: NamingFactors;
}

/** By the attribute's name: how much the parts change it. Null where that can't be said. */
export type NamingFactors = Record<string, number | null>;

export interface EquipmentStatRow {
  ident: string;
  /** The address of its icon; empty without one. */
  image: string;
  value: string;
  comparison: "";
  loc_text?: string;
  priority?: number;
  /** Of a class mod's skill, as are the next two. */
  name?: string;
  points?: number;
  hunter?: string;
}

/** What the card of a piece of gear says, as the game groups it. */
export interface EquipmentCard {
  groups: Record<string, EquipmentStatRow[]>;
  /** By attribute. */
  values: Record<string, number | null>;
  price: number | null;
  type_label: string;
  thumbnail: string;
  /** What could not be worked out; it shows as "—". */
  missing: string[];
}

/** The numbers that only a gun has, and only with the game's data. */
export interface WeaponDetails {
  naming_factors: NamingFactors;
  native_naming_ready: boolean;
  /** In centimetres. */
  damage_radius: number | null;
  shot_cost: number | null;
  projectile_count: number | null;
  element_dps: number | null;
  /** In percent. */
  element_chance: number | null;
  element_text: string;
}

/** A number is null where it can't be worked out: nothing is guessed. */
export interface CardRecord extends Partial<WeaponDetails> {
  display_name: string;
  unique_name: string;
  licensed_prefix: string;
  stat_prefix: string;
  rarity: string;
  manufacturer: string;
  item_type: string;
  /** The same as `item_type`, for those who read items of the catalogs too; so is `damage_type`, of `element`. */
  type: string;
  character_class: string;
  category: string;
  element: string;
  damage_type: string;
  /** The red text, then the descriptions. */
  perk_lines: string[];
  red_text: string[];
  description_lines: string[];
  /** These three go side by side, one entry a part. */
  part_names: string[];
  part_keys: string[];
  part_roots: string[];
  /** The label of the item's table, such as "VLA_SM". */
  set: string;
  type_id: string;
  /** The text that the item's code holds. */
  human: string;
  level: number | null;
  dps: number | null;
  damage: number | null;
  accuracy: number | null;
  reload: number | null;
  fire_rate: number | null;
  magazine: number | null;
  crit: number | null;
  /** What a vendor pays for it. */
  value: number | null;
  stats_ok: boolean;
  stats_source: "none" | "offline_nexus_stats" | "partial_nexus" | "offline_native_equipment";
  /** What could not be worked out. */
  stats_blocked: string[];
  meta_ok: boolean;
  meta_source: "none" | "offline_nexus" | "offline_qeb";
  naming?: WeaponNamingStatus;
  name_status?: WeaponNamingStatus["status"];
  native_equipment?: EquipmentCard;
}

export const emptyCard = (): CardRecord => ({
  display_name: "",
  unique_name: "",
  licensed_prefix: "",
  stat_prefix: "",
  rarity: "",
  manufacturer: "",
  item_type: "",
  type: "",
  character_class: "",
  category: "Other",
  element: "",
  damage_type: "",
  perk_lines: [],
  red_text: [],
  description_lines: [],
  part_names: [],
  part_keys: [],
  part_roots: [],
  set: "",
  type_id: "",
  human: "",
  level: null,
  dps: null,
  damage: null,
  accuracy: null,
  reload: null,
  fire_rate: null,
  magazine: null,
  crit: null,
  value: null,
  stats_ok: false,
  stats_source: "none",
  stats_blocked: [],
  meta_ok: false,
  meta_source: "none",
});
