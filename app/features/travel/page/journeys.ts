/** The commands that take the party elsewhere. */

import { type PressedCommand, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { reviewAnswers } from "../../../page/actions/answers.ts";
import {
  type Command,
  isUnanswered,
  type Route,
  refuse,
  sentWith,
  toGame,
} from "../../../page/actions/command.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { gameFound } from "../../../page/game/status.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { TravelFavorite } from "../shared/travel_favorites.ts";
import { chosenMap, chosenStation, mapLabel, mapOf, stationLabel, stationOf } from "./places.ts";

/** Until the map begins to load, the game still answers. */
const DEPARTURE_MS = 3000;

/** What the player has clicked last, until the party is there. */
let last: Command | undefined;

const placeOf = (command: Command): string => Object.values(sentWith(command)).join();

const travelOnce: Route = async (command) => {
  const before = last;
  // Whoever clicks again while the map still loads means the same journey.
  if (before && placeOf(before) === placeOf(command)) {
    return refuse(command, () => (last === before ? "You are already on your way there." : ""));
  }
  last = command;
  const arrive = () => {
    if (last === command) last = undefined;
    reviewAnswers();
  };
  const withdrawn = () => (last === command ? "" : "Not sent: you have chosen another place since.");
  const result = await toGame({ ...command, withdrawn });
  // The map that it loads may have kept the game from answering.
  const isUnderWay = actionSucceeded(result) || isUnanswered(result);
  // A click from the game's silence has its turn with the same status, and comes before the arrival.
  if (isUnderWay) setTimeout(() => gameFound().then(() => setTimeout(arrive)), DEPARTURE_MS);
  else arrive();
  return result;
};

/** To a map or to a station: the same for buttons, favorites and pins. */
export const journey = (kind: TravelFavorite["kind"], place: () => string): PressedCommand => ({
  action: `travel_to_${kind}`,
  payload: () => ({ [`travel_${kind}`]: place() }),
  route: travelOnce,
});

export function wireJourneys(): void {
  wireActionButtons([
    {
      ...journey("map", chosenMap),
      button: "#travelMapBtn",
      problem: () => (chosenMap() ? "" : "Select a map first."),
      pin({ travel_map }) {
        const id = textOf(travel_map);
        const map = mapOf(id);
        return map ? mapLabel(map) : id || "Travel Map";
      },
    },
    {
      ...journey("station", chosenStation),
      button: "#travelStationBtn",
      problem: () => (chosenStation() ? "" : "Select a travel station first."),
      pin({ travel_station }) {
        const id = textOf(travel_station);
        const station = stationOf(id);
        return station ? stationLabel(station) : id || "Travel Station";
      },
    },
    { ...journey("station", () => "Tuba_P.BossFightExit"), button: "#travelPresetTubaBtn" },
    {
      ...journey("station", () => "Bespoke_VisionQuest.LT_DGN_VisionQuest_Start"),
      button: "#travelPresetDevMapBtn",
    },
  ]);
}
