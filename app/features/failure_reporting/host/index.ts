import { join } from "node:path";
import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import type { HostCore } from "../../../host/core.ts";
import type { HostFeature } from "../../../host/host_feature.ts";
import { log } from "../../../host/log.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { messageOf } from "../../../shared/errors.ts";
import { failureReportingOperations } from "../shared/failure_reporting.ts";
import { createFailureReporter, type FailureReporter } from "./failure_reporter.ts";

const CRASH_SCAN_MS = 120_000;

/** Hears of all failures from here on. `sdkLog` gives the end of the log that goes with them. */
export function failureReporting(core: HostCore, sdkLog: { excerpt(): Promise<string> }): HostFeature {
  const reporter = createFailureReporter({
    profile: core.profile,
    appVersion: core.appVersion,
    savedRoot: async () => join(await documentsFolder(), "My Games", "Borderlands 4", "Saved"),
    sdkLogExcerpt: sdkLog.excerpt,
    service: core.services.failureReports,
  });
  core.failures.hearWith(reporter);
  let scans: NodeJS.Timeout | undefined;

  return {
    handlers: [failureReportingHandlers(reporter)],
    modes: {
      async reporting() {
        try {
          await reporter.set({ enabled: true, includeDumps: core.commandLine.reportDumps });
          return 0;
        } catch (error) {
          log(`Could not save optional reporting choice: ${messageOf(error)}`, "[ZORV]");
          return 2;
        }
      },
    },
    opened() {
      void reporter.flush();
      void reporter.scanGameCrashes();
      scans = setInterval(reporter.scanGameCrashes, CRASH_SCAN_MS).unref();
    },
    shutDown: () => clearInterval(scans),
  };
}

const failureReportingHandlers = (reporter: FailureReporter) =>
  handlersOf(failureReportingOperations, {
    failureReportingGet: () => reporter.get(),
    playersNamed: () => reporter.playersNamed(),
    async failureReportingSet(_context, choice) {
      const stored = await reporter.set(choice);
      // Not in `set` itself: the command line saves a choice as well, and then ends at once.
      void reporter.scanGameCrashes();
      void reporter.flush();
      return stored;
    },
  });
