import type { PageFeature } from "../../../page/page_feature.ts";
import { addPreview } from "./serial_card_list.ts";

export { createBl4ItemCard, fillBl4ItemCard, invDisplayName } from "./item_card.ts";

export const itemCards: PageFeature = {
  name: "item cards",
  wire() {
    for (const section of document.querySelectorAll<HTMLDetailsElement>(".serial-card-previews")) {
      const field = document.getElementById(section.dataset.field ?? "");
      if (field instanceof HTMLTextAreaElement) addPreview(section, field);
    }
  },
};
