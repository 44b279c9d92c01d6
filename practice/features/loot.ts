import type { Action, Feature, Payload } from "../feature.ts";

const RARITIES = ["common", "uncommon", "rare", "epic", "legendary", "pearlescent"];

const start = () => ({
  /** By rarity, 1 being the game's own rate. */
  rarity_weights: Object.fromEntries(RARITIES.map((rarity) => [rarity, 1])),
  rarity_revision: 1,
  drop_rate: { active: false, conflict: false, last_error: "" },
});

type State = ReturnType<typeof start>;

const setWeights =
  (percentOf: (rarity: string, payload: Payload) => unknown): Action<State> =>
  (state, payload) => {
    const weights = RARITIES.map((rarity) => [rarity, Number(percentOf(rarity, payload)) / 100] as const);
    if (!weights.every(([, weight]) => weight >= 0 && weight <= 1)) {
      throw new Error("Each rarity needs a percentage from 0 to 100.");
    }
    state.rarity_weights = Object.fromEntries(weights);
    state.rarity_revision += 1;
    return { message: "Rarity weights set." };
  };

const only = (chosen: string) => setWeights((rarity) => (rarity === chosen ? 100 : 0));

const setDropRate =
  (active: boolean): Action<State> =>
  (state) => {
    state.drop_rate = { active, conflict: false, last_error: "" };
    return { message: `100% drop rate is ${active ? "on" : "off"}.` };
  };

export const loot = {
  start,

  status: ({ rarity_weights, rarity_revision, drop_rate }) => ({
    rarity_weights,
    rarity_revision,
    drop_rate,
  }),

  actions: {
    rarity_apply: setWeights((rarity, payload) => payload[`rarity_${rarity}_percent`]),
    rarity_reset: setWeights(() => 100),
    rarity_only_legendary: only("legendary"),
    rarity_only_pearlescent: only("pearlescent"),
    drop_rate_on: setDropRate(true),
    drop_rate_off: setDropRate(false),
  },
} satisfies Feature<State>;
