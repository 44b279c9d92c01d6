import type { PageFeature } from "../../../page/page_feature.ts";
import { addPreview } from "./serial_card_list.ts";

export { createBl4ItemCard, fillBl4ItemCard, invDisplayName } from "./item_card.ts";

/** The fields for item codes, and whether players want to see their items without asking. */
const PREVIEWED: [field: string, isOpen: boolean][] = [
  ["boostSerialText", false],
  ["serialToolsSerialized", true],
  ["validatorBasicInput", true],
  ["validatorBulkInput", true],
];

export const itemCards: PageFeature = {
  name: "item cards",
  wire() {
    for (const [id, isOpen] of PREVIEWED) {
      const field = document.getElementById(id);
      if (field instanceof HTMLTextAreaElement) addPreview(field, isOpen);
    }
  },
};
