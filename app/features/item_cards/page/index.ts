import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { drawRefusal } from "./card_refusal.ts";
import { missingCards } from "./card_tiles.ts";
import { addPreview } from "./serial_card_list.ts";

export { headlinesOf, invDisplayName, kindOf, linesIn, rarityOf } from "./card_facts.ts";
export { catalogImage, clearCatalog } from "./card_loader.ts";
export { bindSavedCardTitle, savedCardNames } from "./card_names.ts";
export { bringItemCard, createBl4ItemCard, savedItemCard } from "./card_tiles.ts";
export { fillBl4ItemCard } from "./item_card.ts";
export { itemArt, itemLines, kindWithElement, linesOf } from "./item_face.ts";

export const itemCards: PageFeature = {
  name: "item cards",
  statusViews: [missingCards],
  wire() {
    // Once the page is arranged.
    onTabShown(() => requestAnimationFrame(drawRefusal));
    for (const section of document.querySelectorAll<HTMLDetailsElement>(".serial-card-previews")) {
      const field = document.getElementById(section.dataset.field ?? "");
      if (field instanceof HTMLTextAreaElement) addPreview(section, field);
    }
  },
};
