/** Spawns from item pools, as far as they go on in the game by themselves. */

import { bulkJobVisible, describeCountedBulk } from "../../../page/bulk_progress/describe_progress.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { stateSlice } from "../../../page/state.ts";
import type { BulkJobProgress } from "../../../shared/bridge.ts";

const poolState = stateSlice({
  /** The game's last word on it. */
  itempoolProgress: {} as BulkJobProgress,
});

const isRunning = (): boolean => bulkJobVisible(poolState.itempoolProgress);

export const itemPools: PageFeature = {
  name: "itemPools",
  wire() {},
  statusViews: [
    {
      name: "itempoolBulk",
      // A status that leaves it out says nothing new of it.
      show({ itempool_bulk }) {
        if (itempool_bulk) poolState.itempoolProgress = itempool_bulk;
      },
      clear() {
        poolState.itempoolProgress = {};
      },
    },
  ],
  jobs: [
    {
      isActive: isRunning,
      progress: () =>
        isRunning() ? describeCountedBulk(poolState.itempoolProgress, "Item Pools", "Item pool bulk") : null,
    },
  ],
};
