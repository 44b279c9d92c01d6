import { handlersOf } from "../../../host/operation_registry.ts";
import { failureReportingOperations } from "../shared/failure_reporting.ts";
import type { FailureReporter } from "./failure_reporter.ts";

export const failureReportingHandlers = (reporter: FailureReporter) =>
  handlersOf(failureReportingOperations, {
    failureReportingGet: () => reporter.get(),
    async failureReportingSet(_context, choice) {
      const stored = await reporter.set(choice);
      // Not in `set` itself: the command line saves a choice as well, and then ends at once.
      void reporter.scanGameCrashes();
      void reporter.flush();
      return stored;
    },
  });
