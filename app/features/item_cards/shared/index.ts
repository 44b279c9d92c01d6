export type { CardCaptureResult, PublishedImage, PublishedImages } from "./card_pictures.ts";
export { type PictureSites, pictureOn } from "./picture_sites.ts";
