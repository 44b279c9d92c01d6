/** "Give Items by Serial": pasted codes, and who gets them. */

import { onPress, wireActionButtons } from "../../../page/actions/action_buttons.ts";
import { answerIn, answerTo, forgetAnswersIn, toldProblem } from "../../../page/actions/answers.ts";
import { pins } from "../../../page/actions/pins.ts";
import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setTextValue } from "../../../page/controls/lines.ts";
import { doneWith } from "../../../page/controls/pasted_codes.ts";
import { elementGroup } from "../../../page/elements.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { codesIn } from "../../../shared/item_serial.ts";
import { boostScopeOf, choiceProblem, receiverOf } from "../../party/page/index.ts";
import { openPinDialog } from "../../quick_menu/page/index.ts";
import { warnBeside } from "./code_warning.ts";
import { deliver, pinnedDelivery, serialActionByMode } from "./delivery.ts";
import { readDeliveryFields } from "./delivery_fields.ts";

const LABEL = "Serial Rewards";

const {
  boostSerialBox,
  boostSerialTo,
  boostSerialTargetSelect,
  boostSerialText,
  boostSerialOverride,
  boostSerialLevel,
  boostSerialCopies,
  boostSerialStatus,
  boostSerialGiveBtn,
} = elementGroup({
  boostSerialBox: "div",
  boostSerialTo: "select",
  boostSerialTargetSelect: "select",
  boostSerialText: "textarea",
  boostSerialOverride: "select",
  boostSerialLevel: "input",
  boostSerialCopies: "input",
  boostSerialStatus: "p",
  boostSerialGiveBtn: "button",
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

/** The items that are in the box then. */
const pinnedBox = () => pinnedDelivery(readBox());

/** The line tells of codes that the game has taken. */
let isTold = false;

async function sendBoostSerial(button: HTMLElement): Promise<void> {
  const box = readBox();
  const answer = answerTo(button);
  if (!box.text) {
    const problem = () => (getValue(boostSerialText) ? "" : "Paste at least one serial before sending.");
    return answer.tell(toldProblem(problem));
  }
  const mode = boostScopeOf(boostSerialTo.value);
  const noReceiver = () => choiceProblem(mode, boostSerialTargetSelect);
  if (noReceiver()) return answer.tell(toldProblem(noReceiver));
  const { route } = receiverOf(mode, boostSerialTargetSelect);
  const { value } = boostSerialText;
  if (!actionSucceeded(await deliver({ ...box, mode, answer, route }))) return;
  doneWith(boostSerialText, value);
  isTold = true;
}

/** What was in the box may be a long list that somebody has put together there: it can be had back. */
function replaceSerials(text: string, told: string, answer = answerIn(boostSerialStatus)): void {
  const before = getValue(boostSerialText);
  setTextValue(boostSerialText, text);
  const undo = () => replaceSerials(before, "Your codes are back.", answer);
  answer.tell({ text: told, ...(before && { undo }) });
}

/** Puts items into the box; the user sends them from there. Spare ones give way to what he pastes himself. */
export function fillBoostSerials(text: string, { isSpare = false } = {}): void {
  const isOther = !["", text].includes(getValue(boostSerialText));
  if (isOther) replaceSerials(text, "The codes that were here before have been replaced.");
  else setTextValue(boostSerialText, text);
  if (isSpare) doneWith(boostSerialText);
}

function clearBoostSerials(): void {
  replaceSerials("", "Cleared local serial input.");
  appendActivity("Cleared Boosting serial input.");
}

const warnOfCodes = warnBeside(boostSerialGiveBtn);

/** Enough of a code to find it in the box. */
const START = 12;

function showWhetherReady(): void {
  // What has arrived is no word on the next codes.
  if (isTold) forgetAnswersIn(boostSerialBox);
  isTold = false;
  const text = getValue(boostSerialText);
  boostSerialGiveBtn.ariaDisabled = String(!text);
  warnOfCodes(codesIn(text).map((code) => ({ code, name: `${code.slice(0, START)}…` })));
}

export function wireBoostSerial(): void {
  for (const edit of ["input", "zorv-value-changed"])
    boostSerialText.addEventListener(edit, showWhetherReady);
  showWhetherReady();
  onPress("#boostSerialGiveBtn", sendBoostSerial);
  onClick("#boostSerialPinBtn", () =>
    openPinDialog(serialActionByMode(boostScopeOf(boostSerialTo.value)), pinnedBox()),
  );
  onClick("#boostClearSerialsBtn", once(clearBoostSerials));
  // The Quick Menu's editor offers all four.
  for (const option of boostSerialTo.options) {
    pins.set(option, { action: serialActionByMode(boostScopeOf(option.value)), payload: pinnedBox });
  }
  wireActionButtons([
    {
      button: "#boostOpenRewardsBtn",
      action: "rewards_open_everyone",
      pin: true,
    },
  ]);
}
