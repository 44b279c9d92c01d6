import type { PageFeature } from "../../../page/page_feature.ts";
import { wireGroundLoot } from "./ground_loot.ts";
import { infiniteJump, wireInfiniteJump } from "./infinite_jump.ts";
import { wireMovementActions } from "./movement_actions.ts";
import { autoApply, loadMovementSettings, wireSavedPreset } from "./saved_preset.ts";
import { wireTeleportButtons } from "./teleport_buttons.ts";

export { movementPin } from "./movement_actions.ts";

export const movement: PageFeature = {
  name: "movement",
  wire() {
    wireMovementActions();
    wireTeleportButtons();
    wireInfiniteJump();
    wireSavedPreset();
    wireGroundLoot();
  },
  load: loadMovementSettings,
  statusViews: [infiniteJump, autoApply],
};
