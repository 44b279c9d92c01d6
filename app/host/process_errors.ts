import { log } from "./log.ts";

/**
 * Nothing that goes wrong in the background may take the host down: it is written down, and the host goes on.
 * A smoke run is there to find such errors, so it ends with them.
 */
export function hearProcessErrors({ fatal }: { fatal: boolean }): void {
  const report = (kind: string) => (error: unknown) => {
    log(`${kind}: ${error instanceof Error ? (error.stack ?? error.message) : error}`);
    if (fatal) process.exit(1);
  };
  process.on("uncaughtException", report("uncaughtException"));
  process.on("unhandledRejection", report("unhandledRejection"));
  // Whoever read our output may have gone: the terminal was closed.
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}
