import type { PageFeature } from "../../../page/page_feature.ts";

export const quickMenu: PageFeature = { name: "quickMenu", wire() {} };
