import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { FAVORITES_FILENAME, travelFavoritesHandlers } from "./travel_favorites_store.ts";

export const travel = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "travelFavorites", label: "Travel Favorites", fileName: FAVORITES_FILENAME }],
  handlers: [travelFavoritesHandlers(profile)],
});
