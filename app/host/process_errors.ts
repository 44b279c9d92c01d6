import { log } from "./log.ts";

/** A smoke run is there to find such errors, so it ends with them. */
function reportFatalStartupError(kind: string, error: unknown, smoke: boolean): void {
  log(`${kind}: ${error instanceof Error ? (error.stack ?? error.message) : error}`);
  if (smoke) process.exit(1);
}

/** Nothing that goes wrong in the background may take the host down: it is written down, and the host goes on. */
export function hearProcessErrors(smoke: boolean): void {
  for (const kind of ["uncaughtException", "unhandledRejection"]) {
    process.on(kind, (error: unknown) => reportFatalStartupError(kind, error, smoke));
  }
  // Whoever read our output may have gone: the terminal was closed.
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}
