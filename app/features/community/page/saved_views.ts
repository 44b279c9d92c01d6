/** The panel of the saved items shows the player's own ones or the community's. */

import { markChosen } from "../../../page/buttons.ts";
import { elementGroup } from "../../../page/elements.ts";
import { addDeliverySource, selectionChanged } from "../../saved_items/page/index.ts";
import { hasFolders, listFolders } from "./folder_list.ts";
import { selectedItems } from "./select_items.ts";
import { drawOwnFolders, openShareForm } from "./share_folder.ts";

const { savedItemsPanel } = elementGroup({ savedItemsPanel: "section" });

const isLibraryShown = (): boolean => savedItemsPanel.dataset.savedShows === "community";

let isSource = false;

function showSavedView(view: "local" | "community"): void {
  savedItemsPanel.dataset.savedShows = view;
  markChosen("data-show-saved", view);
  selectionChanged();
}

function showLibrary(): void {
  // Not earlier: the newest source is asked first, and the saved items add theirs when they are wired.
  if (!isSource) {
    addDeliverySource({
      label: "Community library",
      selection: () => (isLibraryShown() ? selectedItems() : undefined),
    });
  }
  isSource = true;
  drawOwnFolders();
  showSavedView("community");
}

export const openSavedItems = (): void => showSavedView("local");

/** Whoever comes back finds everything as he has left it; another click asks the library again. */
export async function openLibrary(): Promise<void> {
  const isNews = isLibraryShown() || !hasFolders();
  showLibrary();
  if (isNews) await listFolders("start");
}

export function shareFolder(): Promise<void> {
  showLibrary();
  return openShareForm();
}
