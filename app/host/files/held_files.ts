import { access, constants, readFile, rm } from "node:fs/promises";
import { basename } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { codeOf } from "../../shared/errors.ts";

/** Some scanners take two seconds for a new file, and whoever tries again begins with another new one. */
const LONGEST_PAUSE_MS = 2000;

/** Whether the system refuses a file, as it does while another program has it open. */
export const isHeld = (error: unknown): boolean => ["EACCES", "EBUSY", "EPERM"].includes(codeOf(error));

/** What has been waited for is not waited for again. */
const mayBeFreeSoon = (error: unknown): boolean => isHeld(error) && !(error instanceof FileOutOfReach);

/** The user can read what is the matter, and what to do about it. */
export class FileOutOfReach extends Error {
  /** The system's own, if it was the system that refused. */
  readonly code: string;

  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.code = codeOf(cause);
  }
}

/** Whether this account may not read it, so that there is nothing to wait for. Windows does not tell. */
const isForbidden = async (path: string): Promise<boolean> =>
  process.platform !== "win32" && access(path, constants.R_OK).then(() => false, isHeld);

/**
 * Does something with a file of the user, once no other program keeps it from us. Virus scanners and backups open
 * files for a moment, and Windows refuses them to everybody else meanwhile.
 */
export async function onceFree<Result>(path: string, use: () => Promise<Result>): Promise<Result> {
  for (let pauseMs = 10; ; pauseMs *= 2) {
    try {
      return await use();
    } catch (error) {
      if (!mayBeFreeSoon(error)) throw error;
      if (pauseMs > LONGEST_PAUSE_MS || (await isForbidden(path))) throw stillHeld(path, error);
      await delay(pauseMs);
    }
  }
}

export const readWhole = (path: string): Promise<Buffer> => onceFree(path, () => readFile(path));
export const readWholeText = (path: string): Promise<string> => onceFree(path, () => readFile(path, "utf8"));

/** Removes a file, if it is there. */
export const removeFile = (path: string): Promise<void> => onceFree(path, () => rm(path, { force: true }));

const stillHeld = (path: string, error: unknown): FileOutOfReach =>
  new FileOutOfReach(
    `${basename(path)} is in use by another program, or this account may not open it. Close that program, then try again.`,
    error,
  );
