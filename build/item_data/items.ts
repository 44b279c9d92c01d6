/** The items that we made up, and their parts. */

import { gameClass, type Row, to } from "./notation.ts";
import { cardTexts, composition, nameRow, type Part, titlePart } from "./parts.ts";
import type { Rarity } from "./rarities.ts";

interface PartTable {
  id: number;
  /** The maker and the kind, or who can wear it. */
  label: string;
  /** Null where the parts are there for other items alone. */
  root: Row | null;
  /** In an item's text, a part is its place here, from 1. */
  parts: Part[];
}

/** A weapon's properties, by the game's names for them; the radius is in centimetres. */
type Fire = Record<"damage" | "firerate" | "reloadtime" | "magsize" | "accuracy", number> &
  Partial<Record<"projectiles" | "critbonus" | "radius", number>>;

type GunRow = [id: number, label: string, title: string, rarity: Rarity, fire: Fire];

const GRIP: Part = { key: "part_grip_02", row: { aspects: [{ parent: to("inv_aspect", "grip_damage") }] } };

const gun = ([id, label, title, rarity, fire]: GunRow, texts: Row[] = [], more: Part[] = []): PartTable => ({
  id,
  label,
  root: {
    basetype: to("inv", "base_weapon"),
    namingstrategydef: to("inv_name_strategy", "ns_weapon"),
    aspects: [
      {
        structtype: "BehaviorAspect",
        behavior: {
          behaviorclass: gameClass("FireBehavior"),
          ...Object.fromEntries(Object.entries(fire).map(([property, constant]) => [property, { constant }])),
        },
      },
    ],
  },
  parts: [
    composition(rarity, title),
    titlePart(`part_barrel_02_${title.toLowerCase()}`, title, texts),
    GRIP,
    ...more,
  ],
});

const gear = (id: number, label: string, uistats: string[], parts: Part[], root: Row = {}): PartTable => ({
  id,
  label,
  root: { basetype: to("inv", "base_gear"), uistats: uistats.map((name) => to("ui_stat", name)), ...root },
  parts,
});

// biome-ignore format: rows of a table
export const ITEMS: PartTable[] = [
  gun([3, "JAK_PS", "Larkwhistle", "common",
    { damage: 30, firerate: 4, reloadtime: 1.5, magsize: 12, accuracy: 0.875 }]),
  gun([5, "TOR_SG", "Fencepost", "uncommon",
    { damage: 8, firerate: 2, reloadtime: 3, magsize: 6, accuracy: 0.5, projectiles: 8 }]),
  gun([9, "DAD_AR", "Milestone", "rare",
    { damage: 16, firerate: 8, reloadtime: 2, magsize: 24, accuracy: 0.75 }]),
  gun([13, "VLA_SM", "Thornwick", "legendary",
    { damage: 20, firerate: 10, reloadtime: 2, magsize: 30, accuracy: 0.75 }],
    [cardTexts("thornwick_red", "thornwick_text")],
    [{ key: "part_mag_02_tor", row: { addtags: ["tor_mag"] } }, { key: "part_ele_fire", row: {} }]),
  gun([15, "ORD_SR", "Longtide", "epic",
    { damage: 80, firerate: 1, reloadtime: 4, magsize: 4, accuracy: 1, critbonus: 0.25 }]),
  gun([24, "MAL_HW", "Sunspill", "pearlescent",
    { damage: 200, firerate: 0.5, reloadtime: 4, magsize: 3, accuracy: 0.5, radius: 300 }]),

  gear(501, "TED_SHIELD", ["type_shield", "shield_capacity", "shield_delay"],
    [composition("rare"), titlePart("part_body_a", "Hedgehold"), { key: "part_augment_moss", row: nameRow("moss") }],
    { class: gameClass("Shield") }),
  gear(502, "TOR_GRENADE_GADGET", ["type_grenade", "grenade_damage"],
    [composition("uncommon"), titlePart("part_body_a", "Jam Jar")]),
  gear(503, "TED_REPAIR_KIT", ["type_repair_kit", "repair_kit_health"],
    [composition("common"), titlePart("part_body_a", "Second Kettle")]),
  gear(504, "JAK_ENHANCEMENT", ["type_enhancement", "reload_speed"],
    [composition("epic"), { key: "part_body_a", row: {} }, { key: "part_core_jak_kindling", row: {} }]),
  gear(505, "classmod_siren", ["type_class_mod"],
    [composition("rare"), titlePart("part_body_a", "Vowkeeper"), { key: "leg_body_01", row: nameRow("body01", {
      structtype: "ClassModPassivesAspect",
      passives: [{ progressgraph: to("progress_graph", "siren_vows"), nodename: "ember_vow" }],
      points: 2,
    }) }]),

  { id: 506, label: "Armor_Shield", root: null, parts: [{ key: "part_augment_plate", row: nameRow("plate") }] },
];
