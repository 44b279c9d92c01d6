import { handlersOf } from "../../../host/operation_registry.ts";
import { type PictureSites, pictureSiteOperations } from "../shared/picture_sites.ts";

export const pictureSiteHandlers = (sites: PictureSites) =>
  handlersOf(pictureSiteOperations, { pictureSites: () => sites });
