import { runInThread } from "../../../../host/thread_job.ts";
import { codeOf } from "../../../../shared/errors.ts";
import type { SaveItemsPreview } from "./extract.ts";

export interface SaveToRead {
  bytes: Uint8Array;
  /** Whose save it is; missing for one that is not encrypted. */
  account?: string;
}

/** Fails with what is wrong with the save. */
export type ReadSave = (save: SaveToRead) => Promise<SaveItemsPreview>;

const LIMIT_MS = 90_000;
/** Out of time, and out of memory. */
const TOO_LARGE: readonly string[] = ["ABORT_ERR", "ERR_WORKER_OUT_OF_MEMORY"];

/** `script` is the program of `read_save_thread.ts`. */
export const createSaveReader =
  (script: string): ReadSave =>
  (save) =>
    runInThread<SaveItemsPreview>(script, save, LIMIT_MS).catch((error) => {
      throw TOO_LARGE.includes(codeOf(error))
        ? new Error("This save is too large for this computer to read.")
        : error;
    });
