import { onClick, once } from "../../../page/controls/clicks.ts";
import type { PageFeature } from "../../../page/page_feature.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { keepChoice } from "../../party/page/index.ts";
import { addDeliverySource, onSelectionChanged } from "./delivery_source.ts";
import { drawFolders, folderEls } from "./folder_view.ts";
import {
  createBookmarkFolder,
  deleteBookmarkFolder,
  deleteSelectedBookmarks,
  moveToBookmarkFolder,
  openBookmarkFolder,
} from "./folders.ts";
import {
  clearBookmarkPreview,
  followCode,
  previewBookmarkCard,
  previewItemInForm,
  saveBookmarkScreenshot,
  validateBookmarkSerial,
} from "./form_card.ts";
import { followFile, onListChanged } from "./held_list.ts";
import {
  clearBookmarkForm,
  copyBookmarkSerial,
  duplicateBookmark,
  followItem,
  formEls,
  importBookmarkFromSerialTools,
  showEditor,
  tellCodeChanged,
} from "./item_form.ts";
import { listState } from "./list_state.ts";
import { bookmarkSelectedEntries, renderBookmarks, wireList } from "./list_view.ts";
import { fillMissingBookmarkNames, saveBookmark } from "./save_form.ts";
import { wireSaveImport } from "./save_import/save_import.ts";
import {
  bookmarkMultiSelectToggle,
  clearBookmarkSelection,
  copySelectedBookmarkSerials,
  loadItems,
  selectAllVisibleBookmarks,
  selectBookmark,
  toggleMultiSelect,
} from "./selection.ts";
import {
  deliveryEls,
  drawWhom,
  pinSelectedItems,
  renderSavedDeliverySelection,
  sendBookmarkSerial,
  showDeliveryFields,
} from "./send_items.ts";

export { bookmarkInFolder } from "../shared/index.ts";
export {
  addDeliverySource,
  savedDelivery,
  selectionChanged,
} from "./delivery_source.ts";
export { bookmarkGroups } from "./folder_view.ts";
export {
  changeSavedItems,
  changeSavedItemsInHost,
  listProblem,
  loadedSavedItems,
  loadSerialBookmarks,
  onListChanged,
  savedList,
} from "./held_list.ts";
export { factsOf, learnFacts, onNewFacts } from "./item_facts.ts";
export { keepCodes } from "./keep_codes.ts";
export { foldersOf, newBookmark } from "./saved_list.ts";

const buttons: Readonly<Record<string, (button: HTMLElement) => unknown>> = {
  "#bookmarkNewBtn, [data-new-bookmark]": clearBookmarkForm,
  "#bookmarkImportBtn": importBookmarkFromSerialTools,
  "#bookmarkCreateFolderBtn": createBookmarkFolder,
  "#bookmarkMoveFolderBtn": moveToBookmarkFolder,
  "#bookmarkDeleteFolderBtn": deleteBookmarkFolder,
  "#bookmarkSelectAllBtn": selectAllVisibleBookmarks,
  "#bookmarkClearSelectionBtn": clearBookmarkSelection,
  "#bookmarkCopySelectedBtn": copySelectedBookmarkSerials,
  "#bookmarkDeleteBtn": deleteSelectedBookmarks,
  "#bookmarkSaveBtn": saveBookmark,
  "#bookmarkDuplicateBtn": duplicateBookmark,
  "#bookmarkCopyBtn": copyBookmarkSerial,
  "#bookmarkFillNamesBtn": fillMissingBookmarkNames,
  "#bookmarkValidateBtn": validateBookmarkSerial,
  "#bookmarkPreviewBtn": previewBookmarkCard,
  "#bookmarkScreenshotBtn": saveBookmarkScreenshot,
  "#savedSendBtn": sendBookmarkSerial,
  "#savedPinBtn": pinSelectedItems,
  "[data-load-bookmarks]": loadItems,
  "[data-saved-folder]": ({ dataset }) => openBookmarkFolder(dataset.savedFolder ?? ""),
};

function wireFields(): void {
  const { bookmarkGroupFilter } = folderEls;
  bookmarkGroupFilter.addEventListener("change", () => openBookmarkFolder(bookmarkGroupFilter.value));
  for (const run of [showEditor, previewItemInForm]) formEls.bookmarkEditor.addEventListener("toggle", run);
  formEls.bookmarkSerial.addEventListener("zorv-value-changed", followCode);
  formEls.bookmarkSerial.addEventListener("input", () => {
    clearBookmarkPreview();
    tellCodeChanged();
  });
  bookmarkMultiSelectToggle.addEventListener("change", toggleMultiSelect);
  for (const field of [deliveryEls.savedSendMode, deliveryEls.bookmarkOverrideLevel]) {
    field.addEventListener("change", showDeliveryFields);
  }
  showDeliveryFields();
  const { savedSendMode, bookmarkTargetSelect, bookmarkSerialCopies } = deliveryEls;
  savedSendMode.addEventListener("change", () => {
    // Whom the player reads there then, whoever is named for other things later.
    if (savedSendMode.value === "selected") keepChoice(bookmarkTargetSelect);
  });
  for (const field of [savedSendMode, bookmarkTargetSelect, bookmarkSerialCopies]) {
    field.addEventListener("input", drawWhom);
  }
  window.addEventListener("zorv-targets-changed", drawWhom);
}

export const savedItems: PageFeature = {
  name: "saved items",
  wire() {
    for (const [controls, run] of Object.entries(buttons)) onClick(controls, once(run));
    onClick("[data-bookmark]", ({ dataset }, event) => selectBookmark(dataset.bookmark ?? "", event));
    wireFields();
    wireList();
    wireSaveImport();
    onSelectionChanged(renderSavedDeliverySelection);
    addDeliverySource({
      label: "My saved items",
      selection: bookmarkSelectedEntries,
      chosen: () => listState.bookmarkCheckedIds,
    });
    for (const draw of [drawFolders, renderBookmarks, followItem]) onListChanged(draw);
    onTabShown((tab) => tab === "serial-tools" && followFile());
  },
  load: loadItems,
};
