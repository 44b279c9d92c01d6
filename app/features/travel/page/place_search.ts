import { holdsWords } from "../../../shared/holds_words.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { TravelMap, TravelStation } from "../shared/places.ts";

const holds = (fields: readonly unknown[], search: string): boolean =>
  holdsWords(fields.map((field) => textOf(field)).join(" "), search);

export const findMaps = (maps: readonly TravelMap[], search: string): TravelMap[] =>
  maps.filter(({ display_name, map, map_key, mappath }) =>
    holds([display_name, map, map_key, mappath], search),
  );

/** Of one map, or of all where none is given. */
export const findStations = (
  stations: readonly TravelStation[],
  map: string,
  search: string,
): TravelStation[] =>
  stations.filter(
    ({ category, display_name, station, station_key, station_name, world }) =>
      (!map || textOf(world) === map) &&
      holds([category, display_name, station, station_key, station_name, world], search),
  );
