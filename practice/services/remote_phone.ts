/** A phone that has scanned the private QR code and is away from home: it reaches the application through the relay alone. */

import { randomUUID } from "node:crypto";
import { type RelayPairingPayload, sealingContexts } from "../../app/features/phone/shared/remote_afk.ts";
import { open, type SealedPacket, seal } from "../../app/features/phone/shared/remote_crypto.ts";
import type { BridgeResult } from "../../app/shared/bridge.ts";

interface RemoteRequest {
  id: string;
  time: number;
  route: string;
  payload?: unknown;
}

export type RemotePhone = ReturnType<typeof remotePhone>;

export function remotePhone({ relay, room, token, key }: RelayPairingPayload) {
  const contexts = sealingContexts(room);

  const sealed = (request: Partial<RemoteRequest> & { route: string }): Promise<SealedPacket> =>
    seal(key, { id: randomUUID(), time: Date.now(), ...request }, contexts.request);

  /** What the relay answers; fails with its status where it has nobody to pass the packet on to. */
  async function send(packet: unknown): Promise<BridgeResult> {
    const reply = await fetch(`${relay}/room/${room}/phone`, {
      method: "POST",
      headers: { Authorization: `Bearer ${token}` },
      body: JSON.stringify(packet),
    });
    if (!reply.ok) throw new Error(`The relay answers ${reply.status}`);
    const { result } = (await open(key, await reply.json(), contexts.response)) as { result: BridgeResult };
    return result;
  }

  return {
    sealed,
    send,
    ask: async (route: string, payload?: unknown) => send(await sealed({ route, payload })),
  };
}
