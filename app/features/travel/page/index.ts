import type { PageFeature } from "../../../page/page_feature.ts";
import { wireJourneys } from "./journeys.ts";
import { locationBookmarks, wireLocationBookmarks } from "./location_bookmarks.ts";

export const travel: PageFeature = {
  name: "travel",
  wire() {
    wireLocationBookmarks();
    wireJourneys();
  },
  statusViews: [locationBookmarks],
};
