import type { PageFeature } from "../../../page/page_feature.ts";
import { wireCombat } from "./combat.ts";

export const combat: PageFeature = { name: "combat", wire: wireCombat };
