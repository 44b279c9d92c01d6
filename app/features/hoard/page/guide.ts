/** Five steps for whoever opens the page for the first time. */

import { onClick } from "../../../page/controls/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { readStored, store } from "../../../page/kept/page_storage.ts";

const HOARD_GUIDE_DISMISSED_KEY = "zorv.hoardBuilder.guideDismissed.v1";

const { hoardFirstRunGuide } = elementGroup({ hoardFirstRunGuide: "div" });

function syncHoardFirstRunGuide(): void {
  hoardFirstRunGuide.hidden = readStored(HOARD_GUIDE_DISMISSED_KEY) === "1";
}

export function wireGuide(): void {
  syncHoardFirstRunGuide();
  onClick("#hoardGuideDismissBtn", () => {
    store(HOARD_GUIDE_DISMISSED_KEY, "1");
    syncHoardFirstRunGuide();
  });
}
