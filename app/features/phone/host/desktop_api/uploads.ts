/** Calls that are too large for one message arrive here, in parts. */

import { createHash } from "node:crypto";
import { parseForeignJson } from "../../../../host/services/foreign_json.ts";
import { isDigest, isPhoneId, LARGEST_BYTES, PART_BYTES } from "./limits.ts";
import { createShelf } from "./shelf.ts";

/**
 * For all phones together.
 */
const MOST_UPLOADS = 4;
/**
 * 128 parts of 1 MiB make exactly LARGEST_BYTES.
 */
const MOST_PARTS = 128;
/**
 * Base64 turns three bytes into four characters: 4 * 349,526 + 4 = 1,398,108, with four to spare.
 */
const LONGEST_PART = 4 * Math.ceil(PART_BYTES / 3) + 4;

interface Upload {
  parts: number;
  sha256: string;
  /**
   * By index, so a part sent again replaces itself.
   */
  received: Map<number, Buffer>;
}

const isCount = (value: unknown, least: number, most: number): value is number =>
  Number.isInteger(value) && Number(value) >= least && Number(value) <= most;

export function createUploads(now: () => number) {
  const uploads = createShelf<Upload>(now);

  function begin(client: string, id: string, parts: number, sha256: string): Upload {
    if (uploads.size() >= MOST_UPLOADS) throw new Error("File transfer busy");
    return uploads.put(client, id, { parts, sha256, received: new Map() });
  }

  return {
    /** Gives how many parts are here by now. */
    receive(client: string, { id, parts, index, base64, sha256 }: Record<string, unknown>): number {
      // The order matters: parts must be known to be a count before parts - 1 can bound the index.
      const isValid =
        isPhoneId(id) &&
        isCount(parts, 1, MOST_PARTS) &&
        isCount(index, 0, parts - 1) &&
        typeof base64 === "string" &&
        base64.length <= LONGEST_PART &&
        isDigest(sha256);
      if (!isValid) throw new Error("Invalid file transfer");
      const upload = uploads.find(client, id) ?? begin(client, id, parts, sha256);
      // A later part must agree with the first on count and digest; otherwise nothing is stored.
      if (upload.parts !== parts || upload.sha256 !== sha256) throw new Error("File transfer changed");
      upload.received.set(index, Buffer.from(base64, "base64"));
      uploads.touch(client, id);
      return upload.received.size;
    },

    /** Gives the whole of it, once. */
    take(client: string, id: unknown): unknown {
      const upload = uploads.find(client, String(id));
      // Indexes are unique and below parts, so an equal count means that none is missing.
      if (!upload || upload.received.size !== upload.parts) throw new Error("File transfer incomplete");
      // Before the digest is checked: an upload that fails it must be sent anew from its first
      // part.
      uploads.remove(client, String(id));
      // The Map has the parts in order of arrival, which may be 1 before 0.
      const parts = [...upload.received].sort(([one], [other]) => one - other).map(([, part]) => part);
      // Joined as bytes before decoding, since a character may be split between two parts.
      const whole = Buffer.concat(parts);
      const digest = createHash("sha256").update(whole).digest("hex");
      if (whole.length > LARGEST_BYTES || digest !== upload.sha256) {
        throw new Error("File transfer checksum mismatch");
      }
      return parseForeignJson(whole.toString());
    },

    // Complete uploads that were not taken go too.
    dropAll: (client: string): void => uploads.removeWhere((_upload, owner) => owner === client),
    removeForgotten: uploads.removeForgotten,
  };
}
