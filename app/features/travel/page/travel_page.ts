import type { PageFeature } from "../../../page/page_feature.ts";
import { loadTravelResources, wirePlaceLists } from "./place_lists.ts";
import { loadTravelFavorites, wireTravelFavorites } from "./travel_favorites.ts";

/** The maps, stations and favorites, once the player wants to travel. */
export const travelPage: PageFeature = {
  name: "travel page",
  wire() {
    wirePlaceLists();
    wireTravelFavorites();
  },
  // The favorites show the maps' names.
  load: () => loadTravelResources().then(loadTravelFavorites),
};
