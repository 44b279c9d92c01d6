/**
 * The game's side of a mission replay that goes by way of the save. What it has had done is remembered, so that whoever
 * missed an answer can look it up.
 */

import {
  callKey,
  gameAction,
  type ReplayCommands,
} from "../../app/features/mission_replay/shared/game_commands.ts";
import type { ReplaySpec } from "../../app/features/mission_replay/shared/replay_spec.ts";
import { messageOf } from "../../app/shared/errors.ts";
import type { Action, Feature, Payload } from "../feature.ts";
import { autosave, guidOf, loadCharacter, slotsIn } from "./character_saves.ts";
import { type Answers, type Calls, commands, PICKING_MS, questions } from "./replay_commands.ts";
import { STATION, specialOf, specOf } from "./replay_sections.ts";
import {
  type Lease,
  leaseOf,
  playedCharacter,
  type ReplayState,
  sessionOf,
  startReplay,
} from "./replay_state.ts";

/**
 * All refusals come before the lease is set, so a failed begin changes nothing. The session in the
 * reply, together with the id, is what later calls of this replay must show.
 */
function begin(state: ReplayState, { id, mission, checkpoint, ...payload }: Payload) {
  const { save_replay } = state;
  const original_guid = guidOf(playedCharacter(state));
  if (save_replay.paused) throw new Error(save_replay.paused);
  if (payload.acknowledge_shared_progress !== true) throw new Error("Changes to missions were not allowed.");
  if (state.players.length > 1) throw new Error("Visitors must leave before a mission is replayed.");
  if (save_replay.lease) throw new Error("Another replay holds the game.");
  // A bookmark brings its own spec, and specOf is not asked. Otherwise specOf throws for a point
  // that no save can reach.
  const spec = (payload.bookmark_spec as ReplaySpec | undefined) ?? specOf(mission, checkpoint);
  save_replay.lease = { id: String(id), original_guid, spec, calls: {} };
  return { ...sessionOf(state), guid: original_guid, spec };
}

/** Whoever asks for something must be the one that holds the game. */
function checkCaller(state: ReplayState, { id, session }: Payload): Lease {
  // The session is made anew whenever the state starts, so an id from an earlier start is not
  // enough.
  const lease = leaseOf(state);
  if (lease.id !== id || state.save_replay.session !== session)
    throw new Error("Another replay holds the game.");
  return lease;
}

/** The bridge's actions for these. */
const named = <Name extends keyof Calls>(
  table: Answers<Name>,
  wrap: (name: Name, run: Action<ReplayState>) => Action<ReplayState>,
): Record<string, Action<ReplayState>> =>
  Object.fromEntries(
    Object.entries(table).map(([name, run]) => [
      gameAction(name as Name),
      wrap(name as Name, run as Action<ReplayState>),
    ]),
  );

/**
 * These are answered without a lease. The other questions throw when no replay is running or the
 * caller is not its holder.
 */
const FOR_EVERYBODY: readonly string[] = ["status", "restore_guard", "capture"];

const answer =
  (name: string, reply: Action<ReplayState>): Action<ReplayState> =>
  (state, payload, now) => {
    if (!FOR_EVERYBODY.includes(name)) checkCaller(state, payload);
    return reply(state, payload, now);
  };

/** Runs once for each replay, and remembers how it went. */
const runOnce =
  (name: keyof ReplayCommands, run: Action<ReplayState>): Action<ReplayState> =>
  (state, payload, now) => {
    // Both checks stand before the try, so a stranger's call leaves no record, and a repeated one
    // does not overwrite the first result.
    const { calls } = checkCaller(state, payload);
    const key = callKey(name, payload);
    if (calls[key]) throw new Error(`"${key}" was sent twice.`);
    try {
      const result = { ok: true, ...run(state, payload, now) };
      calls[key] = { state: "returned", result };
      return result;
    } catch (error) {
      // A failure takes up the key as well: after "place_0" has failed, only a call with another
      // key can run. The error is passed on, so the caller hears of it directly too.
      calls[key] = { state: "returned", result: { ok: false, message: messageOf(error) } };
      throw error;
    }
  };

/** Of a mission on another map the game only makes out that it has begun, and takes that for done. */
function forgetObjectives(state: ReplayState): void {
  const { spec, original_guid } = leaseOf(state);
  const { world, checkpoint, restore_active_objectives = [] } = spec.section;
  const isElsewhere = state.place.map !== world && guidOf(playedCharacter(state)) === original_guid;
  // A bookmark is always affected, a selection only if it lists objectives to restore. Checkpoint
  // 0 then becomes progress 1, isAtBoundary turns false, and the save has to be edited again once
  // the character is on the right map.
  if (isElsewhere && (spec.kind === "bookmark" || restore_active_objectives.length)) {
    state.missions.progress.set(spec.mission, checkpoint + 1);
  }
}

export const saveReplay = {
  start: startReplay,

  actions: {
    ...named(questions, answer),
    ...named(commands, runOnce),
    [gameAction("begin")]: begin,

    /** The player of the host picks the next character. */
    load_character_late_join(state, { target_player }, now) {
      // Anyone but the player at index 0 gets a plain answer, and no character changes.
      if (target_player !== 0 || !state.character_saves) return { message: "Done." };
      const slots = slotsIn(state);
      const next = slots.indexOf(playedCharacter(state).slot) + 1;
      // The remainder leads from the last slot back to the first: with three slots, 3 % 3 is 0.
      loadCharacter(state, slots[next % slots.length], now, PICKING_MS);
      return { message: "Choose a character in the game." };
    },
  },

  catchUp(state, now) {
    const { save_replay, character } = state;
    const { travel, lease } = save_replay;
    // An arrival is noticed by comparing objects, not guids. This comes before the journey below,
    // so forgetObjectives still sees the map on which the character was loaded.
    if (character && character !== save_replay.arrived) {
      save_replay.arrived = character;
      save_replay.arrivedAt = now;
      if (lease) forgetObjectives(state);
    }
    if (travel && travel.until <= now) {
      save_replay.travel = undefined;
      // The surroundings have to settle anew after a journey. If it ends at 1,001,500, isSettled
      // is true from 1,002,500 on.
      save_replay.arrivedAt = now;
      state.place = { map: travel.map, station: "" };
      // Copied, so that the position does not share an object with the constants.
      state.position = { ...(specialOf(lease?.spec.mission ?? "").arrival ?? STATION) };
      // Stands last, so the state handed over already has the new map and position.
      autosave(state);
    }
  },
} satisfies Feature<ReplayState>;
