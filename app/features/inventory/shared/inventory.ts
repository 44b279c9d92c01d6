import type { HostResult } from "../../../shared/page_api.ts";
import { forPageAndPhone, type PageMethods } from "../../../shared/page_api.ts";

/** One item as the game's mod describes it; any field may be missing. */
export interface InventoryEntry {
  /** The item's code; empty for what can't be given to others. */
  serial?: string;
  origin?: "equipped" | "active_weapon" | "backpack";
  /** Where it is worn. */
  slot?: number;
  backpack_index?: number;
  label?: string;
  display_name?: string;
  summary?: string;
  /** What the game's own card calls it, whether that holds, and where the names come from. */
  card_name?: string;
  card_ok?: boolean;
  meta_source?: string;
  level?: number;
  item_type?: string;
  category?: string;
  rarity?: string;
  manufacturer?: string;
  element?: string;
  damage_type?: string;
  character_class?: string;
  set?: string;
  red_text?: string[];
  perk_lines?: string[];
  description_lines?: string[];
}

/** The last good reading, for when the game does not run. */
export interface InventorySnapshot {
  version: 1;
  saved_at: string;
  /** Whose inventory it is, in the game's words. */
  reading: string;
  /** Who was chosen for it; missing where nobody was, and in older files. */
  target?: string;
  /** The game listed less than there was. */
  truncated: boolean;
  equipped: InventoryEntry[];
  backpack: InventoryEntry[];
}

export interface InventorySnapshotReply extends HostResult {
  /** Null as long as none was saved. */
  snapshot?: InventorySnapshot | null;
}

export const inventorySnapshotOperations = {
  loadInventorySnapshot: forPageAndPhone<[], InventorySnapshotReply>(),
  saveInventorySnapshot: forPageAndPhone<[snapshot: InventorySnapshot], HostResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof inventorySnapshotOperations> {}
}
