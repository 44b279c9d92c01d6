/** What can be done with the picked items. */

import { answerTo } from "../../../page/actions/answers.ts";
import { gameProblem } from "../../../page/actions/command.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { copyAndTell, setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { openPanel } from "../../../page/reveal.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { deliver, fillBoostSerials, readDeliveryFields } from "../../delivery/page/index.ts";
import { invDisplayName } from "../../item_cards/page/index.ts";
import { receiverOf } from "../../party/page/index.ts";
import { openInSerialTools } from "../../serial_tools/page/index.ts";
import { bringToEditor } from "../../tarv_editor/page/index.ts";
import { hasCode, inventoryState, invSelectedEntries, serialsOf } from "./held_items.ts";
import { inventoryEls, NOTHING_TO_GIVE, playerNamed, statusLine } from "./inventory_view.ts";

const { invTargetSelect, invGiveTargetSelect, invSerialCopies } = inventoryEls;

const { invSerialLevel, invSerialOverride } = elementGroup({
  invSerialLevel: "input",
  invSerialOverride: "select",
});

const NOTHING_PICKED = "Select an item first.";

const warn = (message: string): void => setLine(statusLine(), message, "warning");

const copy = (text: string, message: string) =>
  copyAndTell(text, statusLine(), message, "Clipboard write failed.");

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
  setLine(statusLine(), `Pasted ${serials.length} serial(s) into Serial Rewards on Boosting.`, "ok");
  appendActivity(`Inventory: sent ${serials.length} serial(s) to Serial Rewards.`);
}

export function invOpenInSerialTools() {
  const serial = previewedSerial();
  if (!serial) return warn(NOTHING_PICKED);
  openInSerialTools(serial);
  openPanel("serial-tools-main");
  setLine(statusLine(), "Opened serial in Serial Tools.", "ok");
}

/** Its code is wherever the player may look for it. */
export function invOpenInTarvEditor() {
  const serial = previewedSerial();
  if (!serial) return warn(NOTHING_PICKED);
  openInSerialTools(serial);
  fillBoostSerials(serial, { isSpare: true });
  appendActivity("Inventory: opened item toward Tarv Editor.");
  return bringToEditor(serial);
}

/** Whoever is named stays so: the receiver is chosen here alone. */
export async function invGiveSerialToGame(button: HTMLElement): Promise<void> {
  const serials = serialsOf(invSelectedEntries());
  if (!serials.length) return warn(NOTHING_TO_GIVE);
  const receiver = invGiveTargetSelect.value;
  if (!receiver)
    return warn(gameProblem() || "Pick a Give-to player (separate from Party player / viewing).");
  const fields = readDeliveryFields({
    override: invSerialOverride,
    level: invSerialLevel,
    copies: invSerialCopies,
  });
  const { override, level, copies } = fields;
  const times = copies > 1 ? ` × ${copies} (${serials.length * copies} total)` : "";
  const items = `${serials.length} serial(s)${times}${override ? ` at L${level}` : ""}`;
  appendActivity(
    `Inventory: give ${items} to ${playerNamed(receiver)} (viewing ${playerNamed(invTargetSelect.value)}).`,
  );
  await deliver({
    ...fields,
    mode: "selected",
    text: serials.join("\n"),
    names: invSelectedEntries().filter(hasCode).map(invDisplayName),
    answer: answerTo(button),
    chosen: inventoryState.invSelectedKeys,
    label: "Inventory",
    route: receiverOf("selected", invGiveTargetSelect).route,
  });
}
