import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { travelFavoritesHandlers } from "./travel_favorites_store.ts";

export const travel = ({ profile }: HostCore): HostFeature => ({
  handlers: [travelFavoritesHandlers(profile)],
});
