/** "Give Items by Serial": pasted codes, and who gets them. */

import { onPress, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { answerIn, answerTo, toldProblem } from "../../../page/actions/answers.ts";
import { offerPin } from "../../../page/actions/pins.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { boostScopeOf, choiceProblem, receiverOf } from "../../party/page/index.ts";
import { deliver, pinnedDelivery, serialActionByMode } from "./delivery.ts";
import { readDeliveryFields } from "./delivery_fields.ts";

const LABEL = "Serial Rewards";

const {
  boostSerialTargetSelect,
  boostSerialText,
  boostSerialOverride,
  boostSerialLevel,
  boostSerialCopies,
  boostSerialStatus,
} = elementGroup({
  boostSerialTargetSelect: "select",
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

async function sendBoostSerial(button: HTMLElement): Promise<void> {
  const box = readBox();
  const answer = answerTo(button);
  if (!box.text) {
    const problem = () => (getValue(boostSerialText) ? "" : "Paste at least one serial before sending.");
    return answer.tell(toldProblem(problem));
  }
  const mode = modeOf(button);
  const noReceiver = () => choiceProblem(mode, boostSerialTargetSelect);
  if (noReceiver()) return answer.tell(toldProblem(noReceiver));
  const { route } = receiverOf(mode, boostSerialTargetSelect);
  await deliver({ ...box, mode, answer, route });
}

/** What was in the box may be a long list that somebody has put together there: it can be had back. */
function replaceSerials(text: string, told: string, answer = answerIn(boostSerialStatus)): void {
  const before = getValue(boostSerialText);
  setTextValue(boostSerialText, text);
  const undo = () => replaceSerials(before, "Your codes are back.", answer);
  answer.tell({ text: told, ...(before && { undo }) });
}

/** Puts items into the box; the user sends them from there. */
export function fillBoostSerials(text: string): void {
  const isOther = !["", text].includes(getValue(boostSerialText));
  if (isOther) replaceSerials(text, "The codes that were here before have been replaced.");
  else setTextValue(boostSerialText, text);
}

function clearBoostSerials(): void {
  replaceSerials("", "Cleared local serial input.");
  appendActivity("Cleared Boosting serial input.");
}

export function wireBoostSerial(): void {
  onPress("[data-boost-serial-mode]", sendBoostSerial);
  onClick("#boostClearSerialsBtn", once(clearBoostSerials));
  offerPin("[data-boost-serial-mode]", (button) => ({
    action: serialActionByMode(modeOf(button)),
    // The items that are in the box then.
    payload: () => pinnedDelivery(readBox()),
  }));
  wireActionButtons([
    {
      button: "#boostOpenRewardsBtn",
      action: "rewards_open_everyone",
      pin: true,
    },
  ]);
}
