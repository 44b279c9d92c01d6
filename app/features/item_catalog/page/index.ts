import { onClick, once } from "../../../page/controls/clicks.ts";
import { closeLikeMenu } from "../../../page/controls/close_like_menu.ts";
import { elementGroup } from "../../../page/elements.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { wireCatalogControls } from "../../data_catalogs/page/index.ts";
import type { ListingSection } from "../shared/catalog_filters.ts";
import {
  bl4SearchInput,
  browse,
  onCatalogChanged,
  onPageBegun,
  openListPage,
  shownPage,
} from "./catalog_state.ts";
import { drawChosenCodes } from "./chosen_codes.ts";
import { drawDetail, openBl4CatalogSource } from "./detail_view.ts";
import { drawChoices, offerFixedChoices, readChoices } from "./filter_choices.ts";
import { bl4Cards, drawList, showFromTop } from "./list_view.ts";
import {
  loadBl4Catalog,
  noteNewerLists,
  refreshBl4QebCatalog,
  refreshBl4VazaridedCatalog,
  renewLists,
  setBl4Status,
} from "./load_catalog.ts";
import { forgetOldMessages } from "./old_messages.ts";
import { drawBreakdown, wireBreakdown } from "./parts_breakdown.ts";
import {
  bookmarkActiveBl4Code,
  copyBl4Breakdown,
  copyBl4Serial,
  copySelectedBl4Serials,
  importSelectedBl4Bookmarks,
} from "./save_codes.ts";
import { clearBl4Selection, clickCode, selectAllBl4Visible, tickCode } from "./select_codes.ts";
import { pinSelectedCodes, sendToChosen, spawnIn } from "./send_codes.ts";
import { validateBl4ActiveSerial } from "./validation.ts";

export { activeBl4Entry, bl4SelectedEntries, pickedCodes } from "./catalog_state.ts";
export { setBl4Status } from "./load_catalog.ts";

const { bl4DataMenu, bl4RefreshCatalogsBtn, bl4DataCatalogStatus } = elementGroup({
  bl4DataMenu: "details",
  bl4RefreshCatalogsBtn: "button",
  bl4DataCatalogStatus: "p",
});

const clicks: Readonly<Record<string, (control: HTMLElement, event: MouseEvent) => unknown>> = {
  "[data-load-catalog]": loadBl4Catalog,
  "#bl4RefreshQebBtn": refreshBl4QebCatalog,
  "#bl4RefreshVazaridedBtn": refreshBl4VazaridedCatalog,
  "[data-listing-section]": ({ dataset }) => browse({ section: dataset.listingSection as ListingSection }),
  "[data-turn-page]": ({ dataset }) => openListPage(shownPage().page + Number(dataset.turnPage)),
  "[data-code]": clickCode,
  "#bl4SelectAllBtn": selectAllBl4Visible,
  "#bl4ClearSelectionBtn": clearBl4Selection,
  "#bl4CopySelectedBtn": copySelectedBl4Serials,
  "#bl4ImportSelectedBtn": once(importSelectedBl4Bookmarks),
  "#bl4SendBtn": sendToChosen,
  "#bl4SpawnInBtn": spawnIn,
  "#bl4CopySerialBtn": copyBl4Serial,
  "#bl4BookmarkBtn": once(bookmarkActiveBl4Code),
  "#bl4OpenLootlemonBtn": openBl4CatalogSource,
  "#bl4ValidateBtn": validateBl4ActiveSerial,
  "#bl4CopyBreakdownBtn": copyBl4Breakdown,
  "#bl4PinBtn": pinSelectedCodes,
};

const TYPING_REST_MS = 120;
let due: number | undefined;

function look(): void {
  clearTimeout(due);
  browse({ search: bl4SearchInput.value.trim(), choices: readChoices() });
}

function wireFields(): void {
  bl4SearchInput.addEventListener("input", () => {
    clearTimeout(due);
    due = window.setTimeout(look, TYPING_REST_MS);
  });
  bl4SearchInput.form?.addEventListener("submit", look);
  bl4Cards.addEventListener("change", tickCode);
  closeLikeMenu(bl4DataMenu);
  for (const filter of document.querySelectorAll("[data-catalog-filter]")) {
    filter.addEventListener("change", look);
  }
}

export const itemCatalog: PageFeature = {
  name: "item catalog",
  wire() {
    for (const [controls, run] of Object.entries(clicks)) onClick(controls, run);
    offerFixedChoices();
    wireFields();
    wireBreakdown();
    for (const draw of [
      drawChoices,
      drawList,
      drawDetail,
      drawBreakdown,
      drawChosenCodes,
      forgetOldMessages,
    ]) {
      onCatalogChanged(draw);
    }
    onPageBegun(showFromTop);
    look();
    onTabShown((tab) => tab === "bl4-codes" && loadBl4Catalog());
    wireCatalogControls({
      refresh: bl4RefreshCatalogsBtn,
      detail: bl4DataCatalogStatus,
      tell: setBl4Status,
      // Whoever has asked for newer lists here wants to see them.
      take: renewLists,
    });
    zorv.onDataCatalogRefreshed(noteNewerLists);
  },
  load: loadBl4Catalog,
};
