/** Loot that the game draws at random. What has to be there from the start: pins, and a job that goes on. */

import { offerPin } from "../../../page/actions/pins.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { allFilteredPayload, itemPoolDisplayName, quickMenuItemPoolPayload } from "./chosen_pools.ts";
import { poolJob, poolProgress } from "./pool_progress.ts";

export const itemPools: PageFeature = {
  name: "itemPools",
  wire() {
    offerPin("#spawnItempoolBtn", {
      action: "spawn_itempool",
      payload: quickMenuItemPoolPayload,
      slotLabel: ({ itempool_name }) => itemPoolDisplayName(textOf(itempool_name)),
    });
    offerPin("#spawnItempoolAllBtn", {
      action: "spawn_itempool_all",
      payload: allFilteredPayload,
      slotLabel: ({ itempool_names }) => `All filtered (${[itempool_names].flat().length})`,
    });
  },
  statusViews: [poolProgress],
  jobs: [poolJob],
};
