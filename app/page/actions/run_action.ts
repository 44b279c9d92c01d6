import type { ActionReply, BridgeResult } from "../../shared/bridge.ts";
import { messageOf } from "../../shared/errors.ts";
import type { HostResult } from "../../shared/page_api.ts";
import { withoutPasswords } from "../../shared/without_passwords.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { bridgeAction, type Payload } from "../bridge_action.ts";
import { setLine, setOutput } from "../lines.ts";
import { actionSucceeded, resultMessage, unwrapActionData } from "../replies.ts";
import { humanActionLabel } from "./action_label.ts";
import { sendWithPassword } from "./action_password.ts";

/** The game's last reply, or the page's own word where the command ended without one; `replies.ts` reads both. */
export type ActionResult = BridgeResult<ActionReply> | HostResult;

/** Sends a command and tells how it went, in the feature's pane and in the activity log. */
export async function runAction(
  action: string,
  payload: Payload = {},
  pane: HTMLElement | null = null,
  waitMs = 30_000,
  label = humanActionLabel(action),
): Promise<ActionResult> {
  const sending = `Sending ${label}...`;
  appendActivity(sending);
  setOutput(pane, sending);
  const tell = (shown: unknown, message: string) => {
    setOutput(pane, shown);
    appendActivity(`${action}: ${message}`);
  };
  try {
    const reply = await sendWithPassword(action, (unlocking) =>
      bridgeAction(action, { ...payload, ...unlocking }, waitMs),
    );
    const result = reply ? withoutPasswords(reply) : { ok: false, message: "Backpack action cancelled." };
    tell(unwrapActionData(result), resultMessage(result));
    return result;
  } catch (error) {
    // The host itself could not answer. Nobody should be left with "Sending...".
    tell(messageOf(error), messageOf(error));
    throw error;
  }
}

/** Says in a line how a command went. */
export const tellResult = (line: HTMLElement, result: ActionResult): void =>
  setLine(line, resultMessage(result), actionSucceeded(result) ? "ok" : "warning");

/** Gives a `runAction` that also tells how it went in a status line, after `show` has drawn what the game replied. */
export const toldIn =
  (line: HTMLElement, show: (reply: unknown) => void = () => {}): typeof runAction =>
  async (action, payload, pane, waitMs, label = humanActionLabel(action)) => {
    setLine(line, `Sending ${label}...`, "warning");
    try {
      const result = await runAction(action, payload, pane, waitMs, label);
      show(unwrapActionData(result));
      tellResult(line, result);
      return result;
    } catch (error) {
      setLine(line, messageOf(error), "bad");
      throw error;
    }
  };
