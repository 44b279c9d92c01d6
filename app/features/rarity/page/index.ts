import type { PageFeature } from "../../../page/page_feature.ts";
import { dropRate, wireDropRate } from "./drop_rate.ts";
import { dropWeights, wireDropWeights } from "./drop_weights.ts";
import { loadRaritySettings, wireSavedPreset } from "./saved_preset.ts";
import { wireRaritySliders } from "./sliders.ts";

export const rarity: PageFeature = {
  name: "rarity",
  wire() {
    wireRaritySliders();
    wireDropWeights();
    wireDropRate();
    wireSavedPreset();
  },
  load: loadRaritySettings,
  statusViews: [dropWeights, dropRate],
};
