/** What a phone may ask from afar, and what it is told of the game. */

import { recordOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";

/** The game's commands that the phone's own pages use. Through the desktop tools it reaches all others as well. */
const ACTIONS: ReadonlySet<string> = new Set(
  `
  afk_lobby_start afk_lobby_stop shift_overlay_control
  set_target_player refresh_players
  max_all max_currency max_eridium max_player_level max_spec_level max_sdu give_currency set_level
  give_serial_selected give_serial_all give_serial_nonhost repeat_last_drop
  set_backpack_bank_selected set_backpack_bank_all shiny_selected shiny_all shiny_nonhost drop_all_shinies
  read_inventory read_equipped_serials read_backpack_serials
  movement_apply_all movement_jorl_super_dash movement_jorl_super_dash_toggle movement_delete_ground_items
  movement_hide_ground_loot movement_pull_ground_loot movement_infinite_jump_all_off movement_infinite_jump_all_on
  movement_infinite_jump_selected_off movement_infinite_jump_selected_on movement_infinite_jump_toggle_selected
  movement_players_only movement_preset_fast movement_preset_fastglide movement_preset_moon movement_preset_veryfast
  movement_preset_wallwalk movement_reset_all movement_reset_time movement_set_time movement_super_dash
  movement_super_dash_toggle movement_teleport_to_slot movement_toggle_no_target movement_toggle_noclip
  movement_zero_vault
  rarity_apply rarity_only_legendary rarity_only_pearlescent rarity_reset
  cxp_toggle instant_drops_toggle instant_holds_toggle third_person_toggle
  open_bank open_golden_chest close_golden_chest spawn_golden_chest spawn_black_market black_market_status
  black_market_clear_cooldown open_firmware_transfer reset_skills
  teleport_debug_cam toggle_debug_cam
  travel_to_map travel_to_station spawn_itempool
  location_bookmark_list location_bookmark_save location_bookmark_go location_bookmark_delete
  uvh_boost_all uvh_boost_cancel uvh_boost_status uvh_boost_resume uvh_boost_tier_1 uvh_boost_tier_2 uvh_boost_tier_3
  uvh_boost_tier_4 uvh_boost_tier_5 uvh_boost_tier_6 uvh_boost_tier_7
  challenge_catalog_list complete_challenges complete_challenges_all complete_challenges_cancel
  complete_challenges_status
  quick_menu_get_layout quick_menu_assign_slot quick_menu_clear_page quick_menu_set_layout
  hoard_clear hoard_set_plan hoard_start hoard_status hoard_stop
  devperk_0 devperk_1 devperk_2 devperk_3 devperk_4 devperk_5 devperk_6 devperk_7
  dev_spawner_activate_last dev_spawner_barrel_logo dev_spawner_cache dev_spawner_cache_status dev_spawner_clear
  dev_spawner_logo_options dev_spawner_lostloot dev_spawner_probeai dev_spawner_scriptdump dev_spawner_spawn
  dev_spawner_spawnai dev_spawner_spawnerdiag dev_spawner_status dev_spawner_targets
  `
    .trim()
    .split(/\s+/),
);

export const UNSUPPORTED = "This command is not supported by the remote phone controller";

const SHIFT_MODES: readonly unknown[] = [
  "open",
  "close",
  "background_start",
  "background_stop",
  "background_show",
  "background_status",
];

const STATUS_FIELDS = [
  "ok",
  "name",
  "started",
  "message",
  "players",
  "selected_player",
  "selected_player_index",
  "host_player_index",
  "player_readback",
  "game_parameters",
  "afk_lobby",
  "serial_delivery",
  "challenge_bulk",
  "itempool_bulk",
  "uvh_boost",
  "rarity_weights",
  "rarity_revision",
  "cxp",
  "instant_drops",
  "instant_holds",
  "third_person",
  "location_bookmarks",
];

/** What the phone shows of the game's status; the rest, of which there is much, stays here. */
export function phoneStatus(status: unknown): Record<string, unknown> {
  const all = recordOf(status);
  const shown = STATUS_FIELDS.filter((name) => Object.hasOwn(all, name)).map((name) => [name, all[name]]);
  return { remote_commands_supported: true, ...Object.fromEntries(shown) };
}

/** The command in what the phone has sent; fails for all that its own pages never send. */
export function vetAction(sent: unknown): { action: string; payload: Record<string, unknown> } {
  const { action, payload: given } = recordOf(sent);
  if (typeof action !== "string" || !ACTIONS.has(action)) {
    throw new Error(UNSUPPORTED);
  }
  const payload = given || {};
  if (!isRecord(payload)) throw new Error("Invalid command payload");
  if (action === "shift_overlay_control" && !SHIFT_MODES.includes(payload.mode)) {
    throw new Error("Unsupported SHiFT command");
  }
  return { action, payload };
}
