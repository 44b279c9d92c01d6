/** Checks the open code. That informs the player, and holds nothing up. */

import { answerTo } from "../../../page/actions/answers.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { newestAnswers } from "../../../page/newest_answer.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { activeBl4Entry, changeEntry } from "./catalog_state.ts";
import { bl4Output } from "./send_codes.ts";
import { besideTheLists, readValidation } from "./validation.ts";

const answers = newestAnswers();

export async function validateBl4ActiveSerial(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  const entry = activeBl4Entry();
  if (!entry) return answer.tell({ text: "Select a BL4 code first.", kind: "warning" });
  const problem = serialValidationMessage(entry.serial);
  if (problem) return answer.tell({ text: problem, kind: "bad" });

  const isOpen = () => activeBl4Entry()?.id === entry.id;
  answer.tell({ text: "Validating active BL4 serial locally...", kind: "warning" });
  const reply = await answers.wait(toolAnswer(zorv.validatorBasic(entry.serial)));
  if (!reply) return;
  const { told, report, ...verdict } = besideTheLists(readValidation(reply), entry);
  // Beside another code it would be taken for that one's.
  if (isOpen()) {
    answer.tell(told);
    setOutput(bl4Output, report);
  }
  changeEntry(entry.id, verdict);
}
