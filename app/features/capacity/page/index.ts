import type { PageFeature } from "../../../page/page_feature.ts";

export const capacity: PageFeature = { name: "capacity", wire() {} };
