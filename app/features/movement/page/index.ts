import type { PageFeature } from "../../../page/page_feature.ts";

export const movement: PageFeature = { name: "movement", wire() {} };
