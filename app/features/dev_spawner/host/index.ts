export { devSpawnerFavoritesHandlers } from "./dev_spawner_favorites_store.ts";
