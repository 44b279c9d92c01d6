/*
 * Answers commands for which a message is enough, and changes nothing in the state. Three lists of
 * names are turned into one table of actions. The first list is answered at once; the other two go
 * through playersIn, so they name the player concerned and fail when there is none.
 */
import type { Action, Feature } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

/** Commands that leave no trace in what the game tells. */
const FOR_THE_SESSION = [
  "chaos_drop_backpack",
  "drop_all_shinies",
  "shiny_all",
  "shiny_nonhost",
  "rewards_open_everyone",
  "open_golden_chest",
  "close_golden_chest",
  "spawn_golden_chest",
  "spawn_black_market",
  "black_market_clear_cooldown",
  "black_market_status",
  ...[1, 2, 3, 4, 5, 6, 7].map((tier) => `uvh_boost_tier_${tier}`),
  "uvh_boost_all",
  "uvh_boost_status",
  "uvh_boost_resume",
  "uvh_boost_cancel",
  "mayhem_boost",
  "devperk_3",
  "reset_skills",
  "select_character_late_join",
  "open_firmware_transfer",
  "reset_gravity_default",
  "open_bank",
];

const FOR_THE_NAMED_PLAYER = [
  "max_sdu",
  "shiny_selected",
  "chaos_launch",
  "chaos_drop_backpack_targeted",
  "chaos_ffyl",
  "chaos_kill",
  "chaos_invert_look",
  "chaos_lock_look",
  "chaos_lock_move",
  "chaos_lock_both",
  "chaos_unlock",
];

/** Where nobody is named, the game takes the host. */
const FOR_THE_NAMED_PLAYER_IF_ANY = ["devperk_0", "devperk_4", "devperk_5", "devperk_6", "devperk_7"];

const done: Action<PartyState> = () => ({ message: "Done." });

/**
 * The scope is worked out at the time of the call, so one shared action follows whatever selection
 * the state holds by then. No target is passed on, which makes "selected" mean the stored
 * selection.
 */
const doneFor =
  (scopeOf: (state: PartyState) => string): Action<PartyState> =>
  (state) => {
    const names = playersIn(state, scopeOf(state)).map(({ name }) => name);
    return { message: `Done for ${names.join(", ")}.` };
  };

const doneForNamed = doneFor(() => "selected");
/**
 * A stored name that is no longer in the party still gives "selected", so the command is refused
 * instead of falling on the host.
 */
const doneForNamedIfAny = doneFor(({ selected_player }) => (selected_player ? "selected" : "local"));

export const plainCommands = {
  actions: Object.fromEntries([
    ...FOR_THE_SESSION.map((action) => [action, done]),
    ...FOR_THE_NAMED_PLAYER.map((action) => [action, doneForNamed]),
    ...FOR_THE_NAMED_PLAYER_IF_ANY.map((action) => [action, doneForNamedIfAny]),
  ]),
} satisfies Feature<PartyState>;
