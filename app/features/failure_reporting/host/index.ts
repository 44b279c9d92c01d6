export { createFailureReporter } from "./failure_reporter.ts";
export { failureReportingHandlers } from "./failure_reporting_operations.ts";
