/** What an item's card says: texts of its own, and the numbers of gear with their labels. */

import { picture, type Row, shown, to } from "./notation.ts";

const text = (formattext: string): Row => ({
  structtype: "StringDisplayValue",
  formattext: shown(formattext),
});

/**
 * `more` is spread last: it adds fields such as a label or an icon, and would replace the group or
 * the value if it named them.
 */
const line = (group: string, statvalue: Row, more: Row = {}): Row => ({
  displaygroup: to("ui_stat_group", group),
  statvalue,
  ...more,
});

/**
 * The format's fields stand in the same row as the attribute, not in one nested below it. Without
 * a format, the row holds just the type and the attribute.
 */
const number = (attribute: string, format: Row = {}): Row => ({
  structtype: "NumericDisplayValue",
  attributedef: to("attribute", attribute),
  ...format,
});

/**
 * Needs an icon, and takes only the last part of its name: "rep_kit" ends up as
 * `ico_art_item_card_rep_kit`. The class mod has no icon here, so it calls `line` directly.
 */
const kind = (name: string, icon: string): Row =>
  line("TypeLine", text(name), {
    staticon: picture(`ico_ui_art_item_card_type/ico_art_item_card_${icon}`),
  });

/**
 * The keys are the names of the rows. The group decides what a row is on the card: in this table,
 * gear has its kind as "TypeLine" and its main number as "Headline", while "Primary" is used for
 * the shield's delay and the reload speed.
 */
export const cardTexts: Row = {
  thornwick_red: line("RedText", text("It was only ever pruned once.")),
  thornwick_text: line("Text", text("Brambles: kills leave thorns that burn whoever walks through them.")),

  type_shield: kind("Energy Shield", "energy_shield"),
  type_grenade: kind("Grenade", "grenade_tediore"),
  type_repair_kit: kind("Repair Kit", "rep_kit"),
  type_enhancement: kind("Enhancement", "enhancement"),
  type_class_mod: line("TypeLine", text("Siren Class Mod")),

  shield_capacity: line("Headline", number("shield_capacity"), { statlabel: text("Capacity") }),
  shield_delay: line(
    "Primary",
    number("shield_recharge_delay", { buseformattext: true, formattext: shown("$VALUE$s") }),
    {
      statlabel: text("Recharge Delay"),
      staticon: picture("ico_ui_art_item_stats/ico_ui_art_wpn_prmry_reload_time"),
    },
  ),
  grenade_damage: line("Headline", number("grenade_damage"), { statlabel: text("Damage") }),
  repair_kit_health: line("Headline", number("repair_kit_health_instant_value"), {
    statlabel: text("Health"),
  }),
  reload_speed: line(
    "Primary",
    number("reload_speed_bonus", {
      bdisplayaspercentage: true,
      bdisplayplussign: true,
      roundingmode: "RoundToInt",
      buseformattext: true,
      formattext: shown("$VALUE$ [secondary]Reload Speed[/secondary]"),
    }),
  ),
};

/**
 * The key `ember_vow` is also the name of the node in `skillTrees`, and the alias is its readable
 * form. Rename the key in both places, or the two no longer match.
 */
export const progressGraphs: Row = {
  siren_vows: { nodes: { pairs: [{ key: "ember_vow", value: { alias: "Ember Vow" } }] } },
};

/**
 * The trunk points to its graph by the row name `siren_vows`, which has to exist in
 * `progressGraphs`. The tree is as small as it can be while still showing a skill: one tier with
 * one node.
 */
export const skillTrees: Row = {
  siren: {
    vaulthuntername: "Siren",
    trunk: {
      progressgraph: to("progress_graph", "siren_vows"),
      tiers: [{ nodes: [{ name: "ember_vow", icon: picture("ico_ui_art_discovery/ico_misc_legendaries") }] }],
    },
  },
};
