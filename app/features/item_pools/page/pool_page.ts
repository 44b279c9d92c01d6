import type { PageFeature } from "../../../page/page_feature.ts";
import { loadItemPools, wirePoolList } from "./pool_list.ts";
import { wireSpawnButtons } from "./spawn_pools.ts";

/** What the page of the item pools does once it is opened. */
export const itemPoolPage: PageFeature = {
  name: "item pool page",
  wire() {
    wirePoolList();
    wireSpawnButtons();
  },
  load: loadItemPools,
};
