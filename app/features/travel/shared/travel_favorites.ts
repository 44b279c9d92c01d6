import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";
import type { FavoriteNotes, StoreReadResult, StoreWriteReply } from "../../../shared/profile_stores.ts";

export interface TravelFavorite extends FavoriteNotes {
  kind: "map" | "station";
  id: string;
  /** The station's map; empty for a map. */
  world: string;
}

export interface TravelFavorites {
  version: 1;
  /** By kind and id, as in "map:Name". */
  favorites: Record<string, TravelFavorite>;
}

export const travelFavoritesOperations = {
  loadTravelFavorites: forPageAndPhone<[], StoreReadResult<TravelFavorites>>(),
  saveTravelFavorites: forPageAndPhone<[favorites: TravelFavorites], StoreWriteReply<TravelFavorites>>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof travelFavoritesOperations> {}
}
