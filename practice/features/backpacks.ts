import type { Feature, GameState } from "../state.ts";
import { playersIn } from "./party.ts";

const ITEMS_AT_START = 3;

export const startBackpacks = () => ({
  /** By player, the codes of the items; whoever is missing still has what he came with. */
  backpacks: new Map<string, string[]>(),
  /** By player, the items that were deleted and can be given back. */
  deleted_items: new Map<string, string[]>(),
});

const backpackOf = ({ backpacks }: GameState, name: string): string[] =>
  backpacks.get(name) ?? Array.from({ length: ITEMS_AT_START }, (_, place) => `@UPractice${place}Of${name}`);

function memoryOf({ players, deleted_items }: GameState) {
  const remembered = players
    .map(({ index, name }) => ({ index, name, count: deleted_items.get(name)?.length ?? 0 }))
    .filter(({ count }) => count > 0);
  return {
    player_count: remembered.length,
    item_count: remembered.reduce((sum, { count }) => sum + count, 0),
    players: remembered,
  };
}

export const backpacks: Feature = {
  status: (state) => ({ deleted_backpack: memoryOf(state) }),

  actions: {
    read_inventory(state, { target_player }) {
      const [player] = playersIn(state, "selected", target_player);
      const name = player?.name ?? "";
      const backpack = backpackOf(state, name).map((serial, backpack_index) => ({
        serial,
        backpack_index,
        origin: "backpack",
      }));
      const inventory = { equipped: [], backpack, truncated: false };
      return { message: `${name} carries ${backpack.length} item(s).`, reading: name, inventory };
    },
    /** Takes everything, and remembers what it was told of. */
    chaos_empty_backpack(state, { serials }) {
      const [player] = playersIn(state, "selected");
      const name = player?.name ?? "";
      const count = backpackOf(state, name).length;
      if (!count) throw new Error("The backpack is empty already.");
      const told = Array.isArray(serials) ? serials.map(String) : [];
      state.deleted_items.set(name, [...(state.deleted_items.get(name) ?? []), ...told]);
      state.backpacks.set(name, []);
      return { message: `Deleted ${count} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_undo_empty_backpack(state) {
      const names = playersIn(state, "selected").map(({ name }) => name);
      const count = names.flatMap((name) => state.deleted_items.get(name) ?? []).length;
      if (!count) throw new Error(`Nothing of ${names.join(", ")} was deleted.`);
      for (const name of names) {
        state.backpacks.set(name, [...backpackOf(state, name), ...(state.deleted_items.get(name) ?? [])]);
        state.deleted_items.delete(name);
      }
      return { message: `Gave back ${count} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_clear_empty_backpack_memory(state) {
      state.deleted_items.clear();
      return { message: "Deleted backpacks are forgotten.", deleted_backpack: memoryOf(state) };
    },
  },
};
