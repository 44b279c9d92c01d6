/** Replies that are too large for one message wait here, and are fetched in parts. */

import { createHash, randomBytes } from "node:crypto";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import type { DesktopTransferTicket } from "../../shared/desktop_api.ts";
import { LARGEST_BYTES, PART_BYTES } from "./limits.ts";
import { createShelf } from "./shelf.ts";

const MOST_WAITING = 8;

/** A phone needs its time to unpack as well. */
const WORTH_PACKING = 0.9;

const compress = promisify(gzip);

export function createTransfers(now: () => number) {
  const waiting = createShelf<Buffer>(now);
  /** Those that are being compressed. */
  let coming = 0;

  async function ticketFor(client: string, json: Buffer): Promise<DesktopTransferTicket> {
    const packed = await compress(json);
    const isSmaller = packed.length < json.length * WORTH_PACKING;
    const wire = isSmaller ? packed : json;
    const id = randomBytes(16).toString("hex");
    waiting.put(client, id, wire);
    return {
      transfer: {
        id,
        parts: Math.ceil(wire.length / PART_BYTES),
        bytes: wire.length,
        decodedBytes: json.length,
        encoding: isSmaller ? "gzip" : "identity",
        sha256: createHash("sha256").update(wire).digest("hex"),
      },
    };
  }

  return {
    /** The reply itself, or the ticket with which its phone fetches it. */
    async pack<Reply>(client: string, json: Buffer): Promise<Reply | DesktopTransferTicket> {
      if (json.length <= PART_BYTES) return JSON.parse(json.toString());
      if (json.length > LARGEST_BYTES) throw new Error("Desktop result exceeds the transfer limit");
      if (waiting.size() + coming >= MOST_WAITING) {
        throw new Error("Finish downloading the previous desktop results first");
      }
      coming++;
      try {
        return await ticketFor(client, json);
      } finally {
        coming--;
      }
    },

    part(client: string, id: unknown, index: unknown): string {
      const wire = waiting.find(client, String(id));
      const at = Number.isInteger(index) ? Number(index) * PART_BYTES : -1;
      if (!wire || at < 0 || at >= wire.length) throw new Error("Desktop transfer expired or invalid");
      waiting.touch(client, String(id));
      return wire.subarray(at, at + PART_BYTES).toString("base64");
    },

    release: (client: string, id: unknown): boolean => waiting.remove(client, String(id)),
    releaseAll: (client: string): void => waiting.removeWhere((_wire, owner) => owner === client),
    removeForgotten: waiting.removeForgotten,
  };
}
