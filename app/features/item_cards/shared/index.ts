export type { CardCaptureResult, PublishedImage, PublishedImages } from "./card_pictures.ts";
export { itemDrawing } from "./item_drawing.ts";
export { type PictureSites, pictureOn } from "./picture_sites.ts";
