/** The way for a phone that is away from home: one link to the relay, for as long as the user wants it. */

import { setTimeout as delay } from "node:timers/promises";
import { messageOf } from "../../../../shared/errors.ts";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { type RelayPairingPayload, type RemoteAfkInfo, sealingContexts } from "../../shared/remote_afk.ts";
import { open, seal } from "../../shared/remote_crypto.ts";
import type { PhoneServices } from "../phone_services.ts";
import { holdLink, type LinkTimes, revokeRoom } from "./host_link.ts";
import { makePairing, PairingDamaged, type PairingStore, type RemotePairing } from "./remote_pairing.ts";
import { createRemoteRequests } from "./remote_requests.ts";

interface RemoteAfkOptions extends Partial<LinkTimes> {
  relay: string;
  store: PairingStore;
  services: PhoneServices;
  onChange(info: RemoteAfkInfo): void;
  retryMs?: number;
}

const TIMES: LinkTimes = { heartbeatMs: 25_000, silentMs: 65_000, renewMs: 6 * 60 * 60_000 };

/** By then the damaged pairing has gone, which is all that was asked for. */
const ignoreDamage = (error: unknown): undefined => {
  if (!(error instanceof PairingDamaged)) throw error;
};

const RELAY_AWAY = "Access disabled on this PC. Relay unavailable; the old pairing cannot control this PC.";

export function createRemoteAfk({
  relay,
  store,
  services,
  onChange,
  retryMs = 5000,
  ...times
}: RemoteAfkOptions) {
  const requests = createRemoteRequests(services);
  /** Switching on and off reads and writes the pairing's file. */
  const inTurn = createJobQueue(1);
  /** Whoever switches it off means all that was asked for before. */
  let timesStopped = 0;
  let pairing: RemotePairing | undefined;
  /** Ends the link; there is one exactly while remote access is on. */
  let link: AbortController | undefined;
  let connected = false;
  let lastError = "";
  let isLeftBehind = false;

  const info = (): RemoteAfkInfo => ({
    ...{ enabled: link !== undefined, connected, lastError },
    ...(isLeftBehind && { isLeftBehind }),
  });
  function tell(news: { connected?: boolean; lastError?: string }): void {
    connected = news.connected ?? connected;
    lastError = news.lastError ?? lastError;
    try {
      onChange(info());
    } catch (error) {
      lastError = messageOf(error);
    }
  }

  /** Fails for what the phone has not sealed. */
  async function answer(
    { key, room }: RemotePairing,
    signal: AbortSignal,
    packet: unknown,
  ): Promise<unknown> {
    const contexts = sealingContexts(room);
    const request = await open(key, packet, contexts.request);
    // It may have been switched off while the packet was opened.
    signal.throwIfAborted();
    const result = await requests.answer(request).catch((error) => ({
      ...{ ok: false, status: 400 },
      data: { ok: false, message: messageOf(error) },
    }));
    return seal(key, { id: recordOf(request).id, result }, contexts.response);
  }

  async function keepLink(pairing: RemotePairing, signal: AbortSignal): Promise<void> {
    while (!signal.aborted) {
      const isDue = await holdLink({
        ...{ ...TIMES, ...times, relay, pairing, signal },
        answer: (packet) => answer(pairing, signal, packet),
        opened: () => tell({ connected: true, lastError: "" }),
        rejected: () => tell({ lastError: "Rejected an invalid remote request" }),
      }).catch((error) => {
        if (!signal.aborted) tell({ lastError: messageOf(error) });
        return false;
      });
      if (signal.aborted) return;
      tell({ connected: false });
      if (!isDue) await delay(retryMs, undefined, { signal }).catch(() => {});
    }
  }

  function cutLink(): void {
    link?.abort();
    link = undefined;
    connected = false;
  }

  function connect(pairing: RemotePairing): void {
    cutLink();
    link = new AbortController();
    void keepLink(pairing, link.signal);
  }

  function enable({ pairsAnew }: { pairsAnew: boolean }): Promise<RemoteAfkInfo> {
    const before = timesStopped;
    const isStopped = () => timesStopped !== before;
    return inTurn(async () => {
      if (isStopped() || link) return info();
      try {
        pairing = await store.load();
        if (isStopped()) return info();
        if (!pairing) {
          if (!pairsAnew) return info();
          pairing = makePairing();
          await store.save(pairing);
        }
      } catch (error) {
        // The page goes on asking how things stand, and is to hear of it then, too.
        lastError = messageOf(error);
        throw error;
      }
      if (isStopped()) return info();
      connect(pairing);
      isLeftBehind = false;
      tell({ lastError: "" });
      return info();
    });
  }

  /** Gives the pairing that was removed. */
  async function forgetPairing(): Promise<RemotePairing | undefined> {
    try {
      const old = pairing ?? (await store.load().catch(ignoreDamage));
      pairing = undefined;
      requests.forget();
      await store.remove();
      isLeftBehind = false;
      return old;
    } catch (error) {
      isLeftBehind = true;
      const text = `Remote access is off for now, but the next start brings it back: its pairing could not be removed. Disable it once more. (${messageOf(error)})`;
      tell({ lastError: text });
      throw new Error(text);
    }
  }

  return {
    info,
    start: () => enable({ pairsAnew: true }),
    /** After a start of the application: as the user has left it. */
    restore: () => enable({ pairsAnew: false }),

    /** Throws the phone out, at once and for good. */
    stop(): Promise<RemoteAfkInfo> {
      timesStopped++;
      cutLink();
      tell({});
      return inTurn(async () => {
        const old = await forgetPairing();
        tell({ lastError: "" });
        if (old) await revokeRoom(relay, old).catch(() => tell({ lastError: RELAY_AWAY }));
        return info();
      });
    },

    pairing(): RelayPairingPayload {
      if (!link || !pairing) throw new Error("Enable remote AFK first");
      const { room, phone, key } = pairing;
      return { v: 3, relay, room, token: phone, key, name: "Brassfern Remote AFK" };
    },

    /** The connection may look sound, and be long dead: the computer has slept. */
    reconnect(): void {
      if (link && pairing) connect(pairing);
    },

    /** The pairing stays for the next start. */
    shutdown(): void {
      timesStopped++;
      cutLink();
    },
  };
}
