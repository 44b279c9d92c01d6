import type { PageFeature } from "../../../page/page_feature.ts";
import { wireInventoryEvents } from "./controls.ts";
import { restoreInventorySnapshot } from "./refresh_inventory.ts";

export { serialsOf } from "./held_items.ts";
export { readInventory } from "./read_inventory.ts";
export { refreshInventory } from "./refresh_inventory.ts";

export const inventory: PageFeature = {
  name: "inventory",
  wire() {
    wireInventoryEvents();
    // Nothing waits for it: it may be large.
    void restoreInventorySnapshot();
  },
};
