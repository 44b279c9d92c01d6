import type { PageFeature } from "../../../page/page_feature.ts";

export const inventory: PageFeature = {
  name: "inventory",
  wire() {},
};
