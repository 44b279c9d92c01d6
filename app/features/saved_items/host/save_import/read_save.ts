import { runInThread } from "../../../../host/thread_job.ts";
import { SAVE_JOB_MS, tellTooLarge } from "../../../save_files/host/index.ts";
import type { SaveItemsPreview } from "./extract.ts";

export interface SaveToRead {
  bytes: Uint8Array;
  /** Whose save it is; missing for one that is not encrypted. */
  account?: string;
}

/** Fails with what is wrong with the save. */
export type ReadSave = (save: SaveToRead) => Promise<SaveItemsPreview>;

/** `script` is the program of `read_save_thread.ts`. */
export const createSaveReader =
  (script: string): ReadSave =>
  (save) =>
    runInThread<SaveItemsPreview>(script, save, SAVE_JOB_MS).catch(tellTooLarge);
