/** Sends the sizes again and again, so that players get them who are still loading in. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { type Kind, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction, type Payload } from "../../../page/game/bridge_action.ts";
import { stateSlice } from "../../../page/state.ts";
import type { ActionReply, BridgeResult } from "../../../shared/bridge.ts";
import { createJobQueue } from "../../../shared/job_queue.ts";
import { numberOf, textOf } from "../../../shared/loose_values.ts";
import { backpackSize, bankSize, inventoryPayload, inventoryStatus } from "./capacity.ts";

const ACTION = "auto_inventory_sizes";
const FIRST_MS = 250;
const PAUSE_MS = 2000;
const OFFLINE = "Bridge offline / waiting for players for automatic inventory sizing.";

const { autoInventorySizes } = elementGroup({ autoInventorySizes: "input" });

const sizing = stateSlice({
  /** The tick that is due or under way; null while the box is not ticked. */
  autoInventoryTimer: null as number | null,
  autoInventoryLastMessage: "",
});

/** As they stood when the player last left a field: half a number must not reach the party. */
let sizes: Payload = {};

const takeSizes = (): void => {
  sizes = inventoryPayload();
};

type Reply = BridgeResult<ActionReply> | null;

/** The game must not hear "on" after "off". */
const inTurn = createJobQueue(1);

/** Null where the host itself could not answer. */
const send = (enabled: boolean, waitMs: number): Promise<Reply> =>
  inTurn(() => bridgeAction(ACTION, { ...sizes, enabled }, waitMs)).catch(() => null);

function schedule(delay: number): void {
  sizing.autoInventoryTimer = window.setTimeout(tick, delay);
}

async function tick(): Promise<void> {
  const timer = sizing.autoInventoryTimer;
  const reply = await send(true, 12_000);
  // The box was cleared meanwhile, and may be ticked anew.
  if (timer !== sizing.autoInventoryTimer) return;
  tell(reply);
  schedule(PAUSE_MS);
}

function tell(reply: Reply): void {
  const isApplied = (numberOf(reply?.data.applied) ?? 0) > 0;
  const message = reply?.status
    ? textOf(reply.data.message) || "Automatic inventory sizing checked."
    : OFFLINE;
  // Said once: it would fill the log overnight, and take the line from what the player does meanwhile.
  if (!isApplied && message === sizing.autoInventoryLastMessage) return;
  sizing.autoInventoryLastMessage = message;
  setLine(inventoryStatus, message, isApplied ? "ok" : "warning");
  appendActivity(`${ACTION}: ${message}`);
}

function announce(message: string, kind: Kind): void {
  setLine(inventoryStatus, message, kind);
  appendActivity(message);
}

function toggle(): void {
  clearTimeout(sizing.autoInventoryTimer ?? undefined);
  if (autoInventorySizes.checked) {
    takeSizes();
    sizing.autoInventoryLastMessage = "";
    announce("Auto inventory enabled.", "ok");
    schedule(FIRST_MS);
  } else {
    sizing.autoInventoryTimer = null;
    announce("Auto inventory disabled.", "warning");
    void send(false, 8000);
  }
}

export function wireAutomaticSizing(): void {
  for (const field of [backpackSize, bankSize]) field.addEventListener("change", takeSizes);
  autoInventorySizes.addEventListener("change", toggle);
}
