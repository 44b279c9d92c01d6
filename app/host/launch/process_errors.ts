import { log } from "../log.ts";
import type { CommandLine } from "./command_line.ts";

type ReportFailure = (kind: string, text: string) => unknown;

/** A smoke run is there to find such errors, so it ends with them. */
function reportFatalStartupError(
  kind: string,
  error: unknown,
  { mode, reportsErrors }: CommandLine,
  report: ReportFailure,
): void {
  const text = error instanceof Error ? (error.stack ?? error.message) : String(error);
  log(`${kind}: ${text}`);
  // Of a run that ends with this; one that goes on has a code of its own at its end.
  process.exitCode = 1;
  if (reportsErrors) report(kind, text);
  if (mode === "smoke") process.exit(1);
}

/** Nothing that goes wrong in the background may take the host down: it is written down, and the host goes on. */
export function hearProcessErrors(commandLine: CommandLine, report: ReportFailure): void {
  for (const kind of ["uncaughtException", "unhandledRejection"]) {
    process.on(kind, (error: unknown) => reportFatalStartupError(kind, error, commandLine, report));
  }
  // Whoever read our output may have gone: the terminal was closed.
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}
