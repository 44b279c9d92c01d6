/**
 * The game's status holds long lists that hardly ever change. A phone names those that it has, by their digests, and gets
 * the digest alone in their place.
 */

import { createHash } from "node:crypto";
import type { BridgeResult } from "../../../../shared/bridge.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { isRecord } from "../../../../shared/plain_data.ts";
import type { CallOperation } from "./jobs.ts";
import { isDigest } from "./limits.ts";

const LONGEST_BYTES = 32 * 1024;
const MOST_KNOWN = 64;

interface CompactMobileStatus extends BridgeResult<unknown> {
  mobileStatus: { version: 1; texts: Record<string, string> };
}

function compactMobileStatus(result: BridgeResult, known: readonly unknown[]): CompactMobileStatus {
  const theirs = new Set(known.filter(isDigest).slice(0, MOST_KNOWN));
  const texts: Record<string, string> = {};

  function digestOf(text: string): string | undefined {
    if (Buffer.byteLength(text) <= LONGEST_BYTES) return undefined;
    const digest = createHash("sha256").update(text).digest("hex");
    if (!theirs.has(digest)) texts[digest] = text;
    return digest;
  }

  function compact(value: unknown): unknown {
    if (typeof value === "string") {
      const digest = digestOf(value);
      return digest ? { __zorv_status_text__: digest } : value;
    }
    if (Array.isArray(value)) {
      const digest = digestOf(JSON.stringify(value));
      // Whatever is in a short list is short as well.
      return digest ? { __zorv_status_json__: digest } : value;
    }
    if (!isRecord(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, compact(member)]));
  }

  return { ...result, data: compact(result.data), mobileStatus: { version: 1, texts } };
}

/** Compacts the game's status for a phone that has said which texts it knows, and nothing else. */
export const compactingStatus =
  (call: CallOperation): CallOperation =>
  async (client, method, args) => {
    const result = await call(client, method, args);
    if (method !== "bridgeRequest") return result;
    const { method: verb, path, mobileStatusHashes } = recordOf(args[0]);
    const asksForStatus = String(verb || "GET").toUpperCase() === "GET" && path === "/status";
    return asksForStatus && Array.isArray(mobileStatusHashes)
      ? compactMobileStatus(result as BridgeResult, mobileStatusHashes)
      : result;
  };
