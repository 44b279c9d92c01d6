import { gameProblem } from "../../../page/actions/command.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { closeLikeMenu } from "../../../page/controls/close_like_menu.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { onTabShown } from "../../../page/tabs.ts";
import { keepChoice } from "../../party/page/index.ts";
import { heldItems, inventoryState } from "./held_items.ts";
import { drawItems, drawPage, drawReading, drawWhom, inventoryEls } from "./inventory_view.ts";
import {
  invCopySerial,
  invCopyVisibleSerials,
  invGiveSerialToGame,
  invOpenInSerialTools,
  invOpenInTarvEditor,
  invSendToSerialRewards,
} from "./item_actions.ts";
import type { SortKey } from "./item_order.ts";
import { refreshInventory, tellThatGameIsClosed } from "./refresh_inventory.ts";
import {
  invClearDetail,
  invClearSelection,
  invSelectAllFiltered,
  invSelectEntry,
  toggleMultiSelect,
} from "./selection.ts";

const { invTargetSelect, invStatus, invMultiSelectToggle, invSearch, invSort, invFilters, invDetail } =
  inventoryEls;

const clicks: Readonly<Record<string, (button: HTMLElement) => unknown>> = {
  invRefreshBtn() {
    // Whoever is named later, this player's items are looked at.
    keepChoice(invTargetSelect);
    return refreshInventory();
  },
  invCopyAllBtn: invCopyVisibleSerials,
  invSelectAllBtn: invSelectAllFiltered,
  invClearSelectionBtn: invClearSelection,
  invDetailCloseBtn: invClearDetail,
  invCopySerialBtn: invCopySerial,
  invGiveSerialBtn: invGiveSerialToGame,
  invSendRewardsBtn: invSendToSerialRewards,
  invOpenToolsBtn: invOpenInSerialTools,
  invOpenEditorBtn: invOpenInTarvEditor,
  invPrevPageBtn: () => turnPage(-1),
  invNextPageBtn: () => turnPage(1),
  invSortDirBtn: () => arrange({ invSortDir: inventoryState.invSortDir === "desc" ? "asc" : "desc" }),
};

function turnPage(step: number): void {
  inventoryState.invPage += step;
  drawPage();
}

/** Another order or choice begins with its first page. */
function arrange(
  change: Partial<Pick<typeof inventoryState, "invSort" | "invSortDir" | "invCategory">> = {},
) {
  Object.assign(inventoryState, change, { invPage: 0 });
  drawItems();
}

/** Whom commands reach is another matter: to look at somebody names nobody. */
function viewPlayer(): void {
  drawReading();
  // What was said before concerned another choice.
  if (!inventoryState.invRefreshInFlight) setLine(invStatus, "");
}

export function tellHowToBegin(tab: string): void {
  if (tab !== "inventory" || inventoryState.invRefreshInFlight || heldItems().length) return;
  const advice = "then Refresh Inventory while in-game (listen host recommended for other players).";
  if (gameProblem()) tellThatGameIsClosed();
  else setLine(invStatus, `Pick a party player, ${advice}`);
}

export function wireInventoryEvents(): void {
  for (const [id, run] of Object.entries(clicks)) onClick(`#${id}`, run);
  onClick("[data-inv-category]", ({ dataset }) => arrange({ invCategory: dataset.invCategory ?? "" }));
  onClick("[data-inv-item]", invSelectEntry);

  invSort.addEventListener("change", () => arrange({ invSort: invSort.value as SortKey }));
  closeLikeMenu(invFilters);

  invTargetSelect.addEventListener("change", viewPlayer);
  window.addEventListener("zorv-targets-changed", drawReading);
  for (const change of ["change", "input"]) invDetail.addEventListener(change, drawWhom);
  window.addEventListener("zorv-targets-changed", drawWhom);
  invMultiSelectToggle.addEventListener("change", toggleMultiSelect);
  invSearch.addEventListener("input", () => arrange());
  for (const select of document.querySelectorAll("[data-inv-filter]")) {
    select.addEventListener("change", () => arrange());
  }
  onTabShown(tellHowToBegin);
  drawItems();
  drawReading();
}
