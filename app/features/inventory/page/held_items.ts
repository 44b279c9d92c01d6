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
  /** Who was chosen for them; empty for saved ones. */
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

/** Items may be alike in all that is known of them: their place in the reading tells them apart. */
export const invEntryKey = (entry: InventoryEntry): string => keys.get(entry) ?? "";

export const entryOf = (key: string): InventoryEntry | undefined => heldItems()[Number(key)];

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
  Object.assign(inventoryState, {
    invEquipped: equipped,
    invBackpack: backpack,
    invReading: reading,
    invTarget: target,
    invTruncated: truncated,
    inventorySavedAt: saved_at,
    invPage: 0,
    invSelectedKeys: new Set(),
    invSelectionAnchor: "",
    invSelectedEntry: null,
  });
  giveKeys();
}

function giveKeys(): void {
  keys.clear();
  for (const [place, entry] of heldItems().entries()) keys.set(entry, String(place));
}

/** The same items, of which more is known now; what the user has picked stays picked. */
export function replaceItems(equipped: readonly InventoryEntry[], backpack: readonly InventoryEntry[]): void {
  const { invSelectedEntry } = inventoryState;
  const selected = invSelectedEntry && invEntryKey(invSelectedEntry);
  Object.assign(inventoryState, { invEquipped: equipped, invBackpack: backpack });
  giveKeys();
  inventoryState.invSelectedEntry = (selected && entryOf(selected)) || null;
}

/** The picked ones, or else the one whose details are open. */
export function invSelectedEntries(): readonly InventoryEntry[] {
  const { invSelectedKeys, invSelectedEntry } = inventoryState;
  if (!invSelectedKeys.size) return invSelectedEntry ? [invSelectedEntry] : [];
  return heldItems().filter((entry) => invSelectedKeys.has(invEntryKey(entry)));
}

/** Only what has a code can be given to anybody. */
export const serialsOf = (entries: readonly InventoryEntry[]): string[] =>
  entries.map(({ serial }) => textOf(serial)).filter((serial) => serial.startsWith("@U"));
