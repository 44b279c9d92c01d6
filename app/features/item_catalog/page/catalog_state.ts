/** What the player has before him of the item catalog. Whatever changes it is told to all that draws it. */

import { elementGroup } from "../../../page/elements.ts";
import { stateSlice } from "../../../page/state.ts";
import { createListeners } from "../../../shared/listeners.ts";
import { listingCounts } from "../shared/catalog_filters.ts";
import { catalogPageSlice } from "../shared/catalog_pages.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { findCodes, type Wanted } from "./find_codes.ts";
import { itemOf, keepItem } from "./known_items.ts";

export const { bl4SearchInput } = elementGroup({ bl4SearchInput: "input" });

const NOTHING_WANTED: Wanted = { search: "", section: "Legit", choices: {} };

export const catalogState = stateSlice({
  /** Of all lists, in the order of their votes. */
  bl4Entries: [] as readonly CodeCatalogEntry[],
  /** Whatever was drawn of an earlier one may be out of date. */
  bl4CatalogLoads: 0,
  bl4SectionCounts: listingCounts([]),
  bl4Wanted: NOTHING_WANTED,
  bl4FilteredEntries: [] as readonly CodeCatalogEntry[],
  /** From 1. */
  bl4Page: 1,
  /** The ticked codes, also those that are not found now. */
  bl4SelectedIds: new Set() as ReadonlySet<string>,
  /** From where a Shift+click takes its range. */
  bl4SelectionAnchor: "",
  /** The code that is open; it is again once it is found again. */
  bl4ActiveId: "",
});
const state = catalogState;

type Marks = Pick<typeof state, "bl4SelectedIds" | "bl4SelectionAnchor" | "bl4ActiveId">;

const listeners = createListeners<"change" | "begin">();

export const onCatalogChanged = (draw: () => void) => listeners.on("change", draw);

/** Once other codes are shown because the player wanted that: he reads them from the first one on. */
export const onPageBegun = (show: () => void) => listeners.on("begin", show);

export const shownPage = () => catalogPageSlice(state.bl4FilteredEntries, state.bl4Page);

export const activeBl4Entry = (): CodeCatalogEntry | undefined =>
  state.bl4FilteredEntries.find(({ id }) => id === state.bl4ActiveId);

export const pickedCodes = (): ReadonlySet<string> => state.bl4SelectedIds;

/** What is done to codes is done to these. */
export function bl4SelectedEntries(): readonly CodeCatalogEntry[] {
  const { bl4Entries, bl4SelectedIds } = state;
  const active = activeBl4Entry();
  if (bl4SelectedIds.size) return bl4Entries.filter(({ id }) => bl4SelectedIds.has(id));
  return active ? [active] : [];
}

/** While the player types, each letter would open another one. */
function openFirst(): void {
  if (activeBl4Entry() || document.activeElement === bl4SearchInput) return;
  state.bl4ActiveId = shownPage().pageItems[0]?.id ?? "";
}

/** Nothing else is found by it. */
export function markCodes(change: Partial<Marks>): void {
  Object.assign(state, change);
  openFirst();
  listeners.tell("change");
}

export function openListPage(page: number): void {
  state.bl4Page = page;
  markCodes({});
  listeners.tell("begin");
}

/** Another search begins with its first page. */
export function browse(change: Partial<Wanted>): void {
  state.bl4Wanted = { ...state.bl4Wanted, ...change };
  state.bl4FilteredEntries = findCodes(state.bl4Entries, state.bl4Wanted);
  openListPage(1);
}

/** The player begins anew in it, but for the code that he has open. */
export function renewCatalog(entries: readonly CodeCatalogEntry[], choices: Wanted["choices"]): void {
  state.bl4Entries = entries;
  state.bl4CatalogLoads++;
  state.bl4SectionCounts = listingCounts(entries);
  state.bl4SelectedIds = new Set();
  browse({ choices });
}

/** The list stays as it is: the player reads how it went, though he may have been looking for codes without this change. */
export function changeEntry(id: string, change: Partial<CodeCatalogEntry>): void {
  const entry = state.bl4Entries.find((entry) => entry.id === id);
  if (!entry) return;
  const changed = { ...entry, ...change };
  // The item tools may have told more of it than its list. What they have not told yet, they are asked for again.
  const item = itemOf(entry);
  if (item !== entry) keepItem(changed, { ...item, ...change });
  const withChange = (entries: readonly CodeCatalogEntry[]) =>
    entries.map((entry) => (entry.id === id ? changed : entry));
  state.bl4Entries = withChange(state.bl4Entries);
  state.bl4FilteredEntries = withChange(state.bl4FilteredEntries);
  markCodes({});
}
