/**
 * The game's side of a mission replay that goes by way of the save. One replay at a time holds the game; what it has
 * had done is remembered, so that whoever missed an answer can look it up.
 */

import { randomUUID } from "node:crypto";
import {
  callKey,
  distanceBetween,
  gameAction,
  type ReplayCallRecord,
  type ReplayCommands,
  type ReplayQuestions,
} from "../../app/features/mission_replay/shared/game_commands.ts";
import type {
  Place,
  ReplaySection,
  ReplaySpec,
} from "../../app/features/mission_replay/shared/replay_spec.ts";
import { messageOf } from "../../app/shared/errors.ts";
import type { Action, Feature, Payload } from "../feature.ts";
import { autosave, type CharacterState, guidIn, guidOf, loadCharacter, slotsIn } from "./character_saves.ts";
import { missionNamed, playFrom } from "./missions.ts";
import type { PartyState } from "./party.ts";
import { STATION, specialOf, specOf } from "./replay_sections.ts";

interface Lease {
  id: string;
  original_guid: string;
  spec: ReplaySpec;
  calls: Record<string, ReplayCallRecord>;
  trackedAt?: number;
}

const TRAVEL_MS = 1500;
/** Until the world stands around a character who has just come. */
const SURROUNDINGS_MS = 1000;
const PLACING_MS = 500;
const ENCOUNTER_MS = 1000;
/** The player in front of the game needs so long to pick a character. */
const PICKING_MS = 700;
const AT_STATION = 500;

