/** What the game answers to the commands of a replay. Its mod may have been changed: read it with care. */

import type { ActionReply } from "../../../shared/bridge.ts";
import type { ReplaySpec } from "./replay_spec.ts";

/** The game that runs now, which a restart or another session changes. */
interface GameSession {
  session?: string;
  pid?: number;
}

/** What became of a command that the game carries out once for each replay. */
export interface ReplayCallRecord {
  /** "returned" once it has run. */
  state?: string;
  result?: ActionReply;
  /** How it broke off within the game. */
  error?: string;
}

/** Of "mission_save_replay_status". */
export interface ReplayGameStatus extends ActionReply, GameSession {
  /** A character is there and can be played; otherwise `message` says why not. */
  loaded?: boolean;
  /** Of that character: 32 lower-case hex digits. */
  guid?: string;
  /** The map's name in lower case. */
  world?: string;
  /** False while a map is still loading. */
  travel_loaded?: boolean;
  /** The id of the replay that the game is held for. */
  lease?: string;
  lease_data?: { original_guid?: string; spec?: ReplaySpec };
  calls?: Readonly<Record<string, ReplayCallRecord>>;
}

/** Of "mission_save_replay_begin". */
export interface ReplayBeginning extends ActionReply, GameSession {
  guid?: string;
  spec?: ReplaySpec;
}

/** Of "mission_save_replay_capture": the loaded character, and the mission state that he is in. */
export interface ReplayCapture extends ActionReply, GameSession {
  guid?: string;
  spec?: ReplaySpec;
}
