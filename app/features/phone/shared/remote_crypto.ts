/**
 * What the phone and this computer say to each other across the relay, sealed so that the relay can neither read nor
 * change it. The phone's page has these two functions as well: the build puts them into `dist/phone`, as its
 * `zorvRemoteCrypto`.
 */

import { recordOf } from "../../../shared/loose_values.ts";
import { fromBase64, toBase64 } from "../../../shared/plain_data.ts";

/** Both texts are Base64. */
export interface SealedPacket {
  /** New for each packet. */
  iv: string;
  /** The encrypted JSON, and the 16 bytes that prove it. */
  data: string;
}

const CIPHER = "AES-GCM";
const NONCE_BYTES = 12;
const MAX_DATA_LENGTH = 3 * 1024 * 1024;

function importKey(key: string) {
  if (typeof key !== "string" || !/^[0-9a-f]{64}$/.test(key)) throw new Error("Invalid pairing key");
  const bytes = Uint8Array.from(key.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
  return crypto.subtle.importKey("raw", bytes, CIPHER, false, ["encrypt", "decrypt"]);
}

/** A packet opens only in the context in which it was sealed, which names the room and the direction. */
const settings = (iv: Uint8Array<ArrayBuffer>, context: string) => ({
  name: CIPHER,
  iv,
  additionalData: new TextEncoder().encode(context),
});

export async function seal(key: string, value: unknown, context: string): Promise<SealedPacket> {
  const iv = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const content = new TextEncoder().encode(JSON.stringify(value));
  const data = await crypto.subtle.encrypt(settings(iv, context), await importKey(key), content);
  return { iv: toBase64(iv), data: toBase64(new Uint8Array(data)) };
}

/** Fails for everything that was not sealed with this key, in this context, just as it is. */
export async function open(key: string, packet: unknown, context: string): Promise<unknown> {
  const { iv, data } = recordOf(packet);
  if (typeof data !== "string" || data.length > MAX_DATA_LENGTH) throw new Error("Invalid encrypted reply");
  const nonce = typeof iv === "string" ? fromBase64(iv) : new Uint8Array();
  if (nonce.length !== NONCE_BYTES) throw new Error("Invalid nonce");
  const opened = await importKey(key);
  const content = await crypto.subtle.decrypt(settings(nonce, context), opened, fromBase64(data));
  return JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(content));
}
