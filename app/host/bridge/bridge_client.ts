import { readFileSync } from "node:fs";
import { homedir } from "node:os";
import {
  BRIDGE_HOST,
  BRIDGE_PORTS,
  type BridgeRequest,
  type BridgeResult,
  INSTANCE_HEADER,
} from "../../shared/bridge.ts";
import { codeOf, messageOf } from "../../shared/errors.ts";
import { sharedRun } from "../../shared/shared_run.ts";
import {
  type Candidate,
  candidateOf,
  endpointFilePath,
  isOlderBridge,
  mayBeOlderBridge,
  provenInstance,
} from "./bridge_identity.ts";
import { exchangeJson, isSuccess, isTimeout, parseRecord } from "./json_exchange.ts";

export interface BridgeEndpoint {
  port: number;
  base: string;
  /** Older bridges have none. */
  instance: string | undefined;
}

export interface BridgeClientOptions {
  endpointFile?: string;
  ports?: readonly number[];
  exchange?: typeof exchangeJson;
  probeWaitMs?: number;
  /** Milliseconds on a clock that never jumps. */
  now?: () => number;
  /** Hears what a search found when it differs from the search before: a lost request alone is no news. */
  onEndpointChange?: (endpoint: BridgeEndpoint | null) => void;
}

export type BridgeClient = ReturnType<typeof createBridgeClient>;

const REUSE_MS = 2000;
/** A game that was there a moment ago and says nothing now is loading: a click then has time to reach it. */
const KNOWN_GAME_WAIT_MS = 6000;
const DEFAULT_WAIT_MS = 8000;
/** Node fires a longer timer at once. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** How long a caller waits: what is no number counts as not given. */
export function waitWithin(asked: unknown, least: number, most: number): number {
  const wait = typeof asked === "object" ? 0 : Number(asked);
  return Math.min(Math.max(wait || DEFAULT_WAIT_MS, least), most);
}

/** Finds the game's bridge and speaks to it. Nothing here tries twice: a command may have run unheard. */
export function createBridgeClient({
  endpointFile = endpointFilePath(process.env, homedir()),
  ports = BRIDGE_PORTS,
  exchange = exchangeJson,
  probeWaitMs = 1000,
  now = () => performance.now(),
  onEndpointChange = () => {},
}: BridgeClientOptions = {}) {
  let endpoint: BridgeEndpoint | null = null;
  let verifiedAt = 0;
  let lastFound: BridgeEndpoint | null = null;
  /** The game that was there a moment ago leaves its callers waiting, as while it loads a map. One that ends refuses them. */
  let isSilent = false;

  /** An empty record, which passes no check, when nothing usable answers. */
  async function ask(url: string, timeoutMs: number): Promise<Record<string, unknown>> {
    try {
      const { status, text } = await exchange({ url, timeoutMs });
      isSilent = false;
      return isSuccess(status) ? parseRecord(text) : {};
    } catch (error) {
      isSilent &&= isTimeout(error);
      return {};
    }
  }

  async function probe(candidate: Candidate, waitMs = probeWaitMs): Promise<BridgeEndpoint | null> {
    const { port } = candidate;
    const base = `http://${BRIDGE_HOST}:${port}`;
    const instance = provenInstance(await ask(`${base}/bridge-info`, waitMs), candidate);
    const passes =
      instance || (mayBeOlderBridge(candidate) && isOlderBridge(await ask(`${base}/status`, probeWaitMs)));
    return passes ? { port, base, instance } : null;
  }

  function writtenDown(): Candidate | undefined {
    try {
      // Every command waits for these few bytes, and asynchronously they take thirty times as long.
      return candidateOf(parseRecord(readFileSync(endpointFile, "utf8")), ports);
    } catch {
      return undefined;
    }
  }

  const search = sharedRun(async (): Promise<BridgeEndpoint | null> => {
    const known = lastFound?.port;
    isSilent = known !== undefined;
    const knownWaitMs = Math.max(probeWaitMs, KNOWN_GAME_WAIT_MS);
    const written = writtenDown();
    const isKnown = written !== undefined && written.port === known;
    let found = written ? await probe(written, isKnown ? knownWaitMs : probeWaitMs) : null;
    // Alone: a silent program on a port before it would hold every command up.
    if (!found && known) found = await probe({ port: known }, isKnown ? probeWaitMs : knownWaitMs);
    const isLoading = isSilent;
    if (!found) {
      // Together, since some systems take a second to refuse a connection; the first in the list still wins.
      const probes = ports.filter((port) => port !== known).map((port) => probe({ port }));
      for (const answer of probes) {
        found = await answer;
        if (found) break;
      }
    }
    endpoint = found;
    verifiedAt = now();
    isSilent = isLoading && !found;
    if (isSilent) return null;
    const changed = found?.base !== lastFound?.base || found?.instance !== lastFound?.instance;
    lastFound = found;
    if (changed) onEndpointChange(found);
    return found;
  });

  async function discover(force = false): Promise<BridgeEndpoint | null> {
    if (!force && endpoint && now() - verifiedAt < REUSE_MS) return endpoint;
    const searching = search.current();
    if (searching) {
      const found = await searching;
      // That search may have passed the bridge before this caller came, and a command must not rest on it.
      if (!force) return found;
    }
    return search();
  }

  /** Nothing comes between `lastLook` and the request, which is not sent when that says no. */
  async function request(
    { method = "GET", path = "/status", payload, timeoutMs }: BridgeRequest = {},
    lastLook = () => true,
  ): Promise<BridgeResult> {
    // What begins with two slashes is an address, not a route.
    if (typeof path !== "string" || !/^\/(?!\/)/.test(path)) {
      return { ok: false, status: 400, data: { ok: false, message: "Invalid bridge route" } };
    }
    let isSent = false;
    try {
      const bridge = await discover(method !== "GET");
      if (!bridge) {
        throw new Error(
          `No verified game bridge found on localhost ports ${ports.join(", ")}. Load Borderlands 4 with the ` +
            "SDK mod; see the SDK log for port reservation/bind failures",
        );
      }
      if (!lastLook()) return { ok: false, status: 0, data: { ok: false, message: "Not sent" } };
      isSent = true;
      const { status, text } = await exchange({
        url: bridge.base + path,
        method,
        headers: bridge.instance ? { [INSTANCE_HEADER]: bridge.instance } : {},
        body: payload == null ? undefined : JSON.stringify(payload),
        timeoutMs: waitWithin(timeoutMs, 1, LONGEST_WAIT_MS),
      });
      const data = parseRecord(text);
      // Another bridge than the one we verified: the game was started anew.
      if (status === 401 || status === 409) endpoint = null;
      return { ok: isSuccess(status), status, data };
    } catch (error) {
      endpoint = null;
      const message = `Game bridge unavailable: ${messageOf(error)}. Actions are not automatically retried; check status before retrying.`;
      // A game that was closed a moment ago refuses the connection: nothing went out.
      const why = isSent
        ? codeOf(error) !== "ECONNREFUSED" && { unanswered: true as const }
        : isSilent && { silent: true as const };
      return { ok: false, status: 0, data: { ok: false, message }, ...why };
    }
  }

  return {
    request,
    discover,
    /** Where the bridge is, in words for people. */
    info: () => endpoint?.base ?? "Not connected (automatic discovery)",
  };
}
