/**
 * The practice game without its network: what it knows, what it can do, what it tells.
 *
 * A new command is a row in its feature's table. A new feature is a file in `features/`, named in `list`.
 */

import type { ActionReply, BridgeStatus } from "../app/shared/bridge.ts";
import { messageOf } from "../app/shared/errors.ts";
import { withoutPasswords } from "../app/shared/without_passwords.ts";
import type { Action, Feature, Payload, RememberedBy, SaveFolder } from "./feature.ts";
import { afkLobby } from "./features/afk_lobby.ts";
import { backpacks } from "./features/backpacks.ts";
import { capacity } from "./features/capacity.ts";
import { challenges } from "./features/challenges.ts";
import { characterSaves } from "./features/character_saves.ts";
import { characters } from "./features/characters.ts";
import { combat } from "./features/combat.ts";
import { connection } from "./features/connection.ts";
import { debugCamera } from "./features/debug_camera.ts";
import { deliveries } from "./features/deliveries.ts";
import { dialogueSkip } from "./features/dialogue_skip.ts";
import { drops, remember } from "./features/drops.ts";
import { fog } from "./features/fog.ts";
import { fullProgress } from "./features/full_progress.ts";
import { hoard } from "./features/hoard.ts";
import { itemPools } from "./features/item_pools.ts";
import { liveMods } from "./features/live_mods.ts";
import { locations } from "./features/locations.ts";
import { loot } from "./features/loot.ts";
import { missionJobs } from "./features/mission_jobs.ts";
import { missionObjectives } from "./features/mission_objectives.ts";
import { missionPractice } from "./features/mission_practice.ts";
import { missionRuns } from "./features/mission_runs.ts";
import { missions } from "./features/missions.ts";
import { movement } from "./features/movement.ts";
import { nativeCards } from "./features/native_cards.ts";
import { party } from "./features/party.ts";
import { plainCommands } from "./features/plain_commands.ts";
import { quickMenu } from "./features/quick_menu.ts";
import { saveReplay } from "./features/save_replay.ts";
import { spawner } from "./features/spawner.ts";
import { toggles } from "./features/toggles.ts";
import { travel } from "./features/travel.ts";
import { vehicles } from "./features/vehicles.ts";

const list = [
  party,
  loot,
  toggles,
  quickMenu,
  drops,
  deliveries,
  challenges,
  connection,
  liveMods,
  fog,
  debugCamera,
  characters,
  backpacks,
  capacity,
  plainCommands,
  locations,
  vehicles,
  combat,
  movement,
  nativeCards,
  spawner,
  hoard,
  itemPools,
  travel,
  missions,
  missionJobs,
  missionRuns,
  missionObjectives,
  missionPractice,
  fullProgress,
  dialogueSkip,
  characterSaves,
  saveReplay,
  afkLobby,
] as const;

type GameState = RememberedBy<(typeof list)[number]> & {
  /** Laid over each status as it is: for what no command brings about. */
  status: Partial<BridgeStatus>;
};

const features: readonly Feature<GameState>[] = list;

const actions: Readonly<Record<string, Action<GameState>>> = Object.assign(
  {},
  ...features.map(({ actions }) => actions),
);

export function startGameState(party: readonly string[], saves?: SaveFolder): GameState {
  const setup = { party, commands: Object.keys(actions), saves };
  return Object.assign({ status: {} }, ...features.map(({ start }) => start?.(setup)));
}

function catchUp(state: GameState, now: number): void {
  for (const feature of features) feature.catchUp?.(state, now);
}

export function perform(state: GameState, action: string, payload: Payload, now: number): ActionReply {
  catchUp(state, now);
  try {
    const run = Object.hasOwn(actions, action) && actions[action];
    if (!run) throw new Error(`The practice game does not know the command "${action}".`);
    const reply = run(state, payload, now);
    const entry = state.quick_menu.catalog[action];
    if (entry) {
      // The page shows this record and stores it in slots, where a password has no place.
      remember(state, { action, label: entry.basic, payload: withoutPasswords(payload) });
    }
    return { ok: true, ...reply };
  } catch (error) {
    return { ok: false, message: messageOf(error) };
  }
}

export function statusOf(state: GameState, now: number): BridgeStatus {
  catchUp(state, now);
  return {
    ok: true,
    name: "Plovrin external bridge",
    started: true,
    snapshot_ready: true,
    ...Object.assign({}, ...features.map(({ status }) => status?.(state, now))),
    ...state.status,
  };
}
