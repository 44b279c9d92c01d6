/** What the player picks of the codes. */

import { grouped } from "../../../page/lines.ts";
import { listSelectionGesture } from "../../../page/list_selection.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { oncePerEntry } from "../shared/once_per_entry.ts";
import { catalogState, markCodes } from "./catalog_state.ts";
import { setBl4Status } from "./load_catalog.ts";

const idOf = (element: Element): string => element.closest<HTMLElement>("[data-code]")?.dataset.code ?? "";

/** Opens the code; what else is picked then goes by the keys that are held. */
export function clickCode(card: HTMLElement, event: MouseEvent): void {
  // The box picks without opening.
  if (event.target instanceof Element && event.target.closest("label")) return;
  const id = idOf(card);
  const { selected, anchor } = listSelectionGesture(
    {
      orderedKeys: catalogState.bl4FilteredEntries.map(({ id }) => id),
      key: id,
      selected: catalogState.bl4SelectedIds,
      anchor: catalogState.bl4SelectionAnchor,
    },
    event,
  );
  markCodes({ bl4SelectedIds: selected, bl4SelectionAnchor: anchor, bl4ActiveId: id });
}

export function tickCode({ target }: Event): void {
  if (!(target instanceof HTMLInputElement)) return;
  const id = idOf(target);
  const others = [...catalogState.bl4SelectedIds].filter((other) => other !== id);
  markCodes({
    bl4SelectedIds: new Set(target.checked ? [...others, id] : others),
    bl4SelectionAnchor: id,
  });
}

export function selectAllBl4Visible(): void {
  const { bl4FilteredEntries: found, bl4SelectedIds } = catalogState;
  markCodes({ bl4SelectedIds: new Set([...bl4SelectedIds, ...found.map(({ id }) => id)]) });
  setBl4Status(`Selected ${grouped(found.length)} visible BL4 code(s).`, "ok");
}

export function clearBl4Selection(): void {
  markCodes({ bl4SelectedIds: new Set(), bl4SelectionAnchor: "" });
  setBl4Status("Cleared selected BL4 code rows.", "ok");
}

/** With all of a catalog picked, each further tick would take its time. */
const isValid = oncePerEntry(({ serial }) => !serialValidationMessage(serial));

export const bl4ValidSerialEntries = (entries: readonly CodeCatalogEntry[]): readonly CodeCatalogEntry[] =>
  entries.filter(isValid);
