/** Replies that are too large for one message wait here, and are fetched in parts. */

import { createHash, randomBytes } from "node:crypto";
import { Readable } from "node:stream";
import { setImmediate as nextTurn } from "node:timers/promises";
import { createGzip } from "node:zlib";
import type { DesktopTransferTicket } from "../../shared/desktop_api.ts";
import { LARGEST_BYTES, PART_BYTES } from "./limits.ts";
import { createShelf } from "./shelf.ts";

const MOST_WAITING = 8;

/** A phone needs its time to unpack as well. */
const WORTH_PACKING = 0.9;

/** All at once, the largest reply would keep the host from everything else for a tenth of a second. */
async function digestOf(wire: Buffer): Promise<string> {
  const hash = createHash("sha256");
  for (let at = 0; at < wire.length; at += PART_BYTES) {
    hash.update(wire.subarray(at, at + PART_BYTES));
    await nextTurn();
  }
  return hash.digest("hex");
}

export function createTransfers(now: () => number) {
  const waiting = createShelf<Buffer>(now);
  /** Those that are being compressed. */
  let coming = 0;

  async function ticketFor(client: string, json: Buffer[], bytes: number): Promise<DesktopTransferTicket> {
    const packed = Buffer.concat(await Readable.from(json).pipe(createGzip()).toArray());
    const isSmaller = packed.length < bytes * WORTH_PACKING;
    const wire = isSmaller ? packed : Buffer.concat(json);
    const sha256 = await digestOf(wire);
    const id = randomBytes(16).toString("hex");
    waiting.put(client, id, wire);
    return {
      transfer: {
        id,
        parts: Math.ceil(wire.length / PART_BYTES),
        bytes: wire.length,
        decodedBytes: bytes,
        encoding: isSmaller ? "gzip" : "identity",
        sha256,
      },
    };
  }

  return {
    /**
     * The reply itself, or the ticket with which its phone fetches it. Its JSON comes in pieces: to join them takes as
     * long as to read them.
     */
    async pack<Reply>(client: string, json: Buffer[]): Promise<Reply | DesktopTransferTicket> {
      const bytes = json.reduce((sum, { length }) => sum + length, 0);
      if (bytes <= PART_BYTES) return JSON.parse(Buffer.concat(json).toString());
      if (bytes > LARGEST_BYTES) throw new Error("Desktop result exceeds the transfer limit");
      if (waiting.size() + coming >= MOST_WAITING) {
        throw new Error("Finish downloading the previous desktop results first");
      }
      coming++;
      try {
        return await ticketFor(client, json, bytes);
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
