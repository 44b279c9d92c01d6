/** Which items the user has picked. */

import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { grouped, setLine } from "../../../page/controls/lines.ts";
import { chosenBefore, listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { entryOf, invEntryKey, inventoryState } from "./held_items.ts";
import { buttonOf, drawSelection, inventoryEls, previewDetail, statusLine } from "./inventory_view.ts";

const { invMultiSelectToggle } = inventoryEls;

export function invSelectEntry(tile: HTMLElement, event: MouseEvent): void {
  const key = tile.dataset.invItem ?? "";
  const { invFiltered, invSelectedKeys, invSelectionAnchor, invMultiSelect } = inventoryState;
  const filtered = invFiltered.map(invEntryKey);
  const { selected, anchor } = listSelectionGesture(
    {
      // What is worn stands in no order with the backpack.
      orderedKeys: filtered.includes(key) ? filtered : [key],
      key,
      selected: chosenBefore(invSelectedKeys, key),
      anchor: invSelectionAnchor,
    },
    event,
    invMultiSelect,
  );
  // Of one that is left alone, the details must be its own: it is what would be given.
  const [shown = key] = selected.size === 1 ? selected : [];
  Object.assign(inventoryState, {
    invSelectedKeys: selected,
    invSelectionAnchor: anchor,
    invSelectedEntry: entryOf(shown),
  });
  forgetAnswersIn(inventoryEls.invDetail);
  drawSelection();
  tile.scrollIntoView({ block: "nearest" });
}

export function invSelectAllFiltered(): void {
  const { invFiltered, invSelectedKeys, invSelectedEntry } = inventoryState;
  inventoryState.invSelectedKeys = new Set([
    ...chosenBefore(invSelectedKeys),
    ...invFiltered.map(invEntryKey),
  ]);
  const isShown = invSelectedEntry && invFiltered.includes(invSelectedEntry);
  inventoryState.invSelectedEntry = isShown ? invSelectedEntry : (invFiltered.at(-1) ?? null);
  drawSelection();
  setLine(statusLine(), `Selected ${grouped(invFiltered.length)} filtered inventory item(s).`, "ok");
}

/** What is picked stays picked. */
export function invClearDetail(): void {
  const { invSelectedEntry } = inventoryState;
  inventoryState.invSelectedEntry = null;
  previewDetail(false);
  // Whoever works with the keys goes on from there.
  if (invSelectedEntry) buttonOf(invSelectedEntry)?.focus({ preventScroll: true });
}

export function invClearSelection(): void {
  Object.assign(inventoryState, { invSelectedKeys: new Set(), invSelectionAnchor: "" });
  invClearDetail();
  setLine(statusLine(), "Cleared inventory selection.", "ok");
}

export function toggleMultiSelect(): void {
  inventoryState.invMultiSelect = invMultiSelectToggle.checked;
  const message = inventoryState.invMultiSelect
    ? "Select Multiple is on: each click adds or removes an item. Clear Selection empties the list."
    : "Select Multiple is off: a click selects one item. Ctrl/Cmd+click and Shift+click still work.";
  setLine(statusLine(), message, "ok");
}
