import type { PageFeature } from "../../../page/page_feature.ts";

export const gameplayToggles: PageFeature = { name: "gameplayToggles", wire() {} };

export const toggleLabel = (_feature: string): string | undefined => undefined;
