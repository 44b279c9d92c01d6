/**
 * What a replay asks of the game, and what that answers. Each is an action of the game's bridge: its name here follows
 * "mission_save_replay_". All payloads also carry the run's `id` and the game's `session`, once there are any.
 */

import type { Place, ReplaySpec } from "./replay_spec.ts";

/** The character that is replayed, and the one that is loaded while its save is edited. */
export type Role = "original" | "other";
/** Whether the character is loaded for the first or the second time. */
export type Cycle = 0 | 1;

/** By these names the game's loader knows the two characters: "C_1" for "1.sav". */
export type Slots = Record<Role, string>;

type Nothing = Record<string, never>;

interface Session {
  /** Both change when the game is started anew. */
  session: string;
  pid: number;
}

/** What became of one of `ReplayCommands`. */
export interface ReplayCallRecord {
  /** "returned" once the command has finished. */
  state: string;
  result?: { ok?: boolean; message?: string };
  /** It failed within the game. */
  error?: string;
}

export interface ReplayGameStatus extends Session {
  /** A character is loaded and can be played. */
  loaded: boolean;
  /** Why none is. */
  message?: string;
  /** The loaded character: 32 lower-case hexadecimal digits. */
  guid?: string;
  /** The current map's name in lower case. */
  world?: string;
  /** False while a map still loads. */
  travel_loaded?: boolean;
  /** The run that holds the replay controls. */
  lease?: string | null;
  lease_data?: { original_guid: string; spec: ReplaySpec };
  /** What this run has sent, by `callKey`. */
  calls?: Record<string, ReplayCallRecord>;
}

/** Where the loaded character stands in its mission. */
export interface ReplayCapture extends Session {
  guid: string;
  spec: ReplaySpec;
}

/** Questions, and what the game itself does only once: they may be sent again and again. */
export interface ReplayQuestions {
  status: { payload: Nothing; reply: ReplayGameStatus };
  loader_bind: { payload: { slots: Slots; holding_guid: string }; reply: object };
  station_check: {
    payload: Nothing;
    reply: { at_station?: boolean; placement_ready?: boolean; message?: string };
  };
  station_placement_status: { payload: Nothing; reply: { placement_verified?: boolean } };
  check: {
    payload: { encounter?: true };
    reply: { boundary_ready?: boolean; encounter_ready?: boolean };
  };
  placement_ready: { payload: Nothing; reply: { placement_ready?: boolean; message?: string } };
  placement_status: { payload: { cycle: Cycle }; reply: { placement_verified?: boolean } };
  track: { payload: Nothing; reply: { tracked?: boolean } };
  /** Gives the replay controls back. */
  close: { payload: Nothing; reply: object };
  restore_guard: {
    payload: Nothing;
    reply: Session & Pick<ReplayGameStatus, "loaded" | "guid" | "lease">;
  };
  capture: { payload: Nothing; reply: ReplayCapture };
}

/** Commands that change something each time. None is ever sent twice: the game remembers those of the current run. */
export interface ReplayCommands {
  begin: {
    payload: {
      mission: string;
      checkpoint: number;
      acknowledge_shared_progress: true;
      bookmark_spec?: ReplaySpec;
    };
    reply: Session & { guid: string; spec: ReplaySpec };
  };
  loader_refresh: { payload: { role: Role; cycle: Cycle }; reply: object };
  loader_select: { payload: { role: Role; cycle: Cycle; slot: string }; reply: object };
  picker: { payload: { role: Role; cycle: Cycle }; reply: object };
  travel: { payload: Nothing; reply: object };
  station_place: { payload: Nothing; reply: object };
  place: { payload: { cycle: Cycle }; reply: object };
  refresh: { payload: Nothing; reply: object };
}

/** The name under which the game remembers a command of a run, such as "loader_select_other_0". */
export const callKey = (
  command: keyof ReplayCommands,
  payload: { role?: Role; cycle?: Cycle; [other: string]: unknown },
): string => [command, payload.role, payload.cycle].filter((part) => part !== undefined).join("_");

export const gameAction = (name: keyof ReplayQuestions | keyof ReplayCommands): string =>
  `mission_save_replay_${name}`;

export const distanceBetween = (from: Place, to: Place): number =>
  Math.hypot(from.x - to.x, from.y - to.y, from.z - to.z);