const start = () => ({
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

type State = CharacterState &
  PartyState &
  ReturnType<typeof start> & { place: { map: string; station: string }; position: Place };

type Calls = ReplayQuestions & ReplayCommands;
type Answers<Names extends keyof Calls> = {
  [Name in Names]: (state: State, payload: Calls[Name]["payload"], now: number) => Calls[Name]["reply"];
};

const DONE = {};

function leaseOf({ save_replay: { lease } }: State): Lease {
  if (!lease) throw new Error("No replay holds the game.");
  return lease;
}

const sectionOf = (state: State) => leaseOf(state).spec.section;

function playedCharacter({ character, character_problem }: State) {
  if (!character) throw new Error(character_problem);
  return character;
}

const sessionOf = ({ save_replay: { session, pid } }: State) => ({ session, pid });

const isSettled = ({ character, save_replay: { travel, arrivedAt } }: State, now: number): boolean =>
  character !== undefined && !travel && now >= arrivedAt + SURROUNDINGS_MS;

const isPlaced = ({ save_replay }: State, now: number): boolean => now >= save_replay.placedAt + PLACING_MS;

function put(state: State, place: Place | undefined, now: number): object {
  if (!place || !isSettled(state, now)) throw new Error("Nobody can be put there yet.");
  state.position = { ...place };
  state.save_replay.placedAt = now;
  return DONE;
}

/** The game has taken up what the save says of the mission. */
const isAtBoundary = (state: State): boolean => {
  const { spec, original_guid } = leaseOf(state);
  const isOriginal = guidOf(playedCharacter(state)) === original_guid;
  return isOriginal && state.missions.progress.get(spec.mission) === spec.section.checkpoint;
};

const questions: Answers<keyof ReplayQuestions> = {
  status(state) {
    const { character, character_problem, place } = state;
    const { lease, travel } = state.save_replay;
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
    const isMeant = guidIn(state, slots.original) === original_guid;
    if (!isMeant || guidIn(state, slots.other) !== holding_guid || holding_guid === original_guid) {
      throw new Error("These are not the two characters of the replay.");
    }
    return DONE;
  },

  station_check(state, _payload, now) {
    const station = sectionOf(state).station_location ?? state.position;
    const placement_ready = isSettled(state, now);
    const at_station = placement_ready && distanceBetween(state.position, station) <= AT_STATION;
    return { at_station, placement_ready, message: at_station ? "" : "You are not at the respawn station." };
  },
  station_placement_status: (state, _payload, now) => ({ placement_verified: isPlaced(state, now) }),

  check(state, { encounter }, now) {
    const { trackedAt = Number.POSITIVE_INFINITY } = leaseOf(state);
    const boundary_ready = isAtBoundary(state);
    return { boundary_ready, ...(encounter && { encounter_ready: now >= trackedAt + ENCOUNTER_MS }) };
  },

  placement_ready(state, _payload, now) {
    const { isOutOfReach = false } = specialOf(leaseOf(state).spec.mission);
    const placement_ready = isSettled(state, now) && !isOutOfReach;
    return { placement_ready, message: placement_ready ? "" : "The surroundings are not there yet." };
  },
  placement_status: (state, _payload, now) => ({ placement_verified: isPlaced(state, now) }),

  track(state, _payload, now) {
    const lease = leaseOf(state);
    lease.trackedAt ??= now;
    playFrom(state, lease.spec.mission, lease.spec.section.checkpoint);
    return { tracked: true };
  },

  close(state) {
    state.save_replay.lease = undefined;
    return DONE;
  },

  restore_guard(state) {
    const { loaded, guid = "", lease = null } = questions.status(state, {}, 0);
    return { ...sessionOf(state), loaded, guid, lease };
  },

  capture(state) {
    const guid = guidOf(playedCharacter(state));
    const { title, name, objectives } = missionNamed(state.missions.tracked.current);
    const checkpoint = state.missions.progress.get(name) ?? 0;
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

const commands: Answers<Exclude<keyof ReplayCommands, "begin">> = {
  loader_refresh: () => DONE,
  loader_select(state, { slot }, now) {
    loadCharacter(state, slot, now);
    return DONE;
  },

  /** The player picks the right one at once. */
  picker(state, { role }, now) {
    const { original_guid } = leaseOf(state);
    const isWanted = (slot: string) => (guidIn(state, slot) === original_guid) === (role === "original");
    loadCharacter(state, slotsIn(state).find(isWanted), now, PICKING_MS);
    return DONE;
  },

  travel(state, _payload, now) {
    playedCharacter(state);
    state.save_replay.travel = { map: sectionOf(state).world, until: now + TRAVEL_MS };
    return DONE;
  },

  station_place: (state, _payload, now) => put(state, sectionOf(state).station_location, now),
  place: (state, _payload, now) => put(state, sectionOf(state).location, now),
  refresh: () => DONE,
};

function begin(state: State, { id, mission, checkpoint, ...payload }: Payload) {
  const { save_replay } = state;
  const original_guid = guidOf(playedCharacter(state));
  if (save_replay.paused) throw new Error(save_replay.paused);
  if (payload.acknowledge_shared_progress !== true) throw new Error("Changes to missions were not allowed.");
  if (state.players.length > 1) throw new Error("Visitors must leave before a mission is replayed.");
  if (save_replay.lease) throw new Error("Another replay holds the game.");
  const spec = (payload.bookmark_spec as ReplaySpec | undefined) ?? specOf(mission, checkpoint);
  save_replay.lease = { id: String(id), original_guid, spec, calls: {} };
  return { ...sessionOf(state), guid: original_guid, spec };
}

/** Whoever asks for something must be the one that holds the game. */
function checkCaller(state: State, { id, session }: Payload): Lease {
  const lease = leaseOf(state);
  if (lease.id !== id || state.save_replay.session !== session)
    throw new Error("Another replay holds the game.");
  return lease;
}

/** The bridge's actions for these. */
const named = <Name extends keyof Calls>(
  table: Answers<Name>,
  wrap: (name: Name, run: Action<State>) => Action<State>,
): Record<string, Action<State>> =>
  Object.fromEntries(
    Object.entries(table).map(([name, run]) => [
      gameAction(name as Name),
      wrap(name as Name, run as Action<State>),
    ]),
  );

const FOR_EVERYBODY: readonly string[] = ["status", "restore_guard", "capture"];

const answer =
  (name: string, reply: Action<State>): Action<State> =>
  (state, payload, now) => {
    if (!FOR_EVERYBODY.includes(name)) checkCaller(state, payload);
    return reply(state, payload, now);
  };

/** Runs once for each replay, and remembers how it went. */
const runOnce =
  (name: keyof ReplayCommands, run: Action<State>): Action<State> =>
  (state, payload, now) => {
    const { calls } = checkCaller(state, payload);
    const key = callKey(name, payload);
    if (calls[key]) throw new Error(`"${key}" was sent twice.`);
    try {
      const result = { ok: true, ...run(state, payload, now) };
      calls[key] = { state: "returned", result };
      return result;
    } catch (error) {
      calls[key] = { state: "returned", result: { ok: false, message: messageOf(error) } };
      throw error;
    }
  };

/** Of a mission on another map the game only makes out that it has begun, and takes that for done. */
function forgetObjectives(state: State): void {
  const { spec, original_guid } = leaseOf(state);
  const { world, checkpoint, restore_active_objectives = [] } = spec.section;
  const isElsewhere = state.place.map !== world && guidOf(playedCharacter(state)) === original_guid;
  if (isElsewhere && (spec.kind === "bookmark" || restore_active_objectives.length)) {
    state.missions.progress.set(spec.mission, checkpoint + 1);
  }
}

export const saveReplay = {
  start,

  actions: {
    ...named(questions, answer),
    ...named(commands, runOnce),
    [gameAction("begin")]: begin,

    /** The player of the host picks the next character. */
    load_character_late_join(state, { target_player }, now) {
      if (target_player !== 0 || !state.character_saves) return { message: "Done." };
      const slots = slotsIn(state);
      const next = slots.indexOf(playedCharacter(state).slot) + 1;
      loadCharacter(state, slots[next % slots.length], now, PICKING_MS);
      return { message: "Choose a character in the game." };
    },
  },

  catchUp(state, now) {
    const { save_replay, character } = state;
    const { travel, lease } = save_replay;
    if (character && character !== save_replay.arrived) {
      save_replay.arrived = character;
      save_replay.arrivedAt = now;
      if (lease) forgetObjectives(state);
    }
    if (travel && travel.until <= now) {
      save_replay.travel = undefined;
      save_replay.arrivedAt = now;
      state.place = { map: travel.map, station: "" };
      state.position = { ...(specialOf(lease?.spec.mission ?? "").arrival ?? STATION) };
      autosave(state);
    }
  },
} satisfies Feature<State>;
