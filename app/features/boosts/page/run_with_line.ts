import { humanActionLabel } from "../../../page/actions/action_label.ts";
import { type ActionResult, runAction } from "../../../page/actions/run_action.ts";
import type { Payload } from "../../../page/bridge_action.ts";
import { setLine } from "../../../page/lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../../../page/replies.ts";
import { messageOf } from "../../../shared/errors.ts";
import { boostOutput } from "../../party/page/index.ts";

const WAIT_MS = 20_000;

/** Sends a command whose panel has a line of its own for how it went. `show` draws what the reply tells. */
export async function runWithLine(
  line: HTMLElement,
  action: string,
  payload: Payload,
  show: (reply: unknown) => void,
): Promise<ActionResult> {
  setLine(line, `Sending ${humanActionLabel(action)}...`, "warning");
  const result = await runAction(action, payload, boostOutput, WAIT_MS).catch(
    (error): ActionResult => ({ ok: false, message: messageOf(error) }),
  );
  show(unwrapActionData(result));
  setLine(line, resultMessage(result), actionSucceeded(result) ? "ok" : "warning");
  return result;
}
