export { pictureSiteHandlers } from "./picture_sites.ts";
export { serveCards } from "./serve_cards.ts";
