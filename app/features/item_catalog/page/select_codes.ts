/** What the player picks of the codes. */

import { grouped } from "../../../page/controls/lines.ts";
import { chosenBefore, listSelectionGesture } from "../../../page/controls/list_selection.ts";
import { originalText } from "../../../page/language/page_translator.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { oncePerEntry } from "../shared/once_per_entry.ts";
import { catalogState, markCodes, shownPage } from "./catalog_state.ts";
import { bl4Status, setBl4Status } from "./load_catalog.ts";

const idOf = (element: Element): string => element.closest<HTMLElement>("[data-code]")?.dataset.code ?? "";

/** Opens the code and picks it alone. With Ctrl it joins the others, or leaves them; with Shift come all from the last one on. */
export function clickCode(card: HTMLElement, event: MouseEvent): void {
  // The box picks without opening.
  if (event.target instanceof Element && event.target.closest("label")) return;
  const key = idOf(card);
  const { bl4FilteredEntries, bl4SelectedIds, bl4SelectionAnchor } = catalogState;
  const orderedKeys = bl4FilteredEntries.map(({ id }) => id);
  const row = { orderedKeys, key, selected: chosenBefore(bl4SelectedIds, key), anchor: bl4SelectionAnchor };
  const { selected, anchor } = listSelectionGesture(row, event);
  markCodes({ bl4ActiveId: key, bl4SelectedIds: selected, bl4SelectionAnchor: anchor });
}

export function tickCode({ target }: Event): void {
  if (!(target instanceof HTMLInputElement)) return;
  const id = idOf(target);
  const others = [...chosenBefore(catalogState.bl4SelectedIds, id)].filter((other) => other !== id);
  markCodes({
    bl4SelectedIds: new Set(target.checked ? [...others, id] : others),
    bl4SelectionAnchor: id,
  });
}

let told = "";

function tellPicked(text: string): void {
  told = text;
  setBl4Status(text, "ok");
}

/** Once something else is picked. */
export function forgetPicked(): void {
  if (told && originalText(bl4Status) === told) setBl4Status("", "");
  told = "";
}

export function selectAllBl4Visible(): void {
  const { bl4FilteredEntries: found, bl4SelectedIds } = catalogState;
  const { totalPages } = shownPage();
  markCodes({ bl4SelectedIds: new Set([...chosenBefore(bl4SelectedIds), ...found.map(({ id }) => id)]) });
  tellPicked(
    totalPages > 1
      ? `Selected all ${grouped(found.length)} codes on all ${totalPages} pages.`
      : `Selected ${grouped(found.length)} visible BL4 code(s).`,
  );
}

export function clearBl4Selection(): void {
  markCodes({ bl4SelectedIds: new Set(), bl4SelectionAnchor: "" });
  tellPicked("Cleared selected BL4 code rows.");
}

/** With all of a catalog picked, each further tick would take its time. */
const isValid = oncePerEntry(({ serial }) => !serialValidationMessage(serial));

export const bl4ValidSerialEntries = (entries: readonly CodeCatalogEntry[]): readonly CodeCatalogEntry[] =>
  entries.filter(isValid);
