import type { PageFeature } from "../../../page/page_feature.ts";
import { tabState } from "../../../page/tabs.ts";
import { tellHowToBegin, wireInventoryEvents } from "./controls.ts";
import { restoreInventorySnapshot } from "./refresh_inventory.ts";

export { invSelectedEntries, pickedItems, serialsOf } from "./held_items.ts";
export { previewDetail } from "./inventory_view.ts";
export { readInventory } from "./read_inventory.ts";
export { refreshInventory } from "./refresh_inventory.ts";

export const inventory: PageFeature = {
  name: "inventory",
  wire: wireInventoryEvents,
  async load() {
    await restoreInventorySnapshot();
    tellHowToBegin(tabState.activeTab);
  },
};
