/** The one road on which the page hands items to players. */

import {
  annotateDeliveryFailureMessage,
  deliveryReadiness,
} from "../../../page/actions/delivery_readiness.ts";
import { type ActionResult, runAction } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { setLine } from "../../../page/lines.ts";
import { actionSucceeded, messageIn } from "../../../page/replies.ts";
import { startSerialDeliveryProgressWatch } from "../../../page/status_polling.ts";
import { messageOf } from "../../../shared/errors.ts";
import { ensureSelectedTarget, namedBoostTargetProblem, type Scope } from "../../party/page/index.ts";
import { serialDeliveryRows } from "../shared/delivery_rows.ts";

/** The game takes an order at once and works through it by itself; its status tells how far it is. */
const ORDER_MS = 2500;

export interface Delivery {
  mode: Scope;
  text: string;
  /** Of each item. */
  copies?: number;
  /** The items are brought to the level. */
  override: boolean;
  level: number;
  /** Where the game's reply is shown. */
  pane: HTMLElement | null;
  /** Names the sender in the log. */
  label?: string;
}

export const serialActionByMode = (mode: Scope) => `give_serial_${mode}` as const;

/** Copies of an item stand together. A text that is sent once goes out as it was typed. */
export function expandSerialTextCopies(text: string, copies: number, label = "Serial delivery") {
  const rows = serialDeliveryRows(text);
  const uniqueCount = new Set(rows).size;
  const totalCount = rows.length * copies;
  if (copies === 1 || !rows.length) return { text, copies, uniqueCount, totalCount };
  appendActivity(`${label}: ${rows.length} serial(s) × ${copies} = ${totalCount} total.`);
  const repeated = rows.flatMap((row) => Array<string>(copies).fill(row));
  return { text: repeated.join("\n"), copies, uniqueCount, totalCount };
}

const ensureLiveSdkReady = deliveryReadiness({});

async function sendSerialPayload({
  mode,
  text,
  copies = 1,
  override,
  level,
  pane,
  label,
}: Delivery): Promise<ActionResult> {
  const expanded = expandSerialTextCopies(text, copies, label);
  const readiness = await ensureLiveSdkReady(pane);
  if (!readiness.ok) return readiness;
  if (mode === "selected" && !(await ensureSelectedTarget(pane))) {
    return { ok: false, message: namedBoostTargetProblem() || "No party player selected." };
  }
  const payload = {
    serial_text: expanded.text,
    serial_override_level: override,
    serial_level: level,
    code_delivery_level: level,
  };
  try {
    return await runAction(serialActionByMode(mode), payload, pane, ORDER_MS);
  } finally {
    // Also without an answer the game may be at work.
    startSerialDeliveryProgressWatch();
  }
}

/** Sends, and says in a line how it went. */
export async function deliverAndTell(line: HTMLElement, delivery: Delivery): Promise<void> {
  const fail = (message: string) =>
    setLine(line, message ? `Delivery failed: ${message}` : "Delivery failed.", "bad");
  try {
    const result = await sendSerialPayload(delivery);
    const message = messageIn(result);
    if (!actionSucceeded(result)) return fail(annotateDeliveryFailureMessage(message));
    setLine(line, message ? `Delivery accepted: ${message}` : "Delivery accepted.", "ok");
  } catch (error) {
    fail(messageOf(error));
    throw error;
  }
}
