/** The panel of the saved items shows the player's own ones or the community's. */

import { markChosen } from "../../../page/controls/buttons.ts";
import { elementGroup } from "../../../page/elements.ts";
import { addDeliverySource, onListChanged, selectionChanged } from "../../saved_items/page/index.ts";
import { hasFolders, listFolders } from "./folder_list.ts";
import { openState } from "./folder_view.ts";
import { selectedItems } from "./select_items.ts";
import { drawOwnFolders, openShareForm } from "./share_folder.ts";

export const { savedItemsPanel } = elementGroup({ savedItemsPanel: "section" });

const isLibraryShown = (): boolean => savedItemsPanel.dataset.savedShows === "community";

function showSavedView(view: "local" | "community"): void {
  savedItemsPanel.dataset.savedShows = view;
  markChosen("data-show-saved", view);
  selectionChanged();
}

let hasJoined = false;

/** Not before the panel is used: the saved items are wired by then, and what they do goes before this. */
function joinSavedItems(): void {
  if (hasJoined) return;
  hasJoined = true;
  addDeliverySource({
    label: "Community library",
    selection: () => (isLibraryShown() ? selectedItems() : undefined),
    chosen: () => openState.communityTicked,
  });
  onListChanged(drawOwnFolders);
  drawOwnFolders();
}

function showLibrary(): void {
  joinSavedItems();
  showSavedView("community");
}

export const openSavedItems = (): void => showSavedView("local");

/** Whoever comes back finds the folders as he has left them; another click asks the library again. */
export async function openLibrary(): Promise<void> {
  const isNews = isLibraryShown() || !hasFolders();
  showLibrary();
  if (isNews) await listFolders("start");
}

/** The finder leads to what may be in the other view. */
export function turnTo({ target }: Event): void {
  if (!(target instanceof Element)) return;
  const view = target.closest<HTMLElement>("[data-saved-view]")?.dataset.savedView;
  if (view === "local") openSavedItems();
  else if (target.closest(".community-share")) void shareFolder();
  else if (view && !isLibraryShown()) void openLibrary();
}

export function shareFolder(): Promise<void> {
  showLibrary();
  return openShareForm();
}
