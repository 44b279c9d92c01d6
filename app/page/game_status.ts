import type { ActionReply, BridgeResult, BridgeStatus, RosterPlayer } from "../shared/bridge.ts";
import { messageOf } from "../shared/errors.ts";

const POLL_MS = 4000;
const HIDDEN_POLL_MS = 8000;

export async function readStatus(): Promise<BridgeStatus> {
  try {
    const { ok, data } = (await zorv.bridgeRequest({ path: "/status" })) as BridgeResult<BridgeStatus>;
    return { ...data, ok: ok && data?.ok === true };
  } catch (error) {
    return { ok: false, message: messageOf(error) };
  }
}

/** Reads the game's status again and again; only the newest read counts. The returned function reads it at once. */
export function pollStatus(apply: (status: BridgeStatus) => void): () => Promise<void> {
  let timer: number | undefined;
  let newest = 0;

  const poll = async (): Promise<void> => {
    clearTimeout(timer);
    const mine = ++newest;
    const status = await readStatus();
    // A later read is under way, and is the one that goes on.
    if (mine !== newest) return;
    // Set first: a status that can't be shown must not be the last one.
    timer = window.setTimeout(poll, document.hidden ? HIDDEN_POLL_MS : POLL_MS);
    apply(status);
  };
  document.addEventListener("visibilitychange", () => document.hidden || poll());
  poll();
  return poll;
}

/** Makes a player the one whom the game's commands for a single player reach. */
export async function setTarget({ index, name }: RosterPlayer): Promise<ActionReply> {
  const wait = 10;
  const { data } = await zorv.bridgeRequest({
    method: "POST",
    path: "/action",
    payload: { action: "set_target_player", payload: { target_player: `${index}|${name}` }, timeout: wait },
    timeoutMs: wait * 1000,
  });
  return data;
}
