import type { ActionReply, BridgeResult } from "../../shared/bridge.ts";
import { messageOf } from "../../shared/errors.ts";
import type { HostResult } from "../../shared/page_api.ts";
import { appendActivity } from "../activity/activity_log.ts";
import { bridgeAction, type Payload } from "../bridge_action.ts";
import { setOutput } from "../lines.ts";
import { resultMessage, unwrapActionData } from "../replies.ts";
import { humanActionLabel } from "./action_label.ts";
import { sendWithPassword } from "./action_password.ts";
import { withoutPasswords } from "./without_passwords.ts";

/** The game's last reply, or the page's own word where the command ended without one; `replies.ts` reads both. */
export type ActionResult = BridgeResult<ActionReply> | HostResult;

/** A command as buttons, the pins of the in-game Quick Menu and tests share it. */
export interface GameAction {
  action: string;
  /** What its button says. */
  label?: string;
  /** Reads the controls at the moment of sending. */
  payload?: () => Payload;
  waitMs?: number;
  /** What a Quick Menu slot keeps of it, if not the payload; false: it belongs in no slot. */
  pin?: (() => Payload) | false;
  /** Another way than `runAction`, for commands that run over several players. */
  route?: (command: GameAction, pane: HTMLElement | null) => Promise<ActionResult>;
}

export const sendGameAction = (command: GameAction, pane: HTMLElement | null = null): Promise<ActionResult> =>
  command.route?.(command, pane) ?? runAction(command.action, command.payload?.(), pane, command.waitMs);

/** Sends a command and tells how it went, in the feature's pane and in the activity log. */
export async function runAction(
  action: string,
  payload: Payload = {},
  pane: HTMLElement | null = null,
  waitMs = 30_000,
): Promise<ActionResult> {
  const sending = `Sending ${humanActionLabel(action)}...`;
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
