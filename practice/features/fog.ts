import type { Action, Feature } from "../feature.ts";
import { type Job, progressOf } from "./job.ts";
import { type PartyState, playersIn } from "./party.ts";

const MATERIALS = 12;

const start = () => ({
  /** Enabled, it hides the fog that lies over the map. */
  fog_of_war: { enabled: false, materials: 0 },
  /** A step uncovers the map of one player. */
  party_reveal: null as Job | null,
});

type State = PartyState & ReturnType<typeof start>;

const hideFog =
  (next: (before: boolean) => boolean): Action<State> =>
  (state) => {
    const enabled = next(state.fog_of_war.enabled);
    state.fog_of_war = { enabled, materials: enabled ? MATERIALS : 0 };
    return { message: `The fog is ${enabled ? "hidden" : "shown"}.`, fog_of_war: state.fog_of_war };
  };

export const fog = {
  start,

  status: ({ fog_of_war }) => ({ fog_of_war }),

  actions: {
    fog_of_war_on: hideFog(() => true),
    fog_of_war_off: hideFog(() => false),
    fog_of_war_toggle: hideFog((before) => !before),
    fog_of_war_clear: () => ({ message: "The map is uncovered." }),

    party_reveal_start(state, _payload, now) {
      const { party_reveal: running } = state;
      if (running && progressOf(running, now).active) throw new Error("The map is being revealed already.");
      const guests = playersIn(state, "nonhost");
      state.party_reveal = { steps: guests.length, startsAt: now };
      return { message: `Revealing the map to ${guests.map(({ name }) => name).join(", ")}.` };
    },
    party_reveal_abort(state, _payload, now) {
      const { party_reveal: running } = state;
      if (!running || !progressOf(running, now).active) throw new Error("The map is not being revealed.");
      state.party_reveal = null;
      return { message: "The map is no longer being revealed." };
    },
  },
} satisfies Feature<State>;
