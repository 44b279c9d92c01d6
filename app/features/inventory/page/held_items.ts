/** The items that the page shows, and what the user has picked of them. */

import { chosenIn } from "../../../page/controls/list_selection.ts";
import { stateSlice } from "../../../page/state.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { InventoryEntry, InventorySnapshot } from "../shared/inventory.ts";
import type { SortKey } from "./item_order.ts";

export const inventoryState = stateSlice({
  invEquipped: [] as readonly InventoryEntry[],
  invBackpack: [] as readonly InventoryEntry[],
  /** Whose they are, in the game's words. */
  invReading: "",
  /** Who was chosen for them; empty where nobody was. */
  invTarget: "",
  /** The game has listed less than there is. */
  invTruncated: false,
  /** When they were saved; empty for what the game has just told. */
  inventorySavedAt: "",
  invRefreshInFlight: false,

  invSort: "recent" as SortKey,
  invSortDir: "desc" as "asc" | "desc",
  /** Empty for all. */
  invCategory: "",
  /** Of the backpack, what passes the filters, in its order. */
  invFiltered: [] as readonly InventoryEntry[],
  invPage: 0,

  invSelectedKeys: new Set<string>() as ReadonlySet<string>,
  /** From where a Shift+click takes its range. */
  invSelectionAnchor: "",
  invMultiSelect: false,
  /** The one whose details are open. */
  invSelectedEntry: null as InventoryEntry | null,
});

const keys = new Map<InventoryEntry, string>();
const entries = new Map<string, InventoryEntry>();

/** The same in the next reading, wherever the item is by then. Of those that are alike, each has its own. */
export const invEntryKey = (entry: InventoryEntry): string => keys.get(entry) ?? "";

export const entryOf = (key: string): InventoryEntry | undefined => entries.get(key);

/** Those worn come first. */
export const heldItems = (): readonly InventoryEntry[] => [
  ...inventoryState.invEquipped,
  ...inventoryState.invBackpack,
];

export interface HeldInventory extends Omit<InventorySnapshot, "version"> {
  target: string;
}

/** `saved_at` is empty for a fresh reading. */
export function holdItems({ equipped, backpack, reading, target, truncated, saved_at }: HeldInventory) {
  // The player may have picked some while these were on their way.
  const isSamePlayer = reading === inventoryState.invReading;
  const { invPage, invSelectedKeys, invSelectionAnchor } = inventoryState;
  Object.assign(inventoryState, {
    invReading: reading,
    invTarget: target,
    invTruncated: truncated,
    inventorySavedAt: saved_at,
    invPage: isSamePlayer ? invPage : 0,
    invSelectedKeys: isSamePlayer ? invSelectedKeys : new Set(),
    invSelectionAnchor: isSamePlayer ? invSelectionAnchor : "",
    invSelectedEntry: isSamePlayer ? inventoryState.invSelectedEntry : null,
  });
  replaceItems(equipped, backpack);
}

/** What the user has picked stays picked, as far as it is still there. */
export function replaceItems(equipped: readonly InventoryEntry[], backpack: readonly InventoryEntry[]): void {
  const { invSelectedEntry, invSelectedKeys } = inventoryState;
  const shown = invSelectedEntry && invEntryKey(invSelectedEntry);
  Object.assign(inventoryState, { invEquipped: equipped, invBackpack: backpack });
  giveKeys();
  const left = chosenIn(invSelectedKeys, (key) => entries.has(key));
  inventoryState.invSelectedKeys = left;
  // Of one that is left alone, the details must be its own: they say what is given.
  const next = left.size === 1 || !entries.has(shown ?? "") ? [...left].at(-1) : shown;
  inventoryState.invSelectedEntry = (shown && next && entryOf(next)) || null;
}

function giveKeys(): void {
  keys.clear();
  entries.clear();
  const alike = new Map<string, number>();
  for (const entry of heldItems()) {
    const item = textOf(entry.serial, entry.display_name, entry.label);
    const count = (alike.get(item) ?? 0) + 1;
    alike.set(item, count);
    const key = `${count} ${item}`;
    keys.set(entry, key);
    entries.set(key, entry);
  }
}

export const pickedItems = (): ReadonlySet<string> => inventoryState.invSelectedKeys;

/** The picked ones, or else the one whose details are open. */
export function invSelectedEntries(): readonly InventoryEntry[] {
  const { invSelectedKeys, invSelectedEntry } = inventoryState;
  if (!invSelectedKeys.size) return invSelectedEntry ? [invSelectedEntry] : [];
  return heldItems().filter((entry) => invSelectedKeys.has(invEntryKey(entry)));
}

/** Only what has one can be given to anybody. */
export const hasCode = ({ serial }: InventoryEntry): boolean => textOf(serial).startsWith("@U");

export const serialsOf = (entries: readonly InventoryEntry[]): string[] =>
  entries.filter(hasCode).map(({ serial }) => textOf(serial));
