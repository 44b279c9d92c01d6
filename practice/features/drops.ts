import type { Feature, Payload } from "../feature.ts";
import { type PartyState, playersIn } from "./party.ts";

const DROPS: ReadonlySet<string> = new Set([
  "drop_all_shinies",
  "chaos_drop_backpack",
  "chaos_drop_backpack_targeted",
]);

interface RecordedCommand {
  action: string;
  label: string;
  payload: Payload;
}

const start = () => ({
  last_command: null as RecordedCommand | null,
  last_drop: null as RecordedCommand | null,
  /** Whom drops are for, whoever is selected meanwhile. */
  drop_player_lock: { enabled: false, name: "" },
});

type State = PartyState & ReturnType<typeof start>;

/** What can be pinned and repeated. */
export function remember(state: State, command: RecordedCommand): void {
  state.last_command = command;
  if (DROPS.has(command.action)) state.last_drop = command;
}

export const drops = {
  start,

  status: ({ last_command, last_drop, drop_player_lock }) => ({ last_command, last_drop, drop_player_lock }),

  actions: {
    repeat_last_drop({ last_drop }) {
      if (!last_drop) throw new Error("Nothing has been dropped yet.");
      return { message: `Again: ${last_drop.label}.` };
    },

    set_drop_player_lock(state, { enabled, target_player }) {
      const [player] = enabled ? playersIn(state, "selected", target_player) : [];
      state.drop_player_lock = { enabled: Boolean(player), name: player?.name ?? "" };
      return { message: player ? `Drops are for ${player.name}.` : "Drops are for whoever is selected." };
    },
  },
} satisfies Feature<State>;
