import type { CommandFailure, RequestBridge } from "../../../host/bridge/bridge_requests.ts";
import { type Clock, resultOfPutOff } from "../../../host/bridge/put_off_command.ts";
import { type ActionReply, type ActionRequest, isResultPath } from "../../../shared/bridge.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { RequestSaveReplay } from "./game_link.ts";

const TIMEOUT_S = 15;
const LONGEST_MS = 20_000;

export interface RequestSaveReplayOptions extends Clock {
  requestBridge: RequestBridge;
  commandFailure(failure: CommandFailure): unknown;
}

/** Sends a command once, and follows one that the game puts off until it has run. */
export function createRequestSaveReplay({
  requestBridge,
  commandFailure,
  ...clock
}: RequestSaveReplayOptions): RequestSaveReplay {
  function told(action: string, result: ActionReply): ActionReply {
    if (result.ok !== false) return result;
    const message = textOf(result.message, result.error) || "Queued command failed";
    // The replay waits for the game's answer, not for the report.
    (async () => commandFailure({ action, status: 200, message }))().catch(() => {});
    return result;
  }

  return async (action, payload = {}) => {
    const { data, unanswered } = await requestBridge({
      method: "POST",
      path: "/action",
      payload: { action, payload, timeout: TIMEOUT_S } satisfies ActionRequest,
      timeoutMs: LONGEST_MS,
    });
    const reply: ActionReply = data;
    if (!reply.queued) return unanswered ? { ...reply, unanswered } : reply;

    const { result_url: path } = reply;
    if (!isResultPath(path)) {
      throw new Error("Unexpected replay result reference; inspect status before continuing");
    }
    const result = await resultOfPutOff(path, requestBridge, clock);
    if (result) return told(action, result);
    throw new Error("Replay action is still unconfirmed; it will not be resent.");
  };
}
