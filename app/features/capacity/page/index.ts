import type { PageFeature } from "../../../page/page_feature.ts";
import { wireAutomaticSizing } from "./automatic_sizing.ts";
import { wireCapacity } from "./capacity.ts";

export const capacity: PageFeature = {
  name: "capacity",
  wire() {
    wireCapacity();
    wireAutomaticSizing();
  },
};
