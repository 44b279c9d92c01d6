import type { Feature, GameState } from "../state.ts";
import { playersIn } from "./party.ts";

export const startBackpacks = () => ({
  /** By player, the items that were deleted and can be given back. */
  deleted_items: {} as Record<string, string[]>,
});

function memoryOf({ players, deleted_items }: GameState) {
  const remembered = players
    .map(({ index, name }) => ({ index, name, count: deleted_items[name]?.length ?? 0 }))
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
    chaos_empty_backpack(state, { serials }) {
      if (!Array.isArray(serials) || !serials.length) throw new Error("The backpack is empty already.");
      for (const { name } of playersIn(state, "selected")) {
        state.deleted_items[name] = [...(state.deleted_items[name] ?? []), ...serials.map(String)];
      }
      return { message: `Deleted ${serials.length} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_undo_empty_backpack(state) {
      const names = playersIn(state, "selected").map(({ name }) => name);
      const count = names.flatMap((name) => state.deleted_items[name] ?? []).length;
      if (!count) throw new Error(`Nothing of ${names.join(", ")} was deleted.`);
      for (const name of names) delete state.deleted_items[name];
      return { message: `Gave back ${count} item(s).`, deleted_backpack: memoryOf(state) };
    },
    chaos_clear_empty_backpack_memory(state) {
      state.deleted_items = {};
      return { message: "Deleted backpacks are forgotten.", deleted_backpack: memoryOf(state) };
    },
  },
};
