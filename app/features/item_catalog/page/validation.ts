/** Checks the open code with the item tools. That informs the player, and holds nothing up. */

import { answerTo, type Told } from "../../../page/actions/answers.ts";
import { setOutput } from "../../../page/controls/lines.ts";
import { serialValidationMessage } from "../../../shared/item_serial.ts";
import { toolAnswer } from "../../serial_tools/page/index.ts";
import { matchesListingSection } from "../shared/catalog_filters.ts";
import type { CodeCatalogEntry } from "../shared/code_catalog.ts";
import { activeBl4Entry, changeEntry } from "./catalog_state.ts";
import { verdictOf } from "./known_items.ts";
import { bl4Output } from "./send_codes.ts";

type Reply = Awaited<ReturnType<(typeof zorv)["validatorBasic"]>>;

const INCONCLUSIVE = "Local validator unavailable or inconclusive; confirmed exact @U serial format only.";

interface Validation {
  /** As the catalog keeps it. */
  brevane_validator: string;
  brevane_validator_detail: string;
  told: Told;
  report: string;
}

/** Where the check knows the form alone, what a list calls modded is so all the same. */
export function besideTheLists(reply: Reply, entry: CodeCatalogEntry): Validation {
  const validation = readValidation(reply);
  const isModded = verdictOf(entry).label === "Modded" || matchesListingSection("Modded")(entry);
  if (!reply.form_only || !isModded || validation.brevane_validator !== "PASS") return validation;
  const told = { text: "The code's form is right, but its list calls it modded.", kind: "warning" } as const;
  const { brevane_validator, brevane_validator_detail } = entry;
  return { ...validation, brevane_validator, brevane_validator_detail, told };
}

export function readValidation(reply: Reply): Validation {
  const { ok, total, results = [], status, summary, output } = reply;
  const [first = {}] = results;
  const detail = summary || first.message || "";
  if (!ok || total !== 1) {
    const told = { text: `Confirmed with warning: ${INCONCLUSIVE}`, kind: "warning" } as const;
    const report = reply.message || output || INCONCLUSIVE;
    return { brevane_validator: "UNCHECKED", brevane_validator_detail: detail, told, report };
  }
  const verdict = (first.status || status || "").toUpperCase();
  const text = detail || `Validation complete: ${verdict || "serial parsed"}.`;
  const shared = { brevane_validator_detail: detail, report: output || text };
  if (verdict === "LEGIT") {
    return { ...shared, brevane_validator: "PASS", told: { text: `Confirmed: ${text}`, kind: "ok" } };
  }
  const isError = verdict === "ERROR";
  const prefix = isError ? "Confirmed format, validator returned Error" : "Confirmed with warning";
  return {
    ...shared,
    brevane_validator: isError ? "ERROR" : "FAIL",
    told: { text: `${prefix}: ${text}`, kind: "warning" },
  };
}

export async function validateBl4ActiveSerial(button: HTMLElement): Promise<void> {
  const answer = answerTo(button);
  const entry = activeBl4Entry();
  if (!entry) return answer.tell({ text: "Select a BL4 code first.", kind: "warning" });
  const problem = serialValidationMessage(entry.serial);
  if (problem) return answer.tell({ text: problem, kind: "bad" });

  const isOpen = () => activeBl4Entry()?.id === entry.id;
  answer.tell({ text: "Validating active BL4 serial locally...", kind: "warning" });
  const reply = await toolAnswer(zorv.validatorBasic(entry.serial));
  const { told, report, ...verdict } = besideTheLists(reply, entry);
  // Beside another code it would be taken for that one's.
  if (isOpen()) {
    answer.tell(told);
    setOutput(bl4Output, report);
  }
  changeEntry(entry.id, verdict);
}
