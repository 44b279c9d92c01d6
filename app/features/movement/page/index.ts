import type { PageFeature } from "../../../page/page_feature.ts";

export const movement: PageFeature = { name: "movement", wire() {} };

export const movementPin = (_action: string): Record<string, unknown> => ({});
