import type { PageFeature } from "../../../page/page_feature.ts";
import { wireReportForm } from "./report_form.ts";
import { loadFailureReportingChoice, wireReportingChoice } from "./reporting_choice.ts";

export const report = {
  name: "report",
  wire() {
    wireReportForm();
    wireReportingChoice();
  },
  load: loadFailureReportingChoice,
} satisfies PageFeature;
