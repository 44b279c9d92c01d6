export { pictureSiteHandlers } from "./picture_sites.ts";
