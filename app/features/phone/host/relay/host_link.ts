import { askService } from "../../../../host/services/ask_service.ts";
import { parseForeignJson } from "../../../../host/services/foreign_json.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { sha256 } from "../../../../shared/sha256.ts";
import type { RemotePairing } from "./remote_pairing.ts";

export interface LinkTimes {
  heartbeatMs: number;
  /** A relay that has been silent for longer is gone, whatever the connection says. */
  silentMs: number;
  /** The relay forgets a room after some days, unless it is registered anew. */
  renewMs: number;
}

interface LinkOptions extends LinkTimes {
  relay: string;
  pairing: RemotePairing;
  /** Ends the link, or the attempt to make one. */
  signal: AbortSignal;
  /** Answers one sealed packet with another. */
  answer(packet: unknown): Promise<unknown>;
  opened(): void;
  /** The relay has sent what nobody can have meant. */
  rejected(): void;
}

const ANSWER_MS = 10_000;
const MAX_MESSAGE_BYTES = 3 * 1024 * 1024;
/** Nothing in the relay's answers is of use, but one that has some words to say has not failed. */
const MAX_ANSWER_BYTES = 1024 * 1024;

const roomAt = (relay: string, { room }: RemotePairing, route: string): string =>
  `${relay}/room/${room}/${route}`;

const credentials = ({ owner }: RemotePairing) => ({ Authorization: `Bearer ${owner}` });

async function tell(relay: string, pairing: RemotePairing, route: string, body: object, stop?: AbortSignal) {
  const { reply } = await askService(roomAt(relay, pairing, route), {
    method: "POST",
    headers: { ...credentials(pairing), "Content-Type": "application/json" },
    body: JSON.stringify(body),
    // Nobody else is to be told who we are.
    redirect: "manual",
    withinMs: ANSWER_MS,
    largest: MAX_ANSWER_BYTES,
    ...(stop && { stop }),
  });
  if (!reply.ok) throw new Error(`Remote service unavailable (${reply.status}); retrying automatically`);
}

export const revokeRoom = (relay: string, pairing: RemotePairing): Promise<void> =>
  tell(relay, pairing, "revoke", {});

/**
 * Keeps a link to the relay for as long as it lasts, and fails where none could be made or it broke. Gives whether it
 * has only come of age, and the next one is due at once.
 */
export async function holdLink(options: LinkOptions): Promise<boolean> {
  const { relay, pairing, signal, heartbeatMs, silentMs, renewMs } = options;
  await tell(relay, pairing, "register", { phoneHash: await sha256(pairing.phone) }, signal);
  // Most players never need it.
  const { WebSocket } = await import("ws");
  signal.throwIfAborted();

  const socket = new WebSocket(roomAt(relay, pairing, "host").replace(/^http/, "ws"), {
    headers: credentials(pairing),
    handshakeTimeout: ANSWER_MS,
    maxPayload: MAX_MESSAGE_BYTES,
    perMessageDeflate: false,
  });
  const end = () => socket.terminate();
  signal.addEventListener("abort", end);

  let heardAt = performance.now();
  let isDue = false;
  let isBroken = false;
  const timers: NodeJS.Timeout[] = [];

  socket.on("open", () => {
    const beat = () => {
      if (performance.now() - heardAt > silentMs) end();
      else socket.send('{"type":"ping"}');
    };
    const renew = () => {
      isDue = true;
      end();
    };
    timers.push(setInterval(beat, heartbeatMs), setTimeout(renew, renewMs));
    options.opened();
  });
  socket.on("message", async (message) => {
    try {
      const { type, id, packet } = recordOf(parseForeignJson(String(message)));
      if (type === "pong") {
        heardAt = performance.now();
        return;
      }
      const reply = await options.answer(packet);
      // The phone asks again where its answer was lost.
      if (socket.readyState === socket.OPEN) socket.send(JSON.stringify({ id, packet: reply }));
    } catch {
      if (!signal.aborted) options.rejected();
    }
  });
  socket.on("error", () => {
    isBroken = true;
  });

  await new Promise((resolve) => socket.once("close", resolve));
  for (const timer of timers) clearTimeout(timer);
  signal.removeEventListener("abort", end);
  if (isBroken) throw new Error("Remote connection lost; reconnecting automatically");
  return isDue;
}
