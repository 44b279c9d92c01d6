/** The words that the game's bridge and this application exchange. */

import { narrowedForPhone, type PageMethods } from "./page_api.ts";

export const BRIDGE_HOST = "127.0.0.1";
export const BRIDGE_PORTS: readonly number[] = [49774, 27874, 27875, 27876];
/** Runs from source may use others, so that several stand side by side: `ZORV_BRIDGE_PORTS=20000,20001`. */
export function bridgePorts({ ZORV_BRIDGE_PORTS }: Readonly<Record<string, string | undefined>>) {
  return ZORV_BRIDGE_PORTS ? ZORV_BRIDGE_PORTS.split(",").map(Number) : BRIDGE_PORTS;
}
export const BRIDGE_SERVICE = "zorv-sdk-bridge";
export const BRIDGE_PROTOCOL = 1;
export const INSTANCE_HEADER = "X-ZORV-Instance";
/** So answers a mod that is older than the command. */
export const UNKNOWN_COMMAND = /unknown (quick menu )?action/i;
/** Where a bridge listens when nothing says otherwise. */
export const DEFAULT_BRIDGE = `http://${BRIDGE_HOST}:${BRIDGE_PORTS[0]}`;

/** What the game writes down so that the application finds its bridge at once. */
export interface BridgeEndpointFile {
  service: string;
  protocol: number;
  host: string;
  port: number;
  instance: string;
}

export interface BridgeInfo {
  service: string;
  protocol: number;
  started: boolean;
  port: number;
  instance: string;
}

export interface BridgeRequest {
  method?: string;
  path?: string;
  payload?: unknown;
  timeoutMs?: number;
  /**
   * For a command that is for the named player: who that has to be, as "1|Bob"; empty for the user himself, where he has
   * named nobody. With it, somebody is named for such commands alone, and with an empty one no longer.
   */
  named?: string;
}

/** The envelope of every exchange with the game. */
export interface BridgeResult<Data = Record<string, unknown>> {
  /** The HTTP outcome; the game's own verdict is `data.ok`. */
  ok: boolean;
  /** The HTTP status; 0 when no usable reply came, 400 for a route refused before any I/O. */
  status: number;
  data: Data;
  /** The request went out, but no usable reply came back: the game may have carried it out all the same. */
  unanswered?: true;
  /** Nothing was sent: the game was there a moment ago, and leaves its callers waiting, as while it loads a map. */
  silent?: true;
  /** Nothing was sent: this is the named player now, and not the one whom the sender means. */
  named?: string;
}

export interface ActionRequest {
  action: string;
  payload: Record<string, unknown>;
  /** The caller's wait in whole seconds. */
  timeout: number;
}

/** How long the reply may take: at the end of its time, the game still says that it puts the command off. */
export const replyWaitMs = (timeout: number): number => timeout * 1000 + 1500;

export interface ActionReply {
  ok?: boolean;
  message?: string;
  error?: string;
  queued?: boolean;
  result_url?: string;
  password_required?: boolean;
  password_kind?: string;
  backpack_target?: unknown;
  [field: string]: unknown;
}

export interface QueuedActionResult {
  state: string;
  result?: ActionReply;
}

/** Where the game tells what has become of a command that it put off. */
export const isResultPath = (path: unknown): path is string =>
  typeof path === "string" && /^\/action_result\?id=[0-9a-f]{32}$/.test(path);

export interface RosterPlayer {
  index: number;
  name: string;
}

/** The highest levels that the running game allows. */
export interface GameParameters {
  player_level_cap: number;
  item_level_cap: number;
  specialization_level_cap: number;
  vault_card_level_cap: number;
}

/** How far a delivery of items has come. */
export interface SerialDeliveryProgress {
  active?: boolean;
  complete?: boolean;
  stage?: string;
  percent?: number;
  /** From 0 to 1; for games that give no percentage. */
  fraction?: number;
  /** Takes the place of the percentage. */
  label?: string;
  message?: string;
  last_message?: string;
  last_error?: string;
  status?: string;
  /** "direct" sends batches, everything else packages. */
  method?: string;
  current?: number;
  delivered?: number;
  total?: number;
  failed?: number;
  total_chunks?: number;
  current_chunk?: number;
  index?: number;
  current_chunk_serials?: number;
  total_serials?: number;
  target_label?: string;
  scope?: string;
  next_delay_seconds?: number;
  wait_remaining?: number;
  players?: DeliveryPlayer[];
}

export interface DeliveryPlayer {
  name?: string;
  total?: number;
  submitted?: number;
  done?: boolean;
  error?: string;
}

/** How far a job of many equal steps has come: challenges to complete, item pools to spawn. */
export interface BulkJobProgress {
  active?: boolean;
  message?: string;
  steps_total?: number;
  total?: number;
  steps_done?: number;
  steps_remaining?: number;
  percent?: number;
  ok_count?: number;
  failed_count?: number;
  players?: number;
}

/** A place in the game's world that the player has saved. */
export interface LocationBookmark {
  name: string;
  x: number;
  y: number;
  z: number;
}

export interface VehicleCatalogEntry {
  id: string;
  label: string;
  category: string;
  /** What the player must have unlocked to spawn it. */
  unlock: string;
  verified: boolean;
  unreleased: boolean;
}

/** For so long, the game's status may lag behind its answers. */
export const STATUS_LAG_MS = 1000;

/** The members of the game's status that the application reads so far. */
export interface BridgeStatus {
  ok: boolean;
  message?: string;
  name?: string;
  started?: boolean;
  port?: number;
  snapshot_ready?: boolean;
  players?: RosterPlayer[];
  host_player_index?: number | null;
  selected_player?: string;
  selected_player_index?: number | null;
  /** The host says it to the page: for commands, the game has named another one than people have chosen. */
  is_borrowed?: boolean;
  queue?: number;
  game_parameters?: Partial<GameParameters>;
  diagnostics?: Record<string, unknown>;
  serial_delivery?: SerialDeliveryProgress;
  challenge_bulk?: BulkJobProgress;
  itempool_bulk?: BulkJobProgress;
  location_bookmarks?: LocationBookmark[];
  vehicle_catalog?: VehicleCatalogEntry[];
  vehicle_presets?: string[];
  [member: string]: unknown;
}

export const bridgeOperations = {
  /** One request to the game; the phone reaches a short list of routes alone. */
  bridgeRequest: narrowedForPhone<[request?: BridgeRequest], BridgeResult>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof bridgeOperations> {}
}
