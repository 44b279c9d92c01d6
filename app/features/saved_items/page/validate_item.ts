/** Checks the code in the form. That informs the player, and holds nothing up. */

import { setOutput } from "../../../page/controls/lines.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { readForm, setBookmarkValidation, validations } from "./item_form.ts";
import { bookmarkOutput } from "./send_items.ts";

export async function validateBookmarkSerial(): Promise<boolean> {
  const { serial } = readForm();
  const problem = serialValidationMessage(serial);
  if (problem) return fail(problem);
  setBookmarkValidation("Validating serial locally...");
  const reply = await validations.wait(toolAnswer(zorv.validatorBasic(serial)));
  if (!reply) return false;
  const { ok, total, results, status, summary, message, output } = reply;
  const [first] = results ?? [];
  const verdict = (first?.status || status || "").toUpperCase();
  if (!ok || total !== 1 || verdict === "ERROR") {
    return fail(summary || message || output || "Serial validation failed.");
  }
  const told = summary || first?.message || `Validation complete: ${verdict || "serial parsed"}.`;
  if (verdict === "LEGIT") setBookmarkValidation(`Confirmed: ${told}`, "ok");
  else setBookmarkValidation(`Confirmed with warning: ${told}`, "warning");
  setOutput(bookmarkOutput, output || told);
  return true;
}

function fail(message: string): false {
  setBookmarkValidation(message, "bad");
  setOutput(bookmarkOutput, message);
  return false;
}
