/**
 * Which program is the game's bridge? Anyone can listen on a port or leave a file behind, so whatever they
 * say is a claim until it has passed here.
 */

import { join } from "node:path";
import {
  BRIDGE_HOST,
  BRIDGE_PORTS,
  BRIDGE_PROTOCOL,
  BRIDGE_SERVICE,
  type BridgeEndpointFile,
  type BridgeInfo,
  type BridgeStatus,
} from "../../shared/bridge.ts";

type Claim<Of> = { readonly [Member in keyof Of]?: unknown };

export interface Candidate {
  port: number;
  /** What the game wrote down: another bridge on the same port is not the one that is meant. */
  instance?: string;
}

/** Older bridges know this port alone, and cannot name their instance. */
const OLDER_BRIDGE_PORT = BRIDGE_PORTS[0];

export const endpointFilePath = (env: Readonly<Record<string, string | undefined>>, home: string): string =>
  join(env.LOCALAPPDATA || join(home, "AppData", "Local"), "ZORV", "bridge-endpoint.json");

const isInstance = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{32}$/.test(value);

export function candidateOf(
  file: Claim<BridgeEndpointFile>,
  ports: readonly number[],
): Candidate | undefined {
  const port = ports.find((known) => known === file.port);
  return file.service === BRIDGE_SERVICE &&
    file.protocol === BRIDGE_PROTOCOL &&
    file.host === BRIDGE_HOST &&
    port !== undefined &&
    isInstance(file.instance)
    ? { port, instance: file.instance }
    : undefined;
}

/** The instance that answers, when it is the one we look for. */
export function provenInstance(info: Claim<BridgeInfo>, { port, instance }: Candidate): string | undefined {
  return info.service === BRIDGE_SERVICE &&
    info.protocol === BRIDGE_PROTOCOL &&
    info.started === true &&
    info.port === port &&
    isInstance(info.instance) &&
    (instance === undefined || info.instance === instance)
    ? info.instance
    : undefined;
}

export const mayBeOlderBridge = ({ port, instance }: Candidate): boolean =>
  port === OLDER_BRIDGE_PORT && instance === undefined;

export const isOlderBridge = (status: Claim<BridgeStatus>): boolean =>
  status.name === "Plovrin external bridge" &&
  status.ok === true &&
  status.started === true &&
  status.port === OLDER_BRIDGE_PORT;
