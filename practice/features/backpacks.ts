/*
 * Keeps a backpack for each player by name, made up on demand until something is first written to
 * it. Reading commands go through `inventoryOf`, which picks one player and numbers his items,
 * while `putInBackpack` is the way in for features that give items. Emptying moves the items it
 * was told of into `deleted_items`, and undoing brings them back from there. `memoryOf` sums up
 * that memory for the status and for the commands that change it.
 */
import type { InventoryEntry } from "../../app/features/inventory/shared/inventory.ts";
import type { Action, Feature } from "../feature.ts";
import { backpackFor, gearFor } from "./items.ts";
import { type PartyState, playersIn } from "./party.ts";

const ITEMS_AT_START = 24;

const start = () => ({
  /** By player, the oldest item first; whoever is missing still has what he came with. */
  backpacks: new Map<string, InventoryEntry[]>(),
  /** By player, the items that were deleted and can be given back. */
  deleted_items: new Map<string, InventoryEntry[]>(),
  /** Some mods say "Alice (Player 1)" where others say "Alice". */
  names_slots: false,
});

export type BackpackState = PartyState & ReturnType<typeof start>;

/**
 * Reading stores nothing. An emptied backpack is an empty list, not a missing one, so it does not
 * fill up again.
 */
const backpackOf = ({ backpacks }: BackpackState, name: string): InventoryEntry[] =>
  backpacks.get(name) ?? backpackFor(name, ITEMS_AT_START);

/**
 * Makes a new list with the new items at the end, which keeps the oldest first. The first call for
 * a player also stores the items he started with.
 */
export const putInBackpack = (state: BackpackState, name: string, items: readonly InventoryEntry[]): void => {
  state.backpacks.set(name, [...backpackOf(state, name), ...items]);
};

function memoryOf({ players, deleted_items }: BackpackState) {
  // Only players who are in the party now are counted; what is remembered of others stays in the
  // map.
  const remembered = players
    .map(({ index, name }) => ({ index, name, count: deleted_items.get(name)?.length ?? 0 }))
    .filter(({ count }) => count > 0);
  return {
    player_count: remembered.length,
    item_count: remembered.reduce((sum, { count }) => sum + count, 0),
    players: remembered,
  };
}

/** Of the named player; when nobody is named, of the selected one, or else of the host. */
function inventoryOf(state: BackpackState, target: unknown) {
  // "local" is used only if the request names nobody and no player is selected.
  const scope = target === undefined && !state.selected_player ? "local" : "selected";
  const [player] = playersIn(state, scope, target);
  const name = player?.name ?? "";
  // The index is the item's place at this moment and is set on copies, so it has to be read anew
  // after a change.
  const backpack = backpackOf(state, name).map(
    (item, backpack_index): InventoryEntry => ({ ...item, origin: "backpack", backpack_index }),
  );
  // Indices count from 0, the shown slots from 1: index 0 reads "Player 1".
  const reading = state.names_slots ? `${name} (Player ${Number(player?.index) + 1})` : name;
  return { name, reading, equipped: gearFor(name), backpack };
}

/** As mods did it before they knew `read_inventory`. */
const readEntries =
  (list: "equipped" | "backpack"): Action<BackpackState> =>
  (state, { target_player }) => {
    // `list` picks which of the two lists the command returns.
    const { name, reading, [list]: entries } = inventoryOf(state, target_player);
    return { message: `${name}: ${entries.length} item(s).`, reading, read_serials: { entries } };
  };

export const backpacks = {
  start,

  status: (state) => ({ deleted_backpack: memoryOf(state) }),

  actions: {
    read_inventory(state, { target_player }) {
      const { name, reading, equipped, backpack } = inventoryOf(state, target_player);
      const message = `${name}: ${equipped.length} equipped, ${backpack.length} in the backpack.`;
      return { message, reading, inventory: { equipped, backpack, truncated: false } };
    },
    read_equipped_serials: readEntries("equipped"),
    read_backpack_serials: readEntries("backpack"),

    /** Takes everything, and remembers what it was told of. */
    chaos_empty_backpack(state, { serials }) {
      const [player] = playersIn(state, "selected");
      const name = player?.name ?? "";
      const backpack = backpackOf(state, name);
      if (!backpack.length) throw new Error("The backpack is empty already.");
      // Without a list of serials nothing is remembered, though everything is still deleted. Of
      // five items with different serials, two of them told, two can come back.
      const told = new Set(Array.isArray(serials) ? serials : []);
      const remembered = backpack.filter(({ serial }) => told.has(serial));
      // Added to what is remembered already, so one undo gives back several emptyings.
      state.deleted_items.set(name, [...(state.deleted_items.get(name) ?? []), ...remembered]);
      // Deleting the entry instead would bring back the starting items.
      state.backpacks.set(name, []);
      return { message: `Deleted ${backpack.length} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_undo_empty_backpack(state) {
      const names = playersIn(state, "selected").map(({ name }) => name);
      // Counted over all the meant players before anything changes; the error comes only if none
      // of them has anything to get back.
      const count = names.flatMap((name) => state.deleted_items.get(name) ?? []).length;
      if (!count) throw new Error(`Nothing of ${names.join(", ")} was deleted.`);
      for (const name of names) {
        putInBackpack(state, name, state.deleted_items.get(name) ?? []);
        // Forgotten once given, or a second undo would double the items.
        state.deleted_items.delete(name);
      }
      return { message: `Gave back ${count} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_clear_empty_backpack_memory(state) {
      // Clears it for everybody, not just the selected player; the backpacks stay as they are.
      state.deleted_items.clear();
      return { message: "Deleted backpacks are forgotten.", deleted_backpack: memoryOf(state) };
    },
  },
} satisfies Feature<BackpackState>;
