/** "Give Items by Serial": pasted codes, and who gets them. */

import { wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import { toldIn } from "../../../page/actions/run_action.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick } from "../../../page/clicks.ts";
import { elementGroup } from "../../../page/elements.ts";
import { getValue } from "../../../page/fields.ts";
import { type Kind, setLine, setOutput, setTextValue } from "../../../page/lines.ts";
import { boostOutput, boostScopeOf } from "../../party/page/index.ts";
import { deliverAndTell, expandSerialTextCopies, serialActionByMode } from "./delivery.ts";
import { readDeliveryFields } from "./delivery_fields.ts";

const LABEL = "Serial Rewards";

const { boostSerialText, boostSerialOverride, boostSerialLevel, boostSerialCopies, boostSerialStatus } =
  elementGroup({
    boostSerialText: "textarea",
    boostSerialOverride: "select",
    boostSerialLevel: "input",
    boostSerialCopies: "input",
    boostSerialStatus: "p",
  });

const readBox = () => ({
  text: getValue(boostSerialText),
  label: LABEL,
  ...readDeliveryFields({
    override: boostSerialOverride,
    level: boostSerialLevel,
    copies: boostSerialCopies,
  }),
});

const modeOf = ({ dataset }: HTMLElement) => boostScopeOf(dataset.boostSerialMode ?? "");

function tell(message: string, kind?: Kind): void {
  setOutput(boostOutput, message);
  setLine(boostSerialStatus, message, kind);
}

async function sendBoostSerial(button: HTMLElement): Promise<void> {
  const box = readBox();
  if (!box.text) return tell("Paste at least one serial before sending.", "warning");
  setLine(boostSerialStatus, "Sending items...", "warning");
  await deliverAndTell(boostSerialStatus, { ...box, mode: modeOf(button), pane: boostOutput });
}

/** Puts items into the box; the user sends them from there. */
export const fillBoostSerials = (text: string): void => setTextValue(boostSerialText, text);

function clearBoostSerials(): void {
  fillBoostSerials("");
  tell("Cleared local serial input.");
  appendActivity("Cleared Boosting serial input.");
}

/** A slot of the Quick Menu gives the items that are in the box now. */
function pinnedBox() {
  const { text, copies, label, override, level } = readBox();
  return {
    serial_text: expandSerialTextCopies(text, copies, label).text,
    serial_override_level: override,
    serial_level: level,
  };
}

export function wireBoostSerial(): void {
  onClick("[data-boost-serial-mode]", sendBoostSerial);
  onClick("#boostClearSerialsBtn", clearBoostSerials);
  offerPin("[data-boost-serial-mode]", (button) => ({
    action: serialActionByMode(modeOf(button)),
    payload: pinnedBox,
  }));
  wireActionButtons([
    {
      button: "#boostOpenRewardsBtn",
      action: "rewards_open_everyone",
      pane: boostOutput,
      // The line would otherwise go on telling of the delivery before.
      route: toldIn(boostSerialStatus),
      pin: true,
    },
  ]);
}
