/*
 * Keeps backpack and bank sizes by player name and sets them for the selected player, for all, or
 * for those who differ. Each way checks the payload in `readSizes` and writes through `setSizes`.
 */
import type { RosterPlayer } from "../../app/shared/bridge.ts";
import type { Feature, Payload } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const AT_START = { backpack_size: 20, bank_size: 30 };

const start = () => ({
  /** By player's name; whoever is missing has what he came with. */
  capacities: new Map<string, typeof AT_START>(),
});

type State = PartyState & ReturnType<typeof start>;

function readSizes(payload: Payload): typeof AT_START {
  const [backpack_size, bank_size] = [Number(payload.backpack_size), Number(payload.bank_size)];
  // Written as a negation so that NaN, which a missing size becomes, is refused like 0.
  if (!(backpack_size >= 1 && bank_size >= 1)) throw new Error("Backpack and bank need a size each.");
  return { backpack_size, bank_size };
}

function setSizes({ capacities }: State, players: readonly RosterPlayer[], payload: Payload) {
  // Read before the loop, so a bad payload changes nobody.
  const sizes = readSizes(payload);
  for (const { name } of players) capacities.set(name, sizes);
  const names = players.map(({ name }) => name).join(", ");
  return { message: `Backpack ${sizes.backpack_size}, bank ${sizes.bank_size} for ${names}.` };
}

export const capacity = {
  start,

  actions: {
    set_backpack_bank_selected: (state, payload) => setSizes(state, playersIn(state, "selected"), payload),
    set_backpack_bank_all: (state, payload) => setSizes(state, playersIn(state, "all"), payload),

    // Can be repeated without effect. If the party starts with 20 and 30 and 50 and 30 are asked
    // for, the first call sets everybody and the next applies 0; a player who joins later is then
    // the only one set.
    auto_inventory_sizes(state, payload) {
      if (payload.enabled !== true) return { message: "Sizes are left alone.", applied: 0 };
      const sizes = readSizes(payload);
      const without = state.players.filter(({ name }) => {
        const { backpack_size, bank_size } = state.capacities.get(name) ?? AT_START;
        return backpack_size !== sizes.backpack_size || bank_size !== sizes.bank_size;
      });
      if (without.length === 0) return { message: "Everybody has these sizes.", applied: 0 };
      return { ...setSizes(state, without, payload), applied: without.length };
    },
  },
} satisfies Feature<State>;
