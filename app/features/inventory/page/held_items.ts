/** The items that the page shows, and what the user has picked of them. */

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

/** Of items that are alike, each has its own. */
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

/** `saved_at` is empty for a fresh reading. What was picked before is not sent along with the next items. */
export function holdItems({ equipped, backpack, reading, target, truncated, saved_at }: HeldInventory) {
  Object.assign(inventoryState, {
    invReading: reading,
    invTarget: target,
    invTruncated: truncated,
    inventorySavedAt: saved_at,
    invPage: 0,
    invSelectedKeys: new Set(),
    invSelectionAnchor: "",
    invSelectedEntry: null,
  });
  replaceItems(equipped, backpack);
}

/** The same items, of which more is known now: what the user has picked meanwhile stays picked. */
export function replaceItems(equipped: readonly InventoryEntry[], backpack: readonly InventoryEntry[]): void {
  const { invSelectedEntry } = inventoryState;
  const shown = invSelectedEntry && invEntryKey(invSelectedEntry);
  Object.assign(inventoryState, { invEquipped: equipped, invBackpack: backpack });
  giveKeys();
  inventoryState.invSelectedEntry = (shown && entryOf(shown)) || null;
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
