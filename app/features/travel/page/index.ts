import type { PageFeature } from "../../../page/page_feature.ts";
import { locationBookmarks, wireLocationBookmarks } from "./location_bookmarks.ts";

export const travel: PageFeature = {
  name: "travel",
  wire: wireLocationBookmarks,
  statusViews: [locationBookmarks],
};
