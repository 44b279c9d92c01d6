/** What the page needs of hoards from its start on. The builder itself comes when the player opens it. */

import { offerPin } from "../../../page/actions/pins.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { runState } from "./run_state.ts";

const pinned = {
  "#hoardStartBtn": "hoard_start",
  "#hoardStopBtn": "hoard_stop",
  "#hoardClearBtn": "hoard_clear",
  "#hoardHarvestBtn": "hoard_harvest",
};

export const hoardRuns: PageFeature = {
  name: "hoard runs",
  wire() {
    for (const [button, action] of Object.entries(pinned)) offerPin(button, { action });
  },
  jobs: [
    {
      isActive: () => runState.hoardRunning,
      refresh: async () => runState.hoardStatusWatch && (await import("./hoard_run.ts")).refreshHoardStatus(),
    },
  ],
};
