import type { Action, Feature } from "../feature.ts";

const start = () => ({
  cxp: { enabled: false, multiplier: 1000 },
  instant_drops: { enabled: false },
  instant_holds: { enabled: false },
  third_person: { enabled: false, hooks: true },
});

type State = ReturnType<typeof start>;

const toggle =
  (mod: keyof State, name: string): Action<State> =>
  (state) => {
    const enabled = !state[mod].enabled;
    state[mod].enabled = enabled;
    return { message: `${name} is ${enabled ? "on" : "off"}.`, [mod]: state[mod] };
  };

export const liveMods = {
  start,

  status: ({ cxp, instant_drops, instant_holds, third_person }) => ({
    cxp,
    instant_drops,
    instant_holds,
    third_person,
  }),

  actions: {
    cxp_toggle(state, payload, now) {
      const multiplier = Number(payload.multiplier);
      if (!(multiplier >= 1)) throw new Error("Combat XP needs a multiplier from 1.");
      state.cxp.multiplier = multiplier;
      return toggle("cxp", "Combat XP")(state, payload, now);
    },
    instant_drops_toggle: toggle("instant_drops", "Instant Drops"),
    instant_holds_toggle: toggle("instant_holds", "Instant Holds"),
    third_person_toggle: toggle("third_person", "Third Person"),
  },
} satisfies Feature<State>;
