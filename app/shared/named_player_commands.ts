/**
 * The commands that the game carries out on its named player. The page names him first, and a phone's go out only while
 * he is the one whom it shows. All others go out as they are: without a row here, a command hits whoever is named.
 */

import type { ActionRequest } from "./bridge.ts";
import { recordOf, textOf } from "./loose_values.ts";

/** Whether the payload leaves it to the game whom it means. */
type IsLeftOpen = (payload: Record<string, unknown>) => boolean;

const always: IsLeftOpen = () => true;
const unlessNamed: IsLeftOpen = ({ target_player }) => !textOf(target_player);
/** To switch it off needs nobody. */
const unlessOff: IsLeftOpen = (payload) => payload.enabled !== false && unlessNamed(payload);
const unlessListed: IsLeftOpen = ({ party_indices }) =>
  !Array.isArray(party_indices) || !party_indices.length;
const ifSelected =
  (scope: string): IsLeftOpen =>
  (payload) =>
    payload[scope] === "selected" && unlessNamed(payload);

const each = (isLeftOpen: IsLeftOpen, ...actions: string[]) =>
  actions.map((action) => [action, isLeftOpen] as const);

/** With these, the page goes to whomever its user has chosen for boosts. */
export const boosts: readonly string[] = [
  "max_currency",
  "max_eridium",
  "max_player_level",
  "max_spec_level",
  "max_sdu",
  "set_level",
  "give_currency",
  "shiny_selected",
  "set_backpack_bank_selected",
  "fog_of_war_clear",
];

/** And with these, to whomever he has chosen for party actions. */
export const partyActions: readonly string[] = [
  "chaos_launch",
  "chaos_kill",
  "chaos_ffyl",
  "chaos_invert_look",
  "chaos_lock_look",
  "chaos_lock_move",
  "chaos_lock_both",
  "chaos_unlock",
  "chaos_empty_backpack",
  "chaos_undo_empty_backpack",
  "chaos_drop_backpack_targeted",
];

const commands: ReadonlyMap<string, IsLeftOpen> = new Map([
  ...each(
    always,
    ...boosts,
    ...partyActions,
    "kick_player",
    "give_serial_selected",
    "devperk_0",
    "devperk_1",
    "devperk_2",
    "devperk_4",
    "devperk_5",
    "devperk_6",
    "devperk_7",
    "debug_cam_to_target",
    "movement_teleport_to_slot",
    "movement_teleport_selected_to_me",
    "movement_teleport_me_to_selected",
  ),
  ...each(unlessListed, "max_all"),
  ...each(
    unlessNamed,
    "mayhem_boost",
    "load_character_late_join",
    "select_character_late_join",
    "repeat_last_drop",
    "movement_infinite_jump_selected_on",
    "movement_infinite_jump_selected_off",
    "movement_infinite_jump_toggle_selected",
  ),
  ...each(unlessOff, "set_drop_player_lock"),
  ...each(
    ifSelected("loot_scope"),
    "movement_pull_ground_loot",
    "movement_hide_ground_loot",
    "movement_delete_ground_items",
  ),
  ...each(ifSelected("target_scope"), "farming_lab", "mission_start", "mission_recover"),
]);

export const isForNamedPlayer = ({ action, payload }: Partial<ActionRequest>): boolean =>
  commands.get(textOf(action))?.(recordOf(payload)) ?? false;
