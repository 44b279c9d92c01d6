import type { PageFeature } from "../../../page/page_feature.ts";

export const rarity: PageFeature = { name: "rarity", wire() {} };
