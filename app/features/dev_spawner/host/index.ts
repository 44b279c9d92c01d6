import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { devSpawnerFavoritesHandlers } from "./dev_spawner_favorites_store.ts";

export const devSpawner = ({ profile }: HostCore): HostFeature => ({
  handlers: [devSpawnerFavoritesHandlers(profile)],
});
