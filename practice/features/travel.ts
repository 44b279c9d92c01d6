import type { Action, Feature } from "../feature.ts";
import { knownMaps, knownStations } from "./shipped_data.ts";

const start = () => ({
  /** Where the party is. */
  place: { map: "Brasshaven_P", station: "" },
});

type State = ReturnType<typeof start>;

const toStation: Action<State> = (state, { travel_station }) => {
  const found = knownStations().find(({ station }) => station === travel_station);
  if (!found) throw new Error(`There is no travel station "${travel_station}".`);
  const { world = "", station = "", display_name } = found;
  state.place = { map: world, station };
  return { message: `Travelling to ${display_name}.` };
};

export const travel = {
  start,

  actions: {
    travel_to_station: toStation,

    travel_to_map(state, { travel_map }) {
      const found = knownMaps().find(({ map }) => map === travel_map);
      if (!found) throw new Error(`There is no map "${travel_map}".`);
      state.place = { map: String(travel_map), station: "" };
      return { message: `Travelling to ${found.display_name}.` };
    },
  },
} satisfies Feature<State>;
