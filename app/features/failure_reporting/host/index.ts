export { createFailureReporter } from "./failure_reporter.ts";
export { failureReportingHandlers } from "./handlers.ts";
