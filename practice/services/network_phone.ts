/** A phone in the same network that has scanned the QR code for pairing. */

import type { buildMobilePairingPayload } from "../../app/features/phone/page/pairing/pairing_details.ts";
import type { PhoneDesktopReply } from "../../app/features/phone/shared/desktop_api.ts";
import { createScriptedPhone } from "./scripted_phone.ts";

export type NetworkPhone = ReturnType<typeof networkPhone>;

export function networkPhone({ hosts, port, code }: ReturnType<typeof buildMobilePairingPayload>) {
  async function reach(path: string, body?: unknown) {
    const reply = await fetch(`http://${hosts[0]}:${port}${path}`, {
      method: body === undefined ? "GET" : "POST",
      // On a busy machine, one that is kept may have been closed by the time that it is used again.
      headers: { "X-ZORV-Pairing-Code": code, Connection: "close" },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    return { status: reply.status, data: (await reply.json()) as Record<string, unknown> };
  }
  return {
    reach,
    command: async (action: string, payload: object = {}) =>
      (await reach("/action", { action, payload, timeout: 8 })).data,
    ...createScriptedPhone(async (request) => {
      const { status, data } = await reach("/desktop", request);
      return { ok: status === 200, status, data } as PhoneDesktopReply;
    }),
  };
}
