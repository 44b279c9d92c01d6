export { cardPictureHandlers } from "./card_picture_operations.ts";
export { catalogCardImages, catalogImageHandlers } from "./catalog_image_operations.ts";
export { createGameCards } from "./game_cards.ts";
export { pictureOrigins, pictureSiteHandlers } from "./picture_sites.ts";
export { serveCards } from "./serve_cards.ts";
