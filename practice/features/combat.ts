import type { Feature, Payload } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const DEFAULTS = {
  damage_dealt: 1,
  damage_taken: 1,
  ammo_regen: 0,
  repair_kit_max: 3,
  repair_kit_cooldown: 20,
};

type Tuning = typeof DEFAULTS;

const start = () => ({
  /** By player's name. */
  combat_tuning: new Map<string, Tuning>(),
  last_combat_tuning: null as Tuning | null,
});

type State = PartyState & ReturnType<typeof start>;

function tune(state: State, scope: unknown, tuning: Tuning) {
  const names = playersIn(state, scope).map(({ name }) => name);
  for (const name of names) state.combat_tuning.set(name, tuning);
  return { message: `Combat settings written for ${names.join(", ")}.`, settings: tuning };
}

function readTuning(payload: Payload): Tuning {
  const entries = Object.keys(DEFAULTS).map((field) => [field, Number(payload[field])] as const);
  if (!entries.every(([, value]) => value >= 0)) throw new Error("Each combat setting needs a number.");
  return Object.fromEntries(entries) as Tuning;
}

export const combat = {
  start,

  actions: {
    combat_tuning_apply(state, payload) {
      const tuning = readTuning(payload);
      const reply = tune(state, payload.scope, tuning);
      state.last_combat_tuning = tuning;
      return reply;
    },

    combat_tuning_reapply(state) {
      if (!state.last_combat_tuning) throw new Error("No combat settings were applied yet.");
      return tune(state, "local", state.last_combat_tuning);
    },

    combat_tuning_reset: (state, { scope }) => tune(state, scope, DEFAULTS),
  },
} satisfies Feature<State>;
