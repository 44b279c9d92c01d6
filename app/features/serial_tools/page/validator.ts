/** Checks items, one or a whole list. */

import { appendActivity } from "../../../page/activity/activity_log.ts";
import { onClick } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { setLine, setTextValue } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import type { ValidatorResult } from "../shared/serial_tools.ts";
import { toolAnswer } from "./tool_answer.ts";

const { validatorBasicInput, validatorBulkInput, validatorStatus, validatorOutput } = elementGroup({
  validatorBasicInput: "textarea",
  validatorBulkInput: "textarea",
  validatorStatus: "p",
  validatorOutput: "textarea",
});

const validations = newestAnswers();

const linesOf = ({ value }: HTMLTextAreaElement) => value.split("\n").filter((line) => line.trim());

/** What the verdict is about. */
let checked: { field?: HTMLTextAreaElement; lines: string[] } = { lines: [] };

/** Beside other codes it would be taken for theirs. Whoever mends a list still reads there what is wrong. */
function forgetVerdict(field: HTMLTextAreaElement): void {
  if (field !== checked.field || linesOf(field).some((line) => checked.lines.includes(line))) return;
  validations.drop();
  setTextValue(validatorOutput, "");
  setLine(validatorStatus, "Ready to validate.");
}

async function validate(
  name: "Basic" | "Bulk",
  field: HTMLTextAreaElement,
  request: (text: string) => Promise<ValidatorResult>,
): Promise<void> {
  checked = { field, lines: linesOf(field) };
  setLine(validatorStatus, `Running ${name.toLowerCase()} validation locally...`);
  // The report on a list counts its lines: also those before the first item.
  const text = name === "Bulk" ? field.value.trimEnd() : getValue(field);
  const result = await validations.wait(toolAnswer(request(text)));
  if (!result) return;
  setTextValue(validatorOutput, result.output || result.message || result);
  const summary = result.summary || result.message;
  // A check that went well may have found a bad item.
  const isPassed = result.ok === true && !result.results?.some(({ status }) => status !== "LEGIT");
  setLine(validatorStatus, summary || `${name} validation complete.`, isPassed ? "ok" : "warning");
  appendActivity(`Validator ${name.toLowerCase()}: ${summary || "complete"}`);
}

const validateBasic = () => validate("Basic", validatorBasicInput, zorv.validatorBasic);
const validateBulk = () => validate("Bulk", validatorBulkInput, zorv.validatorBulk);

function clearValidator(): void {
  validations.drop();
  for (const field of [validatorBasicInput, validatorBulkInput, validatorOutput]) setTextValue(field, "");
  setLine(validatorStatus, "Idle");
  appendActivity("Cleared Validator.");
}

export function wireValidator(): void {
  for (const field of [validatorBasicInput, validatorBulkInput])
    field.addEventListener("input", () => forgetVerdict(field));
  onClick("#validatorBasicBtn", validateBasic);
  onClick("#validatorBulkBtn", validateBulk);
  onClick("#validatorClearBtn", clearValidator);
}
