/** The way for a phone that is away from home: one link to the relay, for as long as the user wants it. */

import { messageOf } from "../../../../shared/errors.ts";
import { createJobQueue } from "../../../../shared/job_queue.ts";
import type { RelayPairingPayload, RemoteAfkInfo } from "../../shared/remote_afk.ts";
import type { PhoneServices } from "../phone_services.ts";
import { revokeRoom } from "./host_link.ts";
import { type KeptTimes, keepLink, type LinkNews } from "./keep_link.ts";
import { makePairing, type PairingStore, PairingUnreadable, type RemotePairing } from "./remote_pairing.ts";
import { createRemoteRequests } from "./remote_requests.ts";

interface RemoteAfkOptions extends Partial<KeptTimes> {
  relay: string;
  profile: string;
  store: PairingStore;
  services: PhoneServices;
  onChange(info: RemoteAfkInfo): void;
}

const TIMES: KeptTimes = {
  heartbeatMs: 25_000,
  silentMs: 65_000,
  renewMs: 6 * 60 * 60_000,
  retryMs: 5000,
};

/** For whoever wants it gone. */
const noneIfUnreadable = (error: unknown): undefined => {
  if (!(error instanceof PairingUnreadable)) throw error;
};

const RELAY_AWAY = "Access disabled on this PC. Relay unavailable; the old pairing cannot control this PC.";

export function createRemoteAfk({ relay, profile, store, services, onChange, ...times }: RemoteAfkOptions) {
  const requests = createRemoteRequests(services, profile);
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
  let stopping: Promise<RemoteAfkInfo> | undefined;

  const info = (): RemoteAfkInfo => ({
    enabled: link !== undefined,
    connected,
    lastError,
    ...(isLeftBehind && { isLeftBehind }),
    ...((pairing?.hasPhone ?? isLeftBehind) && { hasPhone: true }),
  });
  function tell(news: LinkNews): void {
    connected = news.connected ?? connected;
    lastError = news.lastError ?? lastError;
    try {
      onChange(info());
    } catch (error) {
      lastError = messageOf(error);
    }
  }

  function cutLink(): void {
    link?.abort();
    link = undefined;
    connected = false;
  }

  function notePhone(ofPhone: RemotePairing): void {
    if (ofPhone.hasPhone) return;
    ofPhone.hasPhone = true;
    // It may have been removed meanwhile.
    inTurn(async () => ofPhone === pairing && store.save(ofPhone)).catch(() => {});
  }

  function connect(pairing: RemotePairing): void {
    cutLink();
    link = new AbortController();
    const { signal } = link;
    const answer = (request: unknown) => {
      notePhone(pairing);
      return requests.answer(request);
    };
    void keepLink({ ...TIMES, ...times, relay, pairing, signal, answer, tell });
  }

  function enable({ pairsAnew }: { pairsAnew: boolean }): Promise<RemoteAfkInfo> {
    const before = timesStopped;
    const isStopped = () => timesStopped !== before;
    return inTurn(async () => {
      if (isStopped() || link) return info();
      try {
        pairing = await store.load().catch((error) => {
          isLeftBehind = true;
          throw error;
        });
        if (isStopped()) return info();
        if (!pairing) {
          if (!pairsAnew) return info();
          pairing = await makePairing();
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
      const old = pairing ?? (await store.load().catch(noneIfUnreadable));
      await store.remove();
      requests.forget();
      pairing = undefined;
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
      stopping = inTurn(async () => {
        const old = await forgetPairing();
        tell({ lastError: "" });
        if (old) await revokeRoom(relay, old).catch(() => tell({ lastError: RELAY_AWAY }));
        return info();
      });
      return stopping;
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

    /** Once nobody waits any more to be thrown out. */
    stopped: () => stopping,

    /** The pairing stays for the next start. */
    shutdown(): void {
      timesStopped++;
      cutLink();
    },
  };
}
