import { getValue } from "../../../page/controls/fields.ts";
import { setLine, setTexts } from "../../../page/controls/lines.ts";
import { type ListRow, setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf, recordsOf, searchTextOf, textOf } from "../../../shared/loose_values.ts";
import { loadResourceJson } from "../../data_catalogs/page/index.ts";
import type { TravelMap, TravelStation } from "../shared/places.ts";
import {
  chosenMap,
  chosenStation,
  mapLabel,
  mapOf,
  stationLabel,
  stationOf,
  travelMapList,
  travelState,
  travelStationList,
} from "./places.ts";

const {
  travelMapSearch,
  travelMapSummary,
  travelStationSearch,
  travelStationSummary,
  travelShowAllStations,
  travelTitle,
  travelFacts,
} = elementGroup({
  travelMapSearch: "input",
  travelMapSummary: "p",
  travelStationSearch: "input",
  travelStationSummary: "p",
  travelShowAllStations: "input",
  travelTitle: "h2?",
  travelFacts: "span?",
});

/** Nobody reads further; a search finds the others. */
const MOST_MAPS = 250;
const MOST_STATIONS = 350;

/** Never fails: what went wrong stands where the lists would be. */
export async function loadTravelResources(): Promise<void> {
  try {
    const { maps } = recordOf(await loadResourceJson("travelmaps_flat.json"));
    const { stations } = recordOf(await loadResourceJson("travelstations.json"));
    Object.assign(travelState, { travelMaps: recordsOf(maps), travelStations: recordsOf(stations) });
  } catch (error) {
    setLine(travelMapSummary, `Travel resources failed to load: ${messageOf(error)}`, "bad");
    return setLine(travelStationSummary, "Travel stations unavailable.", "bad");
  }
  renderMaps();
}

/** Gives what is chosen now: the first row, where the list no longer has what was. */
function fill(list: HTMLSelectElement, rows: readonly ListRow[], chosen: string): string {
  setRows(list, rows);
  list.value = chosen;
  if (list.selectedIndex < 0 && rows.length) list.selectedIndex = 0;
  return rows.length ? list.value : chosen;
}

/** The list may not show it now. */
const selectedText = (id: string): string => `| selected: ${id || "none"}`;

function renderMaps(): void {
  const { travelMaps: maps } = travelState;
  const found = findMaps(maps, getValue(travelMapSearch));
  const rows = found.slice(0, MOST_MAPS).map((map) => ({ value: textOf(map.map), text: mapLabel(map) }));
  travelState.selectedMap = fill(travelMapList, rows, travelState.selectedMap);
  const texts = [`${found.length} shown / ${maps.length} maps`, selectedText(travelState.selectedMap)];
  setTexts(travelMapSummary, texts, found.length ? "" : "warning");
  renderStations();
}

function renderStations(): void {
  const { travelStations: stations, selectedMap } = travelState;
  const map = travelShowAllStations.checked ? "" : selectedMap;
  const words = getValue(travelStationSearch);
  const here = findStations(stations, selectedMap, words);
  const everywhere = findStations(stations, "", words);
  // The first row is chosen until the player chooses another one: it has to be on his map.
  const found = map ? here : [...new Set([...here, ...everywhere])];
  const rows = found.slice(0, MOST_STATIONS).map((station) => {
    const value = textOf(station.station);
    return { value, text: stationLabel(station), note: value, hint: value };
  });
  travelState.selectedStation = fill(travelStationList, rows, travelState.selectedStation);
  tellPlace();
  const scope = map ? mapLabel(mapOf(map) ?? { map }) : "all maps";
  const elsewhere = found.length ? 0 : everywhere.length;
  const text = elsewhere
    ? `None on this map. “Show all travel stations” has ${elsewhere}.`
    : `${found.length} shown for ${scope}`;
  const texts = [text, selectedText(travelState.selectedStation)];
  setTexts(travelStationSummary, texts, found.length ? "" : "warning");
}

/** Where the golden button leads. */
function tellPlace(): void {
  const station = stationOf(chosenStation());
  const map = mapOf(textOf(station?.world) || chosenMap());
  setLine(travelTitle, textOf(station?.display_name, station?.station_name) || (map ? mapLabel(map) : ""));
  setLine(
    travelFacts,
    station && map ? [mapLabel(map), textOf(station.category)].filter(Boolean).join(" · ") : "",
  );
}

export function wirePlaceLists(): void {
  travelMapSearch.addEventListener("input", renderMaps);
  travelStationSearch.addEventListener("input", renderStations);
  travelShowAllStations.addEventListener("change", renderStations);
  travelMapList.addEventListener("change", () => {
    // The station that was chosen before is on another map.
    Object.assign(travelState, { selectedMap: travelMapList.value, selectedStation: "" });
    renderMaps();
  });
  travelStationList.addEventListener("change", () => {
    travelState.selectedStation = travelStationList.value;
    renderStations();
  });
}

const holds = (fields: readonly unknown[], search: string): boolean =>
  searchTextOf(...fields).includes(search.toLowerCase());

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
