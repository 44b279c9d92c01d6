/** What can be done with the picked items. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { elementGroup } from "../../../page/elements.ts";
import { setLine } from "../../../page/lines.ts";
import { actionSucceeded } from "../../../page/replies.ts";
import { switchTab } from "../../../page/tabs.ts";
import { openPanel } from "../../../page/workspace/workspace.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { fillBoostSerials, readDeliveryFields, sendSerialPayload } from "../../delivery/page/index.ts";
import { boostOutput, setTarget } from "../../party/page/index.ts";
import { openInSerialTools } from "../../serial_tools/page/index.ts";
import { describeGift, giftOutcome, messageIn } from "./gift.ts";
import { inventoryState, invSelectedEntries, serialsOf } from "./held_items.ts";
import { inventoryEls, playerNamed } from "./inventory_view.ts";

const { invStatus, invTargetSelect } = inventoryEls;

export const { invGiveTargetSelect, invSerialLevel, invSerialOverride, invSerialCopies } = elementGroup({
  invGiveTargetSelect: "select",
  invSerialLevel: "input",
  invSerialOverride: "select",
  invSerialCopies: "input",
});

const NOTHING_PICKED = "Select an item first.";

const warn = (message: string): void => setLine(invStatus, message, "warning");

async function copy(text: string, message: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    setLine(invStatus, message, "ok");
  } catch (error) {
    setLine(invStatus, "Clipboard write failed.", "bad");
    console.warn(`[ZORV] The clipboard refused: ${messageOf(error)}`);
  }
}

/** The code of the item whose details are open, whatever else is picked. */
const previewedSerial = (): string => textOf(inventoryState.invSelectedEntry?.serial);

export function invCopySerial() {
  const serial = previewedSerial();
  return serial ? copy(serial, "Serial copied.") : warn("No serial selected.");
}

export function invCopyVisibleSerials() {
  const { invSelectedKeys, invFiltered } = inventoryState;
  const isPicked = invSelectedKeys.size > 0;
  const serials = serialsOf(isPicked ? invSelectedEntries() : invFiltered);
  if (!serials.length) return warn("No selected or visible serials to copy.");
  const which = isPicked ? "selected" : "visible";
  return copy(serials.join("\n"), `Copied ${serials.length} ${which} serial(s).`);
}

export function invSendToSerialRewards() {
  const serials = serialsOf(invSelectedEntries());
  if (!serials.length) return warn(NOTHING_PICKED);
  fillBoostSerials(serials.join("\n"));
  openPanel("boost-serial");
  setLine(invStatus, `Pasted ${serials.length} serial(s) into Serial Rewards on Boosting.`, "ok");
  appendActivity(`Inventory: sent ${serials.length} serial(s) to Serial Rewards.`);
}

export function invOpenInSerialTools() {
  const serial = previewedSerial();
  if (!serial) return warn(NOTHING_PICKED);
  openInSerialTools(serial);
  openPanel("serial-tools-main");
  setLine(invStatus, "Opened serial in Serial Tools.", "ok");
}

/** The editor takes no item from here: its user pastes it, from wherever he looks for it. */
export function invOpenInTarvEditor() {
  const serial = previewedSerial();
  if (!serial) return warn(NOTHING_PICKED);
  openInSerialTools(serial);
  fillBoostSerials(serial);
  switchTab("tarv-editor");
  setLine(invStatus, "Serial ready — use Tarv Editor with Serial Tools / pasted @U.", "ok");
  appendActivity("Inventory: opened item toward Tarv Editor.");
}

/** The game gives to whom it has named, so it must have named the receiver before it hears of the items. */
export async function invGiveSerialToGame(): Promise<void> {
  const serials = serialsOf(invSelectedEntries());
  if (!serials.length) return warn("Select an item with a valid @U serial first.");
  const receiver = invGiveTargetSelect.value;
  if (!receiver) return warn("Pick a Give-to player (separate from Party player / viewing).");
  const fields = readDeliveryFields({
    override: invSerialOverride,
    level: invSerialLevel,
    copies: invSerialCopies,
  });
  const gift = {
    ...fields,
    count: serials.length,
    receiver: playerNamed(receiver),
    viewed: playerNamed(invTargetSelect.value),
  };
  warn(`Sending ${describeGift(gift)}...`);
  appendActivity(`Inventory: give ${describeGift(gift)}.`);

  const named = await setTarget(receiver, { keepBoostScope: true });
  if (named?.data.ok !== true) {
    return setLine(invStatus, messageIn(named) || "Could not set give-to player.", "bad");
  }
  const result = await sendSerialPayload({
    ...fields,
    mode: "selected",
    text: serials.join("\n"),
    pane: boostOutput,
    label: "Inventory",
  });
  const message = giftOutcome(gift, result);
  setLine(invStatus, message, actionSucceeded(result) ? "ok" : "bad");
  appendActivity(`Inventory give: ${message}`);
}
