import { codeOf } from "../../../shared/errors.ts";

/** Out of time, and out of memory. */
const TOO_LARGE: readonly string[] = ["ABORT_ERR", "ERR_WORKER_OUT_OF_MEMORY"];

/** For what a thread has thrown that works on a save. */
export function tellTooLarge(error: unknown): never {
  throw TOO_LARGE.includes(codeOf(error))
    ? new Error("This save is too large for this computer to read.")
    : error;
}
