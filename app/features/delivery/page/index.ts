import type { PageFeature } from "../../../page/page_feature.ts";

export const delivery: PageFeature = {
  name: "delivery",
  wire() {},
};
