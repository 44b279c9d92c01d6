import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { FavoriteNotes, StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

export interface DevSpawnerFavorites {
  version: 1;
  /** By the name of the actor. */
  favorites: Record<string, FavoriteNotes>;
}

export const devSpawnerFavoritesOperations = {
  loadDevSpawnerFavorites: forPageAndPhone<[], StoreReadResult<DevSpawnerFavorites>>(),
  saveDevSpawnerFavorites: forPageAndPhone<
    [favorites: DevSpawnerFavorites],
    StoreWriteReply<DevSpawnerFavorites>
  >(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof devSpawnerFavoritesOperations> {}
}
