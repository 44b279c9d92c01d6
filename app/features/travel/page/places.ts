/** The maps and stations of the game, and which of them are chosen. The Quick Menu's pins need it early. */

import { getValue } from "../../../page/controls/fields.ts";
import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { TravelMap, TravelStation } from "../shared/places.ts";

export const { travelMapList, travelStationList } = elementGroup({
  travelMapList: "select",
  travelStationList: "select",
});

export const travelState = stateSlice({
  travelMaps: [] as TravelMap[],
  travelStations: [] as TravelStation[],
  /** By their ids: chosen last. A search that finds nothing leaves them, and the lines below the lists tell them. */
  selectedMap: "",
  selectedStation: "",
});

export const chosenMap = (): string => travelState.selectedMap || getValue(travelMapList);
export const chosenStation = (): string => travelState.selectedStation || getValue(travelStationList);

export const mapOf = (id: string): TravelMap | undefined =>
  travelState.travelMaps.find(({ map }) => textOf(map) === id);
export const stationOf = (id: string): TravelStation | undefined =>
  travelState.travelStations.find(({ station }) => textOf(station) === id);

export const mapLabel = ({ display_name, map }: TravelMap): string =>
  textOf(display_name, map) || "Unknown map";

export const stationLabel = ({ category, display_name, station_name, station }: TravelStation): string =>
  `[${textOf(category) || "Station"}] ${textOf(display_name, station_name, station) || "Unknown station"}`;
