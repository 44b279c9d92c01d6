import type { PageFeature } from "../../../page/page_feature.ts";

export const serialTools: PageFeature = {
  name: "serial tools",
  wire() {},
};
