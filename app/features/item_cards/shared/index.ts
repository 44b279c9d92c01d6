export { type PictureSites, pictureOn } from "./picture_sites.ts";
