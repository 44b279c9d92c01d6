/**
 * Brings a lobby's settings to the game. Those with long item lists go in parts, each of which the game acknowledges
 * before the next one is sent; the last request starts the lobby with what has arrived.
 */

import type { Payload } from "../../../page/game/bridge_action.ts";
import { unwrapActionData } from "../../../page/game/replies.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";
import { toBase64 } from "../../../shared/plain_data.ts";
import { sha256 } from "../../../shared/sha256.ts";

type Reply = BridgeResult<ActionReply>;

interface Sending {
  request(action: string, payload: Payload): Promise<Reply>;
  /** The game's mod may be older than lists of this length. */
  isSupported: boolean;
  /** Hears how many parts have arrived. */
  arrived?(parts: number, all: number): void;
  /** The player does not want it any more. */
  cancelled?: AbortSignal;
}

const IN_ONE_BYTES = 512 * 1024;
const PART_BYTES = 192 * 1024;

const TOO_OLD =
  "Update the SDK mod and restart Borderlands to use large AFK loot lists. Your saved lists have been kept.";
const NOT_CONFIRMED = "AFK list transfer was not confirmed. Start again.";
const MISCOUNTED = "AFK list transfer acknowledgement did not match. Start again.";
export const CANCELLED = "AFK start cancelled.";

export async function sendConfig(action: string, payload: Payload, sending: Sending): Promise<Reply> {
  const { request, isSupported, arrived, cancelled } = sending;
  const bytes = new TextEncoder().encode(JSON.stringify(payload));
  if (action !== "afk_lobby_start" || bytes.length < IN_ONE_BYTES) return request(action, payload);
  if (!isSupported) throw new Error(TOO_OLD);

  const all = Math.ceil(bytes.length / PART_BYTES);
  const upload = async (step: Payload) => confirmed(await request("afk_config_upload", step));
  const { token } = await upload({ mode: "begin" });
  let count = 0;
  try {
    for (; count < all; count++) {
      arrived?.(count, all);
      const data = toBase64(bytes.subarray(count * PART_BYTES, (count + 1) * PART_BYTES));
      const append = upload({ mode: "append", token, index: count, data });
      const reply = await unlessCancelled(append, cancelled);
      if (reply.count !== count + 1) throw new Error(MISCOUNTED);
    }
    arrived?.(count, all);
    const digest = await sha256(bytes);
    if (cancelled?.aborted) throw new Error(CANCELLED);
    return request("afk_lobby_start_uploaded", { token, count, size: bytes.length, sha256: digest });
  } catch (error) {
    const given = request("afk_config_upload", { mode: "cancel", token }).catch(() => {});
    // A game that does not answer would keep him waiting, although he has said that he does not want to.
    if (!cancelled?.aborted) await given;
    throw error;
  }
}

function confirmed(reply: Reply): ActionReply {
  const { ok, queued, message, ...rest } = recordOf(unwrapActionData(reply));
  if (ok !== true || queued) throw new Error(textOf(message) || NOT_CONFIRMED);
  return rest;
}

function unlessCancelled<Result>(run: Promise<Result>, cancelled?: AbortSignal): Promise<Result> {
  if (!cancelled) return run;
  const stopped = new Promise<never>((_resolve, reject) => {
    const stop = () => reject(new Error(CANCELLED));
    if (cancelled.aborted) stop();
    else cancelled.addEventListener("abort", stop, { once: true });
  });
  return Promise.race([run, stopped]);
}
