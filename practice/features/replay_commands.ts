/** What the game answers to a replay that has it. */

import {
  distanceBetween,
  type ReplayCommands,
  type ReplayQuestions,
} from "../../app/features/mission_replay/shared/game_commands.ts";
import type { ReplaySection } from "../../app/features/mission_replay/shared/replay_spec.ts";
import { guidIn, guidOf, loadCharacter, slotsIn } from "./character_saves.ts";
import { isCompleted, missionNamed, playFrom } from "./missions.ts";
import { specialOf } from "./replay_sections.ts";
import {
  isPlaced,
  isSettled,
  leaseOf,
  playedCharacter,
  put,
  type ReplayState,
  sectionOf,
  sessionOf,
} from "./replay_state.ts";

const TRAVEL_MS = 1500;
const ENCOUNTER_MS = 1000;
/** The player in front of the game needs so long to pick a character. */
export const PICKING_MS = 700;
const AT_STATION = 500;

export type Calls = ReplayQuestions & ReplayCommands;
/**
 * Ties each name to its own payload and reply, so a table that lacks an answer does not compile.
 */
export type Answers<Names extends keyof Calls> = {
  [Name in Names]: (state: ReplayState, payload: Calls[Name]["payload"], now: number) => Calls[Name]["reply"];
};

const DONE = {};

/** The game has taken up what the save says of the mission. */
const isAtBoundary = (state: ReplayState): boolean => {
  // Two things must hold: the original character is the one loaded, and his progress stands
  // exactly at the checkpoint. One step further counts as not there, which is what
  // forgetObjectives in save_replay.ts relies on.
  const { spec, original_guid } = leaseOf(state);
  const isOriginal = guidOf(playedCharacter(state)) === original_guid;
  return isOriginal && state.missions.progress.get(spec.mission) === spec.section.checkpoint;
};

export const questions: Answers<keyof ReplayQuestions> = {
  status(state) {
    const { character, character_problem, place } = state;
    const { lease, travel } = state.save_replay;
    // Answers without a character or a lease too, so a caller can watch a load or a journey go by.
    // While travel is set, travel_loaded is false; catchUp clears it on arrival.
    return {
      ...sessionOf(state),
      loaded: character !== undefined,
      ...(character ? { guid: guidOf(character) } : { message: character_problem }),
      world: place.map.toLowerCase(),
      travel_loaded: !travel,
      lease: lease?.id ?? null,
      ...(lease && { lease_data: { original_guid: lease.original_guid, spec: lease.spec } }),
      calls: lease?.calls ?? {},
    };
  },

  loader_bind(state, { slots, holding_guid }) {
    const { original_guid } = leaseOf(state);
    // The original slot must hold the character of the lease, the other slot the one the caller
    // names, and the two must differ.
    const isMeant = guidIn(state, slots.original) === original_guid;
    if (!isMeant || guidIn(state, slots.other) !== holding_guid || holding_guid === original_guid) {
      throw new Error("These are not the two characters of the replay.");
    }
    return DONE;
  },

  station_check(state, _payload, now) {
    // A section without a station is measured against the player's own position. The distance is
    // then 0, and only the settling of the surroundings counts.
    const station = sectionOf(state).station_location ?? state.position;
    const placement_ready = isSettled(state, now);
    const at_station = placement_ready && distanceBetween(state.position, station) <= AT_STATION;
    return { at_station, placement_ready, message: at_station ? "" : "You are not at the respawn station." };
  },
  station_placement_status: (state, _payload, now) => ({ placement_verified: isPlaced(state, now) }),

  check(state, { encounter }, now) {
    // Before track has run, the time is infinite and no encounter is ever ready. Tracked at
    // 1,000,000, it is ready from 1,001,000 on.
    const { trackedAt = Number.POSITIVE_INFINITY } = leaseOf(state);
    const boundary_ready = isAtBoundary(state);
    return { boundary_ready, ...(encounter && { encounter_ready: now >= trackedAt + ENCOUNTER_MS }) };
  },

  placement_ready(state, _payload, now) {
    // For a mission marked so, the answer stays false however long one waits.
    const { isOutOfReach = false } = specialOf(leaseOf(state).spec.mission);
    const placement_ready = isSettled(state, now) && !isOutOfReach;
    return { placement_ready, message: placement_ready ? "" : "The surroundings are not there yet." };
  },
  placement_status: (state, _payload, now) => ({ placement_verified: isPlaced(state, now) }),

  track(state, _payload, now) {
    const lease = leaseOf(state);
    // Questions may be repeated, so the first time is kept; a second track would otherwise start
    // the wait for the encounter again.
    lease.trackedAt ??= now;
    playFrom(state, lease.spec.mission, lease.spec.section.checkpoint);
    return { tracked: true };
  },

  close(state) {
    // The remembered calls go with the lease, and further calls of this run are refused.
    state.save_replay.lease = undefined;
    return DONE;
  },

  restore_guard(state) {
    // status reads neither payload nor time, hence the empty object and the 0.
    const { loaded, guid = "", lease = null } = questions.status(state, {}, 0);
    return { ...sessionOf(state), loaded, guid, lease };
  },

  capture(state) {
    const guid = guidOf(playedCharacter(state));
    const { progress, tracked } = state.missions;
    const checkpoint = progress.get(tracked.current);
    if (checkpoint === undefined || isCompleted(state, tracked.current)) {
      throw new Error("No mission is being played.");
    }
    const { title, name, objectives } = missionNamed(tracked.current);
    // The objectives are a list of one, the one at the checkpoint: checkpoint 1 takes the second.
    // Past the end the list is empty.
    const section: ReplaySection = {
      world: state.place.map,
      checkpoint,
      placement: "exact",
      location: { ...state.position },
      initial_objectives: objectives.slice(checkpoint, checkpoint + 1),
    };
    return { ...sessionOf(state), guid, spec: { kind: "selection", mission: name, title, section } };
  },
};

/**
 * "begin" is left out because it creates the lease that these commands need.
 */
export const commands: Answers<Exclude<keyof ReplayCommands, "begin">> = {
  loader_refresh: () => DONE,
  loader_select(state, { slot }, now) {
    loadCharacter(state, slot, now);
    return DONE;
  },

  /** The player picks the right one at once. */
  picker(state, { role }, now) {
    const { original_guid } = leaseOf(state);
    // For "original" the slot with the leased guid is wanted, for the other role the first slot
    // whose guid differs.
    const isWanted = (slot: string) => (guidIn(state, slot) === original_guid) === (role === "original");
    loadCharacter(state, slotsIn(state).find(isWanted), now, PICKING_MS);
    return DONE;
  },

  travel(state, _payload, now) {
    // Called only because it throws when no character is loaded.
    playedCharacter(state);
    // Only notes the journey. The map changes in catchUp, once the time has passed: begun at
    // 1,000,000, it can end from 1,001,500 on.
    state.save_replay.travel = { map: sectionOf(state).world, until: now + TRAVEL_MS };
    return DONE;
  },

  station_place(state, _payload, now) {
    // A section without a station location makes put throw, as does a world that has not settled.
    put(state, sectionOf(state).station_location, now);
    return DONE;
  },
  place(state, _payload, now) {
    put(state, sectionOf(state).location, now);
    return DONE;
  },
  refresh: () => DONE,
};
