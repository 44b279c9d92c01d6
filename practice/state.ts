/**
 * The practice game without its network: what it knows, what it can do, what it tells.
 *
 * A new command is a row in its feature's table. A new feature is a file in `features/`, named in `features`
 * and, when it remembers something, in `startGameState`.
 */

import type { ActionReply, BridgeStatus } from "../app/shared/bridge.ts";
import { messageOf } from "../app/shared/errors.ts";
import { withoutPasswords } from "../app/shared/without_passwords.ts";
import { backpacks, startBackpacks } from "./features/backpacks.ts";
import { capacity, startCapacity } from "./features/capacity.ts";
import { challenges, startChallenges } from "./features/challenges.ts";
import { characters, startCharacters } from "./features/characters.ts";
import { combat, startCombat } from "./features/combat.ts";
import { connection } from "./features/connection.ts";
import { debugCamera, startDebugCamera } from "./features/debug_camera.ts";
import { deliveries, startDeliveries } from "./features/deliveries.ts";
import { drops, remember, startDrops } from "./features/drops.ts";
import { fog, startFog } from "./features/fog.ts";
import { liveMods, startLiveMods } from "./features/live_mods.ts";
import { locations, startLocations } from "./features/locations.ts";
import { loot, startLoot } from "./features/loot.ts";
import { movement, startMovement } from "./features/movement.ts";
import { party, startParty } from "./features/party.ts";
import { plainCommands } from "./features/plain_commands.ts";
import { quickMenu, startQuickMenu } from "./features/quick_menu.ts";
import { startToggles, toggles } from "./features/toggles.ts";
import { startVehicles, vehicles } from "./features/vehicles.ts";

const features: readonly Feature[] = [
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
];

export const startGameState = (names: readonly string[]) => ({
  ...startParty(names),
  ...startLoot(),
  ...startToggles(),
  ...startQuickMenu(Object.keys(actions)),
  ...startDeliveries(),
  ...startChallenges(),
  ...startLiveMods(),
  ...startFog(),
  ...startDebugCamera(),
  ...startCharacters(),
  ...startBackpacks(),
  ...startCapacity(),
  ...startLocations(),
  ...startVehicles(),
  ...startCombat(),
  ...startDrops(),
  ...startMovement(names),
  /** Every desktop that ever reported, and whether it is still there. */
  desktop_sessions: new Map<string, boolean>(),
  /** Laid over each status as it is: for what no command brings about. */
  status: {} as Partial<BridgeStatus>,
});

export type GameState = ReturnType<typeof startGameState>;

export type Payload = Readonly<Record<string, unknown>>;

/** Refuses by throwing what it has to say; any reply is a success. `now` is in milliseconds. */
export type Action = (state: GameState, payload: Payload, now: number) => ActionReply;

export interface Feature {
  actions: Readonly<Record<string, Action>>;
  /** Its members of the status. */
  status?: (state: GameState, now: number) => Partial<BridgeStatus>;
  /** Does what was due by `now`: before a command runs, and before a status is told. */
  catchUp?: (state: GameState, now: number) => void;
}

const actions: Readonly<Record<string, Action>> = Object.assign(
  {},
  ...features.map(({ actions }) => actions),
);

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
