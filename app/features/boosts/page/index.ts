import type { PageFeature } from "../../../page/page_feature.ts";
import { wireBoostButtons } from "./boost_buttons.ts";
import { levelLimits, wireBoostFields } from "./boost_fields.ts";
import { debugCamera, wireDebugCamera } from "./debug_camera.ts";
import { deletedBackpack } from "./deleted_backpack.ts";
import { liveModViews, wireLiveMods } from "./live_mods.ts";

export const boosts: PageFeature = {
  name: "boosts",
  wire() {
    wireBoostButtons();
    wireBoostFields();
    wireLiveMods();
    wireDebugCamera();
  },
  statusViews: [levelLimits, ...liveModViews, debugCamera, deletedBackpack],
};
