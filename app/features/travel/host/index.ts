export { travelFavoritesHandlers } from "./travel_favorites_store.ts";
