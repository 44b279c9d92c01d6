/*
 * Changes how players move, how fast time runs and what lies on the ground, and tells of it in a
 * message. Many actions come from small builders such as move, flip and toggleFlight, which take
 * what differs and return the action. Settings of players are kept by name, so a command first
 * asks playersIn who is meant and then writes for those names. Numbers from the payload pass
 * through numberIn before they are stored.
 */
import type { Action, Feature, Payload, Setup } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

/** The game's own values, as far as a command changes them. */
const DEFAULTS = {
  movement_speed_scale: 1,
  movement_walk_speed: 600,
  movement_jump_height: 198,
  movement_gravity_scale: 1,
  movement_step_height: 45,
  movement_floor_angle: 44.8,
  movement_glide_speed: 1200,
  movement_dash_speed: 2500,
};

type Movement = typeof DEFAULTS;

interface GroundItem {
  /** The player beside whom it lies, and how far off, in metres. */
  near: string;
  distance: number;
  hidden: boolean;
  /** The item pool that it comes from, where a command has dropped it. */
  pool?: string;
}

export interface GroundLoot {
  ground_loot: GroundItem[];
}

/**
 * Nobody has settings of his own at first. Three items lie beside each player, so a party of two
 * starts with six.
 */
const start = ({ party }: Setup) => ({
  /** By player's name; who is not in it moves as the game has it. */
  movement: new Map<string, Movement>(),
  fly_speeds: new Map<string, number>(),
  /** By player's name, how he flies. */
  flight: new Map<string, string>(),
  /** The names of those who have it. */
  infinite_jump: new Set<string>(),
  time_dilation: 1,
  /** What is switched on, by its name. */
  movement_switches: new Set<string>(),
  ground_loot: party.flatMap((near) =>
    [20, 120, 400].map((distance): GroundItem => ({ near, distance, hidden: false })),
  ),
});

type State = PartyState & ReturnType<typeof start>;

const namesIn = (state: State, scope: unknown, target?: unknown): string[] =>
  playersIn(state, scope, target).map(({ name }) => name);

const selectedName = (state: State) => namesIn(state, "selected").join();

/**
 * A missing or negative value and text that is no number all fail the comparison, as NaN is never
 * at least 0; zero passes. The text "2.5" comes back as the number 2.5.
 */
function numberIn(payload: Payload, field: string): number {
  const number = Number(payload[field] ?? Number.NaN);
  if (!(number >= 0)) throw new Error(`This needs a number as ${field}.`);
  return number;
}

/**
 * Gives an action that stores the values sent, with those in `changes` put over them. The fast
 * preset thus sets the speed scale to 2 and leaves the other values as they were sent.
 */
const move =
  (changes: Partial<Movement> = {}): Action<State> =>
  (state, payload) => {
    const names = namesIn(state, payload.movement_scope);
    // Each field has to be sent, even for a reset. They are read before the first player is
    // written, so a bad number changes nobody.
    const sent = Object.keys(DEFAULTS).map((field) => [field, numberIn(payload, field)]);
    const movement: Movement = { ...Object.fromEntries(sent), ...changes };
    // The names share one object; a later command puts a new one in its place rather than changing
    // this one.
    for (const name of names) state.movement.set(name, movement);
    return { message: `Movement set for ${names.join(", ")}.` };
  };

const jumpEndlessly =
  (
    namesOf: (state: State, payload: Payload) => string[],
    next: (before: boolean) => boolean,
  ): Action<State> =>
  (state, payload) => {
    const names = namesOf(state, payload);
    // One player without it makes it count as off: if Alice has it and Bob does not, a toggle
    // gives it to both, and the next one takes it from both.
    const enabled = next(names.every((name) => state.infinite_jump.has(name)));
    for (const name of names) state.infinite_jump[enabled ? "add" : "delete"](name);
    return { message: `Infinite jump ${enabled ? "on" : "off"} for ${names.join(", ")}.`, enabled };
  };

const named = (state: State, { target_player }: Payload) => namesIn(state, "selected", target_player);

const setTime =
  (factorOf: (payload: Payload) => number): Action<State> =>
  (state, payload) => {
    state.time_dilation = factorOf(payload);
    return { message: `Time runs at ${state.time_dilation}×.` };
  };

const flip =
  (name: string): Action<State> =>
  ({ movement_switches: switches }) => {
    // The delete call both switches off and tells whether it was on; when there was nothing to
    // delete, the name is added.
    const isOn = !switches.delete(name);
    if (isOn) switches.add(name);
    return { message: `${name} is ${isOn ? "on" : "off"}.` };
  };

const setFlySpeed: Action<State> = (state, payload) => {
  const names = namesIn(state, payload.movement_scope);
  const speed = numberIn(payload, "fly_speed");
  for (const name of names) state.fly_speeds.set(name, speed);
  return { message: `Flying at ${speed}: ${names.join(", ")}.` };
};

