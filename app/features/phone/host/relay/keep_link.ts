import { setTimeout as delay } from "node:timers/promises";
import { messageOf } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { sealingContexts } from "../../shared/remote_afk.ts";
import { open, seal } from "../../shared/remote_crypto.ts";
import { holdLink, type LinkTimes } from "./host_link.ts";
import type { RemotePairing } from "./remote_pairing.ts";

export interface KeptTimes extends LinkTimes {
  /** Between two attempts. */
  retryMs: number;
}

/** What has changed. */
export interface LinkNews {
  connected?: boolean;
  /** Empty once all is well again. */
  lastError?: string;
}

interface KeptLink extends KeptTimes {
  relay: string;
  pairing: RemotePairing;
  signal: AbortSignal;
  /** Answers what the phone asks; may fail. */
  answer(request: unknown): Promise<unknown>;
  tell(news: LinkNews): void;
}

/** Keeps the phone's way open until the signal ends it, whatever becomes of the relay meanwhile. */
export async function keepLink({ answer, tell, retryMs, ...link }: KeptLink): Promise<void> {
  const { pairing, signal } = link;
  const contexts = sealingContexts(pairing.room);

  /** Fails for what the phone has not sealed. */
  async function answerSealed(packet: unknown): Promise<unknown> {
    const request = await open(pairing.key, packet, contexts.request);
    // The phone may have been thrown out while its packet was opened.
    signal.throwIfAborted();
    const result = await answer(request).catch((error) => ({
      ok: false,
      status: 400,
      data: { ok: false, message: messageOf(error) },
    }));
    return seal(pairing.key, { id: recordOf(request).id, result }, contexts.response);
  }

  while (!signal.aborted) {
    const isDue = await holdLink({
      ...link,
      answer: answerSealed,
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
