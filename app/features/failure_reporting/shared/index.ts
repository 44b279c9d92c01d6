export type { FailureReportingPrefs } from "./failure_reporting.ts";
export { redact } from "./redaction.ts";
