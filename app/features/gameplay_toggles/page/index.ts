import type { PageFeature } from "../../../page/page_feature.ts";
import { gameplayTogglesView, wireGameplayToggles } from "./gameplay_toggles.ts";

export { toggleOf } from "./toggle_table.ts";

export const gameplayToggles: PageFeature = {
  name: "gameplayToggles",
  wire: wireGameplayToggles,
  statusViews: [gameplayTogglesView],
};
