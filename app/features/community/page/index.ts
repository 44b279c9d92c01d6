import { onClick, once } from "../../../page/controls/clicks.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onNewFacts } from "../../saved_items/page/index.ts";
import { copyShareLink, importFolder, withdrawSubmission } from "./folder_actions.ts";
import {
  backToList,
  listEls,
  listFolders,
  openLink,
  openRow,
  searchSoon,
  showSubmissions,
} from "./folder_list.ts";
import { drawItems, folderEls, openState, showMoreItems } from "./folder_view.ts";
import { openLibrary, openSavedItems, savedItemsPanel, shareFolder, turnTo } from "./saved_views.ts";
import { clearSelection, clickTile, copySelectedCodes, selectAllItems, tickItem } from "./select_items.ts";
import {
  allowSubmission,
  chooseOwnFolder,
  openDeveloperPortal,
  openPortalFromHeader,
  shareEls,
  submitFolder,
} from "./share_folder.ts";

export { askLibrary } from "./ask_library.ts";
export { createFolderListing, type PageStep } from "./folder_listing.ts";

const clicks: Readonly<Record<string, (button: HTMLElement, event: MouseEvent) => unknown>> = {
  "#savedItemsLocalBtn": openSavedItems,
  "#communityOpenBtn": openLibrary,
  "#savedItemsShareBtn": shareFolder,
  "[data-community-list=all], #communitySearchBtn": () => listFolders("start"),
  "#communityMineBtn": showSubmissions,
  "#communityPreviousBtn": () => listFolders("previous"),
  "#communityMoreBtn": () => listFolders("next"),
  "#communityLinkBtn": openLink,
  "[data-community-folder]": openRow,
  "[data-community-back]": backToList,
  "#communitySelectAll": selectAllItems,
  "#communityClearSelection": clearSelection,
  "#communityCopySelected": copySelectedCodes,
  "#communityPreviewItems li": clickTile,
  "#communityPreviewMore": showMoreItems,
  "#communityImportBtn": once(importFolder),
  "#communityCopyBtn": copyShareLink,
  "#communityWithdrawBtn": withdrawSubmission,
  "#communitySubmitBtn": submitFolder,
  "#communityDeveloperPortal": openDeveloperPortal,
  "#developerPortalHeaderBtn": openPortalFromHeader,
};

export const community: PageFeature = {
  name: "community library",
  wire() {
    for (const [controls, run] of Object.entries(clicks)) onClick(controls, run);
    onNewFacts(() => openState.communityFolder && drawItems());
    listEls.communitySearch.addEventListener("input", searchSoon);
    folderEls.communityPreviewItems.addEventListener("change", tickItem);
    shareEls.communitySubmitFolder.addEventListener("change", chooseOwnFolder);
    shareEls.communitySubmitFolder.form?.addEventListener("input", allowSubmission);
    savedItemsPanel.addEventListener("zorv-reveal", turnTo);
  },
};
