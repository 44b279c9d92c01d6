/** The game while a replay that goes by way of the save has it. */

import { randomUUID } from "node:crypto";
import type { ReplayCallRecord } from "../../app/features/mission_replay/shared/game_commands.ts";
import type { Place, ReplaySpec } from "../../app/features/mission_replay/shared/replay_spec.ts";
import type { CharacterState } from "./character_saves.ts";
import type { PartyState } from "./party.ts";

/** One replay at a time has the game. */
export interface Lease {
  id: string;
  original_guid: string;
  spec: ReplaySpec;
  calls: Record<string, ReplayCallRecord>;
  trackedAt?: number;
}

/** Until the world stands around a character who has just come. */
const SURROUNDINGS_MS = 1000;
const PLACING_MS = 500;

export const startReplay = () => ({
  save_replay: {
    session: randomUUID(),
    pid: process.pid,
    lease: undefined as Lease | undefined,
    /** Why no replay can begin, such as after an update of the game. */
    paused: "",
    travel: undefined as { map: string; until: number } | undefined,
    /** Who was here last. */
    arrived: undefined as CharacterState["character"],
    /** When he came, and when he was put somewhere. */
    arrivedAt: 0,
    placedAt: 0,
  },
});

export type ReplayState = CharacterState &
  PartyState &
  ReturnType<typeof startReplay> & { place: { map: string; station: string }; position: Place };

export function leaseOf({ save_replay: { lease } }: ReplayState): Lease {
  if (!lease) throw new Error("No replay holds the game.");
  return lease;
}

export const sectionOf = (state: ReplayState) => leaseOf(state).spec.section;

export function playedCharacter({ character, character_problem }: ReplayState) {
  if (!character) throw new Error(character_problem);
  return character;
}

export const sessionOf = ({ save_replay: { session, pid } }: ReplayState) => ({ session, pid });

export const isSettled = (
  { character, save_replay: { travel, arrivedAt } }: ReplayState,
  now: number,
): boolean => character !== undefined && !travel && now >= arrivedAt + SURROUNDINGS_MS;

export const isPlaced = ({ save_replay }: ReplayState, now: number): boolean =>
  now >= save_replay.placedAt + PLACING_MS;

export function put(state: ReplayState, place: Place | undefined, now: number): void {
  if (!place || !isSettled(state, now)) throw new Error("Nobody can be put there yet.");
  state.position = { ...place };
  state.save_replay.placedAt = now;
}
