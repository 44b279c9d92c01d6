import { randomUUID } from "node:crypto";
import type { BridgeClient } from "../../../host/bridge/bridge_client.ts";
import { messageOf } from "../../../shared/errors.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import { sharedRun } from "../../../shared/shared_run.ts";
import type { DesktopPriorityInfo, PakPriorityResult } from "../shared/index.ts";
import type { PakCallOptions } from "./dashboard/shift_pak_priority.ts";

/** Keeps our dashboard in the game's folder ahead of a competing one. */
export interface PakPriority {
  /** The folder of our dashboard. */
  bundleRoot: string;
  resolveTarget(): Promise<{ ok: boolean; gameRoot?: string; runningMismatch?: boolean; message?: string }>;
  gameRunning(): unknown;
  reconcile(bundleRoot: string, gameRoot: string, options: PakCallOptions): Promise<PakPriorityResult>;
  release(gameRoot: string, options: PakCallOptions): Promise<PakPriorityResult>;
  /** Hears what a check has found, unless it is the same as before. */
  changed?(found: PakPriorityResult): void;
}

interface DesktopPriorityOptions {
  /** The bridge client's own: a heartbeat that fails is no failed command of the player's. */
  request: BridgeClient["request"];
  /** Left out, nothing in the game's folder is checked, and `info` says just that. */
  paks?: PakPriority;
  intervalMs?: number;
  pakIntervalMs?: number;
  onError?: (error: unknown) => void;
}

const HEARTBEAT_MS = 2000;
const GOODBYE_MS = 1500;
/** A game that has stopped answering gets no more: the player may want to start us anew, and would wait for it. */
const LAST_WORDS_MS = HEARTBEAT_MS + GOODBYE_MS;

/** Tells the game's side that this desktop is there, for as long as it is, and gives back what it holds at the end. */
export function createDesktopPriority({
  request,
  paks,
  intervalMs = 3000,
  pakIntervalMs = 10_000,
  onError = () => {},
}: DesktopPriorityOptions) {
  const clientId = randomUUID().replaceAll("-", "");
  const seenGameRoots = new Set<string>();
  const timers: NodeJS.Timeout[] = [];
  const info: DesktopPriorityInfo = {
    runtime: { ok: false, message: "Waiting for the game bridge." },
    pak: { ok: true, status: "waiting", message: "" },
  };
  let stopping: Promise<void> | undefined;

  const say = (active: boolean, timeoutMs: number) =>
    request({
      method: "POST",
      path: "/desktop-session",
      payload: { client_id: clientId, active },
      timeoutMs,
    });

  const heartbeat = sharedRun(async () => {
    try {
      info.runtime = runtimeOf(await say(true, HEARTBEAT_MS));
    } catch (error) {
      info.runtime = { ok: false, message: messageOf(error) };
      onError(error);
    }
  });

  async function checkedPaks({ resolveTarget, reconcile, ...paks }: PakPriority): Promise<PakPriorityResult> {
    try {
      const { ok, gameRoot, runningMismatch, message } = await resolveTarget();
      if (!ok || !gameRoot || runningMismatch) {
        const reason = message || "Select the active Borderlands 4 installation.";
        return { ok: false, status: "unverified", message: reason };
      }
      seenGameRoots.add(gameRoot);
      // From here on the quit gives back what was taken; nothing more may be.
      if (stopping) return info.pak;
      const { bundleRoot, gameRunning } = paks;
      return await reconcile(bundleRoot, gameRoot, { gameRunning, clientId });
    } catch (error) {
      onError(error);
      return { ok: false, status: "error", message: messageOf(error) };
    }
  }

  const pakCheck = sharedRun(async () => {
    if (!paks) return;
    const { message: before } = info.pak;
    info.pak = await checkedPaks(paks);
    if (info.pak.message !== before) paks.changed?.(info.pak);
  });

  async function sayGoodbye(): Promise<void> {
    // What is under way would otherwise report us as present after we have gone.
    await heartbeat.current();
    await say(false, GOODBYE_MS).catch(onError);
  }

  async function giveBack(): Promise<void> {
    for (const timer of timers) clearInterval(timer);
    const outOfTime = new Promise((resolve) => void setTimeout(resolve, LAST_WORDS_MS).unref());
    await Promise.race([sayGoodbye(), outOfTime]);
    await pakCheck.current();
    if (!paks) return;
    for (const gameRoot of seenGameRoots) {
      await paks.release(gameRoot, { gameRunning: paks.gameRunning, clientId }).catch(onError);
    }
  }

  const unlessStopped = (run: () => Promise<void>) => async () => {
    if (!stopping) await run();
  };
  const priority = {
    heartbeat: unlessStopped(heartbeat),
    checkPaks: unlessStopped(pakCheck),
    start(): void {
      if (stopping || timers.length) return;
      for (const [check, interval] of [
        [priority.heartbeat, intervalMs],
        [priority.checkPaks, pakIntervalMs],
      ] as const) {
        void check();
        timers.push(setInterval(check, interval).unref());
      }
    },
    /** Never fails; every call gives the one promise. */
    stop(): Promise<void> {
      stopping ??= giveBack();
      return stopping;
    },
    info: (): DesktopPriorityInfo => info,
  };
  return priority;
}

function runtimeOf({ ok, status, data }: Awaited<ReturnType<BridgeClient["request"]>>) {
  const { ok: accepted, message, desktop_session: session } = data;
  if (!ok || accepted !== true || !isRecord(session)) {
    const reason =
      status === 404
        ? "Install the bundled SDK and restart Borderlands 4 to enable desktop priority."
        : String(message || "Waiting for the game bridge.");
    return { ok: false, message: reason };
  }
  const { guard, error } = session;
  const outdated = guard === "unsupported_peer";
  return {
    ...session,
    ok: !error && !outdated && guard !== "recovery_failed",
    message: String(error || (outdated ? "The competing SDK version needs a compatibility update." : "")),
  };
}