const toggleFlight =
  (way: string): Action<State> =>
  (state, payload, now) => {
    // The speed is stored whether the flight goes on or off. A bad speed throws here, before any
    // flight has changed.
    setFlySpeed(state, payload, now);
    const names = namesIn(state, payload.movement_scope);
    // A player has one way of flying at a time. With both on Noclip, a toggle of Force fly moves
    // both over to it; a second toggle ends their flight.
    const isOn = !names.every((name) => state.flight.get(name) === way);
    for (const name of names) {
      if (isOn) state.flight.set(name, way);
      else state.flight.delete(name);
    }
    return { message: `${way} is ${isOn ? "on" : "off"} for ${names.join(", ")}.` };
  };

/** Finds the items that are meant; `change` gives those that still lie there, as they lie now. */
const forGroundLoot =
  (done: string, change: (item: GroundItem, host: string) => GroundItem[]): Action<State> =>
  (state, payload) => {
    const { loot_scope, loot_unlimited, target_player } = payload;
    const names = namesIn(state, loot_scope, target_player);
    const radius = loot_unlimited === true ? Number.POSITIVE_INFINITY : numberIn(payload, "loot_radius_m");
    const [host = ""] = namesIn(state, "local");
    // A radius of 150 reaches the items at 20 and 120 but not the one at 400. Without a limit the
    // names no longer count either, so items beside anybody are meant.
    const isMeant = ({ near, distance, hidden }: GroundItem) =>
      !hidden && distance <= radius && (loot_unlimited === true || names.includes(near));
    // Counted before the list is replaced, since hidden or deleted items would not match
    // afterwards.
    const count = state.ground_loot.filter(isMeant).length;
    state.ground_loot = state.ground_loot.flatMap((item) => (isMeant(item) ? change(item, host) : [item]));
    return { message: `${count} item(s) ${done}.` };
  };

export const movement = {
  start,

  status({ players, host_player_index, infinite_jump }) {
    // While a map loads, nobody is there.
    const host = players.find(({ index }) => index === host_player_index)?.name ?? "";
    return { infinite_jump: { enabled_local: infinite_jump.has(host), count: infinite_jump.size } };
  },

  actions: {
    movement_apply_all: move(),
    movement_reset_all: move(DEFAULTS),
    movement_preset_fast: move({ movement_speed_scale: 2 }),
    movement_preset_veryfast: move({ movement_speed_scale: 4 }),
    movement_preset_moon: move({ movement_gravity_scale: 0.2, movement_jump_height: 600 }),
    movement_preset_wallwalk: move({ movement_floor_angle: 89.9, movement_step_height: 400 }),
    movement_preset_fastglide: move({ movement_glide_speed: 5000 }),

    movement_infinite_jump_toggle: jumpEndlessly(
      (state, { movement_scope }) => namesIn(state, movement_scope),
      (before) => !before,
    ),
    movement_infinite_jump_toggle_selected: jumpEndlessly(named, (before) => !before),
    movement_infinite_jump_selected_on: jumpEndlessly(named, () => true),
    movement_infinite_jump_selected_off: jumpEndlessly(named, () => false),

    movement_set_time: setTime((payload) => numberIn(payload, "movement_time_dilation")),
    movement_reset_time: setTime(() => 1),
    movement_players_only: flip("Players only"),
    movement_toggle_no_target: flip("No target"),
    movement_super_dash_toggle: flip("The dash hotkey"),
    movement_super_dash: () => ({ message: "Dashed." }),
    movement_zero_vault: () => ({ message: "Vaulting has no cooldown." }),
    movement_toggle_noclip: toggleFlight("Noclip"),
    movement_toggle_force_fly: toggleFlight("Force fly"),
    movement_apply_fly_speed: setFlySpeed,

    movement_teleport_to_slot(state, { slot }) {
      // Compared strictly, so the slot has to be a number. The message counts from one: index 2 is
      // called slot 3.
      const other = state.players.find(({ index }) => index === slot);
      if (!other) throw new Error(`Nobody is in slot ${Number(slot) + 1}.`);
      return { message: `${selectedName(state)} is beside ${other.name}.` };
    },
    movement_teleport_selected_to_me: (state) => ({ message: `${selectedName(state)} is beside you.` }),
    movement_teleport_me_to_selected: (state) => ({ message: `You are beside ${selectedName(state)}.` }),
    movement_teleport_all_to_me: (state) => ({
      message: `${namesIn(state, "nonhost").join(", ")} are beside you.`,
    }),

    movement_pull_ground_loot: forGroundLoot("pulled to you", (item, host) => [
      { ...item, near: host, distance: 0 },
    ]),
    movement_hide_ground_loot: forGroundLoot("hidden", (item) => [{ ...item, hidden: true }]),
    movement_delete_ground_items: forGroundLoot("deleted", () => []),
  },
} satisfies Feature<State>;
