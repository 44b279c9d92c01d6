import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { devSpawnerFavoritesHandlers, FAVORITES_FILENAME } from "./dev_spawner_favorites_store.ts";

export const devSpawner = ({ profile }: HostCore): HostFeature => ({
  userFiles: [{ key: "devSpawnerFavorites", label: "Dev Spawner Favorites", fileName: FAVORITES_FILENAME }],
  handlers: [devSpawnerFavoritesHandlers(profile)],
});
