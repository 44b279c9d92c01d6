/** Whether failures are reported to the maker by themselves: only once the player has said so here. */

import { whileDisabled } from "../../../page/controls/buttons.ts";
import { setLine } from "../../../page/controls/lines.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { FailureReportingPrefs } from "../../failure_reporting/shared/index.ts";

const { failureReportingEnabled, failureReportingDumps, failureReportingSaveBtn, failureReportingStatus } =
  elementGroup({
    failureReportingEnabled: "input",
    failureReportingDumps: "input",
    failureReportingSaveBtn: "button",
    failureReportingStatus: "p",
  });

function fitDumps(): void {
  failureReportingDumps.disabled = !failureReportingEnabled.checked;
  if (failureReportingDumps.disabled) failureReportingDumps.checked = false;
}

function show({ enabled, includeDumps }: FailureReportingPrefs): void {
  failureReportingEnabled.checked = enabled;
  failureReportingDumps.checked = includeDumps;
  fitDumps();
}

export async function loadFailureReportingChoice(): Promise<void> {
  const choice = await zorv.failureReportingGet();
  show(choice);
  if (choice.enabled) setLine(failureReportingStatus, "Automatic reporting is on.", "ok");
  else setLine(failureReportingStatus, "Automatic reporting is off.");
}

async function saveFailureReportingChoice(): Promise<void> {
  const enabled = failureReportingEnabled.checked;
  try {
    const stored = await zorv.failureReportingSet({
      enabled,
      includeDumps: enabled && failureReportingDumps.checked,
    });
    show(stored);
    const text = stored.enabled
      ? "Automatic reporting is on."
      : "Automatic reporting is off. Pending reports were removed.";
    setLine(failureReportingStatus, text, "ok");
  } catch (error) {
    setLine(failureReportingStatus, `Could not save reporting choice: ${messageOf(error)}`, "bad");
  }
}

export function wireReportingChoice(): void {
  failureReportingEnabled.addEventListener("change", fitDumps);
  failureReportingSaveBtn.addEventListener("click", () =>
    whileDisabled([failureReportingSaveBtn], saveFailureReportingChoice),
  );
}
