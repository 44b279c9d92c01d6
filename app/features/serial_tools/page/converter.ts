/** Shows an item's code as text, and such a text as code. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { copyText, setLine, setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { stateSlice } from "../../../page/state.ts";
import type { SerialConvertResult } from "../shared/serial_tools.ts";
import { toolAnswer } from "./tool_answer.ts";

const PAUSE_IN_TYPING_MS = 450;

const { serialToolsInput, serialToolsStatus, ...outputs } = elementGroup({
  serialToolsInput: "textarea",
  serialToolsStatus: "p",
  serialToolsDeserialized: "textarea",
  serialToolsBreakdown: "textarea",
  serialToolsSerialized: "textarea",
});

const conversion = stateSlice({
  /** The automatic one that is due. */
  serialToolsAutoTimer: null as number | null,
});

const conversions = newestAnswers();

/** What is due or under way was meant for an earlier input, and so was what is there: it would be taken for this one's. */
function dropConversions(): void {
  clearTimeout(conversion.serialToolsAutoTimer ?? undefined);
  conversion.serialToolsAutoTimer = null;
  conversions.drop();
  // The item cards hear of the next one alone: they would come and go with each letter.
  outputs.serialToolsDeserialized.value = "";
  outputs.serialToolsBreakdown.value = "";
  outputs.serialToolsSerialized.value = "";
}

function showOutputs(result: SerialConvertResult): void {
  setTextValue(outputs.serialToolsDeserialized, result.deserialized || "");
  setTextValue(outputs.serialToolsBreakdown, result.breakdown || result.parts_breakdown || "");
  setTextValue(outputs.serialToolsSerialized, result.serialized || "");
}

function resetSerialToolsOutputs(): void {
  showOutputs({});
  setLine(serialToolsStatus, "Paste a @U serial or deserialized serial text.");
}

async function convertSerialTools({ quiet = false } = {}): Promise<void> {
  const log = quiet ? () => {} : appendActivity;
  dropConversions();
  const text = getValue(serialToolsInput);
  if (!text) {
    resetSerialToolsOutputs();
    log("Serial Tools input is empty.");
    return;
  }
  setLine(serialToolsStatus, "Converting locally...");
  const result = await conversions.wait(toolAnswer(zorv.serialToolsConvert(text)));
  if (!result) return;
  showOutputs(result);
  const { message } = result;
  if (String(result.ok).toLowerCase() === "true") {
    setLine(serialToolsStatus, message || "Converted successfully.", "ok");
    log("Serial converted locally.");
  } else {
    setLine(serialToolsStatus, message || "Conversion failed.", "bad");
    log(`Serial conversion failed: ${message || "unknown error"}`);
  }
}

function scheduleSerialToolsAutoConvert(): void {
  dropConversions();
  conversion.serialToolsAutoTimer = window.setTimeout(convertSerialTools, PAUSE_IN_TYPING_MS, {
    quiet: true,
  });
}

function clearSerialTools(): void {
  dropConversions();
  setTextValue(serialToolsInput, "");
  resetSerialToolsOutputs();
  appendActivity("Cleared Serial Tools.");
}

/** For codes from elsewhere. It leaves the player where he is: whoever calls it also goes to the tab. */
export function openInSerialTools(serial: string): Promise<void> {
  setTextValue(serialToolsInput, serial);
  return convertSerialTools();
}

/** What the player has there now: the code, or whatever else there is. */
export const convertedText = (): string =>
  [outputs.serialToolsSerialized, outputs.serialToolsDeserialized, serialToolsInput]
    .map((field) => getValue(field))
    .find(Boolean) ?? "";

export function wireConverter(): void {
  onClick("#serialToolsConvertBtn", () => convertSerialTools());
  onClick("#serialToolsClearBtn", clearSerialTools);
  serialToolsInput.addEventListener("input", scheduleSerialToolsAutoConvert);

  const copies = [
    ["#copyDeserializedBtn", outputs.serialToolsDeserialized, "Deserialized output"],
    ["#copyBreakdownBtn", outputs.serialToolsBreakdown, "Parts breakdown"],
    ["#copySerializedBtn", outputs.serialToolsSerialized, "@U serialized output"],
  ] as const;
  for (const [button, output, label] of copies) {
    onClick(button, () => copyText(output.value, serialToolsStatus, label));
  }
}
