/*
 * Keeps the players of the practice game, the one who is selected and the anchor near which things
 * appear. The selection is stored as a name and looked up again among the present players whenever
 * it is needed, so it follows a player to another index and finds nobody after he has left. A
 * target given with a command goes through findPlayer, while playersIn turns a scope into a list
 * that is never empty, or throws.
 */
import type { RosterPlayer } from "../../app/shared/bridge.ts";
import type { Feature, Setup } from "../feature.ts";

const start = ({ party }: Setup) => ({
  players: party.map((name, index): RosterPlayer => ({ index, name })),
  host_player_index: 0,
  /** A name, since players change slots; empty for nobody. */
  selected_player: "",
  /** Near whom things appear. */
  spawn_anchor: "local",
});

export type PartyState = ReturnType<typeof start>;

const ANCHORS: readonly unknown[] = ["local", "selected", "party", "npc_nearest"];

const nameKey = (name: string): string => name.trim().toLowerCase();

/** "2|Bob" is Bob wherever he stands by now, and once he has left nobody: never the one who took his slot. */
function findPlayer({ players }: PartyState, target: unknown): RosterPlayer | undefined {
  const text = String(target ?? "").trim();
  // "2|Bob" loses "2|" and is sought by name alone. A bare "2" leaves no name, so the index
  // decides. "2Bob" stays whole, because neither a bar nor the end follows its digits. Empty text
  // parses to NaN, which equals no index.
  const name = nameKey(text.replace(/^\d*(\||$)/, ""));
  return players.find((player) =>
    name ? nameKey(player.name) === name : player.index === Number.parseInt(text, 10),
  );
}

/** Whom a command means; it is refused when that is nobody. */
export function playersIn(state: PartyState, scope: unknown, target?: unknown) {
  const isHost = ({ index }: RosterPlayer) => index === state.host_player_index;
  // Only a target left out falls back on the selection; null or an empty text is looked up and
  // finds nobody.
  const chosen =
    target === undefined
      ? state.players.find(({ name }) => name === state.selected_player)
      : findPlayer(state, target);
  const guests = state.players.filter((player) => !isHost(player));
  const scopes = new Map<unknown, RosterPlayer[]>([
    ["local", state.players.filter(isHost)],
    ["selected", chosen ? [chosen] : []],
    ["all", state.players],
    ["nonhost", guests],
    ["others", guests],
  ]);
  const players = scopes.get(scope);
  // An unknown scope and a known one without players end here alike, such as "nonhost" when the
  // host is alone.
  if (!players?.length) throw new Error("No player of the party is meant.");
  return players;
}

export const party = {
  start,

  status({ players, host_player_index, selected_player, spawn_anchor }) {
    const selected = players.find(({ name }) => name === selected_player);
    return {
      players,
      host_player_index,
      selected_player: selected?.name ?? "",
      selected_player_index: selected?.index ?? null,
      spawn_anchor,
    };
  },

  actions: {
    set_target_player(state, { target_player }) {
      const player = findPlayer(state, target_player);
      if (!player) throw new Error(`"${target_player}" is not in the party.`);
      const { name, index } = player;
      state.selected_player = name;
      return { message: `${name} is selected.`, selected_player: name, selected_player_index: index };
    },

    dev_spawner_set_anchor(state, { spawn_anchor }) {
      if (!ANCHORS.includes(spawn_anchor)) throw new Error(`Nothing can appear near "${spawn_anchor}".`);
      state.spawn_anchor = String(spawn_anchor);
      return { message: `Things appear near: ${spawn_anchor}.`, spawn_anchor };
    },

    kick_player(state) {
      const [player] = playersIn(state, "selected");
      if (player?.index === state.host_player_index) throw new Error("The host cannot be kicked.");
      // Those who stay keep their index, so host_player_index still points at the host.
      state.players = state.players.filter((other) => other !== player);
      state.selected_player = "";
      return { message: `${player?.name} was kicked.` };
    },
  },
} satisfies Feature<PartyState>;
